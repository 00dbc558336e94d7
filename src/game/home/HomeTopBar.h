#pragma once

#include <optional>

#include "game/home/HomeBalance.h"
#include "game/home/HomeBar.h"
#include "ui/pieces/Avatar.h"

namespace tilvora {

/// The upper bar of home: the player with their skill, the coins and the store, the inbox and the menu.
class HomeTopBar : public HomeBar {
public:
    static void drawArt(ArtPiece& art);
    HomeTopBar(ArtPiece& art, Callback<> openMenu);

    HomeBalance& balance() { return *_balance; }
    /// `percent` of the way to the next level.
    void showSkill(int skill, int percent);
    void showInbox(int amount) { _inbox->show(amount); }
    /// The player's own picture. A guest who could log in to the social network sees the way there instead.
    void showAvatar();

    /// It stays dimmed while the menu is open.
    void setMenuOpen(bool isOpen);
    /// On the stage, in its own size: pressed, it is smaller.
    Rect menuButton() const;
    /// Where coins that are won fly to: the one beside the balance.
    Rect coin() const { return _coin->stageBounds(); }

private:
    void writeTexts();
    void addAvatar();
    void onLogin();
    void onMenu();

    Callback<> _openMenu;
    NodePtr _coin;
    std::shared_ptr<Button> _menu, _avatar, _login;
    std::shared_ptr<TextField> _skill;
    std::shared_ptr<Label> _percent;
    std::shared_ptr<Avatar> _picture;
    std::optional<HomeBalance> _balance;
    std::optional<Badge> _inbox;
};

}  // namespace tilvora
