#pragma once

#include <array>
#include <memory>

#include "base/Single.h"
#include "game/menus/DropMenu.h"
#include "game/menus/PlayTimeGifts.h"
#include "game/menus/TableDesign.h"
#include "game/table/GameButtonsPanelStar.h"

namespace tilvora {

/// What opens below the game's top bar. One menu at a time; a touch of anything else closes it, and so does whatever
/// takes the top bar away. The chest there shows the gift that is being earned, and gives it when it is due.
class GameMenus : public Owner, public Single<GameMenus> {
public:
    GameMenus();
    static GameMenus& i() { return instance(); }

    PlayTimeGifts gifts;
    TableDesign design;
    void closeAll();
    bool isAnyOpen() const;

private:
    void onOpening(GameButtonsPanelStar::Opening& opening);
    void toggle(TopBar::Opener opener);
    static DropMenu::Of kindOfMenu();
    NodePtr make(TopBar::Opener opener);
    void onTouch(const Touch& touch);
    void onGame();
    void onGameLeft();
    void onAutoMode();
    void changeDesign(TableDesign::Target& target);

    void showChest();
    void blink();

    std::array<std::weak_ptr<Node>, TopBar::OPENERS> _menus;  // they end with the room's windows
    int _blinks = 0;
    std::weak_ptr<TopBar> _dueOn;  // the bar whose chest has called for the gift that waits; a new one calls again
};

}  // namespace tilvora
