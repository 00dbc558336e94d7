#pragma once

#include <string>

#include "base/Events.h"
#include "base/Owner.h"

namespace tilvora {

/// What the player does at one of the four seats.
class PlayerController : public Owner {
public:
    /// `id` is the seat's: "player1" to "player4".
    explicit PlayerController(std::string id) : _id(std::move(id)) {}
    const std::string& id() const { return _id; }

    /// Carries out the wishes of this panel from now on.
    void setStarView(EventSource& panel);

private:
    void infoClicked();

    std::string _id;
};

}  // namespace tilvora
