#pragma once

#include <string>

#include "ui/popups/ListWindow.h"

namespace tilvora {

/// What the settings and a player's profile have in common. One of them is open at a time: a new one closes the other,
/// so that what was changed there counts.
class GenericListWindow : public ListWindow {
public:
    static void closeWindow();

protected:
    GenericListWindow(const std::string& name, const std::string& title, const Shape& shape);

    /// "UI_Settings_member_since" for "Member_Since".
    static std::string keyOf(const std::string& name);
    static RowWords line(const std::string& name) { return {name, {keyOf(name)}}; }

    /// The player themselves, with the way into the social network. `canLogOut` offers the way out too.
    RowPtr selfRow(bool canLogOut);

private:
    void onConnect();
};

}  // namespace tilvora
