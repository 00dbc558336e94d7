#pragma once

#include <memory>
#include <optional>

#include "device/Shapes.h"
#include "game/home/BonusCoins.h"
#include "game/home/HomeBottomBar.h"
#include "game/home/HomeTopBar.h"
#include "game/home/rooms/RoomTiles.h"
#include "game/menus/DropMenu.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/InboxEvents.h"

namespace tilvora {

/// Home, the lobby between two games: the bars, the tiles of the rooms between them, the daily bonus. It listens to the
/// general model for the figures that it shows.
class Screen : public Node {
public:
    /// `closed`: the screen manager forgets it.
    explicit Screen(Callback<> closed);

    /// All that it is built from, except words and players' pictures.
    static void drawArt(ArtPiece& art);

    /// Its art has come, and its rooms grow in. Until then it is covered.
    bool isReady() const { return _isReady; }
    bool isMenuOpen() const { return _menu && _menu->isVisible(); }
    /// It is shown again: the tiles grow in, and the figures are read anew.
    void showScreen();
    /// Ends all that it began and leaves the tree.
    void closeScreen();

    /// The darkening under the inbox; the bars stay bright. Two windows may want it: it stays until both have closed.
    void darkenHome(bool isWanted);

    /// All that home shows. Windows stand beside it.
    const NodePtr contentHolder;

protected:
    void onStage() override { _art.prepare(); }

private:
    void drawOwnArt() { drawArt(_art); }
    void onArt(bool isReady);
    void addGround();
    void showGround();
    void addBars();
    void addTiles();
    void addTabs();
    void welcomeNewPlayer();
    void greet();
    void onWelcomeClosed();
    void dimRooms(double part);

    void onBalance(GeneralModelEvent::BalanceUpdate& update);
    void onInbox(GeneralModelEvent::InboxUpdate& update);
    /// From the middle to the balance, which rises when the first one lands. All have landed `landing` seconds later.
    void flyCoins(int coins, double landing, HomeBalance::Sound sound);
    void showBalance(HomeBalance::Sound sound);
    void showSkill();
    void onReturn();
    void showInbox();

    void onMenu();
    void onMenuClosed();
    void onTouched(const Touch& touch);
    void onFriendsTab();

    struct Inbox {
        int requests = 0, missions = 0;
    };

    Callback<> _closed;
    ArtPiece _art{"home", this, &Screen::drawOwnArt, &Screen::onArt};
    DailyBonus _bonus;
    std::optional<Inbox> _inbox;  // none before it was loaded
    bool _isReady = false;
    int _darkeners = 0;  // open windows that want the darkening
    std::shared_ptr<ColourBox> _darkness;
    std::shared_ptr<HomeTopBar> _top;
    std::shared_ptr<HomeBottomBar> _bottom;
    std::shared_ptr<BonusCoins> _coins;
    std::shared_ptr<RoomTiles> _tiles;
    std::shared_ptr<DropMenu> _menu;
    NodePtr _tabs;
};

}  // namespace tilvora
