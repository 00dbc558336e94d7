#pragma once

#include "ui/list/List.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// An example to copy from: a window with a list of pictures, names and buttons.
class FriendsWindow : public Popup {
public:
    struct Friend {
        std::string name, photo;
        bool isInvited = false;
        bool operator==(const Friend&) const = default;
    };
    explicit FriendsWindow(std::vector<Friend> friends);

    using Popup::make;  // for its rows
    void onInvite(int index);

protected:
    void build() override;

private:
    void fill();

    std::vector<Friend> _friends;
    const std::shared_ptr<List> _list = std::make_shared<List>();
    double _k = 1;
};

}  // namespace tilvora
