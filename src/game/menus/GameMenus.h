#pragma once

#include <memory>

#include "base/Single.h"
#include "game/menus/DropMenu.h"
#include "game/menus/GiftMenu.h"
#include "game/table/GameButtonsPanelStar.h"

namespace tilvora {

/// What opens below the game's top bar. One menu at a time; a touch of the free table closes it, and so does whatever
/// takes the top bar away. The chest there shows the gift that is being earned, and gives it when it is due.
class GameMenus : public Owner, public Single<GameMenus> {
public:
    GameMenus();
    static GameMenus& i() { return instance(); }

    PlayTimeGifts gifts;
    void closeAll();

private:
    void onOpening(GameButtonsPanelStar::Opening& opening);
    void toggle(TopBar::Opener opener);
    NodePtr make(TopBar::Opener opener);
    void onMenuClosed();
    void onTable(const Touch& touch);

    void showChest();
    void blink();

    // They end with the room's windows.
    std::weak_ptr<DropMenu> _menu;
    std::weak_ptr<GiftMenu> _gifts;
    int _blinks = 0;
    bool _wasDue = false;
};

}  // namespace tilvora
