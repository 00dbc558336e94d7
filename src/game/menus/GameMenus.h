#pragma once

#include <memory>

#include "base/Single.h"
#include "game/menus/DropMenu.h"
#include "game/table/GameButtonsPanelStar.h"

namespace tilvora {

/// What opens below the game's top bar. One menu at a time; a touch of the free table closes it, and so does whatever
/// takes the top bar away.
class GameMenus : public Owner, public Single<GameMenus> {
public:
    GameMenus();
    static GameMenus& i() { return instance(); }

    void closeAll();

private:
    void onOpening(GameButtonsPanelStar::Opening& opening);
    void toggleMenu();
    void onMenuClosed();
    void onTable(const Touch& touch);

    std::weak_ptr<DropMenu> _menu;  // it ends with the room's windows
};

}  // namespace tilvora
