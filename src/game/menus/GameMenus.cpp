/*
 * Opens and closes the menus below the top bar and drives the look of its chest. A touch of the
 * bar comes through onOpening to toggle, which makes a menu when it is first needed and later
 * shows the same node again. The menus are held weakly, so each use has to lock them and cope with
 * one that is gone. Changes of the table or the game and touches elsewhere lead to closeAll.
 * Changes of the gifts go to showChest, which sets the caption and starts the blinking that blink
 * then carries on.
 */
#include "game/menus/GameMenus.h"

#include <algorithm>

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/menus/DesignChooser.h"
#include "game/menus/DesignMenu.h"
#include "game/menus/GiftMenu.h"
#include "game/table/AutoModePanel.h"
#include "game/windows/GeneralView.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "ui/pieces/Motion.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

GameMenus::GameMenus() : Single("GameMenus") {
    GameButtonsPanelStar::i().listen(GameButtonsPanelStar::OPENING, this, &GameMenus::onOpening);
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &GameMenus::closeAll);
    GameManager::i().holder()->onTouch(this, &GameMenus::onTouch);
    gifts.listen(PlayTimeGifts::CHANGED, this, &GameMenus::showChest);
    // The caption of the chest is translated text, so it is written again once the dictionary is
    // there.
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &GameMenus::showChest);
    models().rack.listen(RackModelEvent::START_AUTO_MODE, this, &GameMenus::onAutoMode);
    models().rack.listen(RackModelEvent::END_AUTO_MODE, this, &GameMenus::onAutoMode);
    models().game.listen(GameModelEvent::UPDATE_ALL, this, &GameMenus::onGame);
    models().game.listen(GameModelEvent::PREPARE_GAME, this, &GameMenus::onGame);
    models().game.listen(GameModelEvent::GAME_OVER, this, &GameMenus::onGameLeft);
    models().game.listen(GameModelEvent::RESET_GAME, this, &GameMenus::onGameLeft);
}

// --- The menus

void GameMenus::onOpening(GameButtonsPanelStar::Opening& opening) {
    // A touch of the chest collects a gift that is due; the list opens only while there is nothing
    // to collect.
    if (opening.opener == TopBar::Gifts && gifts.isDue()) return gifts.collect();
    if (opening.opener != TopBar::Settings) return toggle(opening.opener);
    closeAll();
    generalView().showSettings();
}

void GameMenus::toggle(TopBar::Opener opener) {
    NodePtr menu = _menus.at(opener).lock();
    // This must be read before closeAll hides everything; otherwise a second touch of the same
    // opener would open the menu again instead of closing it.
    const bool isOpening = !menu || !menu->isVisible();
    closeAll();
    if (opener == TopBar::Gifts) generalView().sendAnalytics("countdownMenu_openMenu_" + toText(isOpening));
    if (!isOpening) return;
    // A list built for another situation is thrown away: one made while looking on is of kind
    // Table, and once the player takes part the kind is Game, with one item more.
    if (const auto list = std::dynamic_pointer_cast<DropMenu>(menu); list && list->screen() != kindOfMenu()) {
        list->destroy();
        menu.reset();
    }
    if (!menu) _menus.at(opener) = menu = make(opener);
    menu->setVisible(true);
    unfold(menu);
    GameManager::i().windowsHolder->raise(menu);
    // It comes after closeAll, which has just told the bar that nothing is open.
    GameButtonsPanelStar::i().topBar()->showOpen(opener);
}

/// What the game's menu holds depends on who plays.
DropMenu::Of GameMenus::kindOfMenu() {
    // Auto mode is asked for first, since the player may count as being in the game meanwhile and
    // would be offered to start it again.
    if (AutoModePanel::i().isActive()) return DropMenu::Of::PlayedGame;
    return models().table.isSelfInGame() ? DropMenu::Of::Game : DropMenu::Of::Table;
}

NodePtr GameMenus::make(TopBar::Opener opener) {
    NodePtr menu;
    if (opener == TopBar::Gifts) {
        menu = std::make_shared<GiftMenu>(gifts, Callback<>(this, &GameMenus::closeAll));
    } else if (opener == TopBar::TableDesign) {
        menu = std::make_shared<DesignMenu>(design.photo, Callback<TableDesign::Target>(this, &GameMenus::changeDesign),
                                            Callback<>(this, &GameMenus::closeAll));
    } else {
        menu = std::make_shared<DropMenu>(kindOfMenu(), Callback<>(this, &GameMenus::closeAll));
    }
    // The place is worked out only when the menu is made. With an opener that ends at 500, the
    // menu's right edge lies at 498.
    const Rect box = GameButtonsPanelStar::i().topBar()->opener(opener)->stageBounds();
    put(menu, *GameManager::i().windowsHolder,
        {.right = box.right() - 2, .top = box.bottom() + 2 * SizeManager::i().design_appScale()});
    return menu;
}

void GameMenus::onTouch(const Touch& touch) {
    // Touches on the bar are left to toggle: if they closed the menu here, toggle could find it
    // hidden and open it again.
    if (touch.began() && !touch.isOnPart("Menu") && !touch.isOn("topBar")) closeAll();
}

/// The message before a game stands where the menus do.
void GameMenus::onGame() {
    if (models().game.isGamePendingStatus()) closeAll();
}

/// Nothing that was left open comes back over the next game.
void GameMenus::onGameLeft() {
    closeAll();
    openPopups().close("designChooser");
}

/// The open menu would offer what has just begun or ended.
void GameMenus::onAutoMode() {
    // Only an open game menu is out of date then; if just another menu is open, it stays.
    const NodePtr menu = _menus.at(TopBar::GameMenu).lock();
    if (menu && menu->isVisible()) closeAll();
}

// It can be called at any moment: menus that are gone and a missing bar are passed over. It hides
// the nodes directly, so a DropMenu does not call back from here.
void GameMenus::closeAll() {
    for (const auto& one : _menus) {
        const NodePtr menu = one.lock();
        if (menu) menu->setVisible(false);
    }
    if (const auto& bar = GameButtonsPanelStar::i().topBar()) bar->showOpen({});
}

bool GameMenus::isAnyOpen() const {
    return std::ranges::any_of(_menus, [](const auto& one) {
        const NodePtr menu = one.lock();
        return menu && menu->isVisible();
    });
}

void GameMenus::changeDesign(TableDesign::Target& target) {
    closeAll();
    GameManager::i().windowsHolder->add(std::make_shared<DesignChooser>(design, target));
}

// --- The chest

void GameMenus::showChest() {
    // The chest is lit while the count is odd. From 6 the first blink goes to 5 and lights it, 4
    // darkens it, and so on to 0: three flashes that end dark.
    constexpr int BLINKS = 6;
    const auto& bar = GameButtonsPanelStar::i().topBar();
    if (!bar) return;
    const bool isDue = gifts.isDue();
    // The call for a gift happens once per bar, although this method runs at each change and each
    // blink. `_dueOn` is emptied when nothing is due, so the next gift can call too.
    if (isDue && _dueOn.lock() != bar) {
        // A gift that is due has a number within the list, so the index holds.
        const int gift = gifts.current(), playTime = gifts.gifts()[static_cast<size_t>(gift)].playTime;
        generalView().sendAnalytics("countdownMenu_setCollect_" + std::to_string(gift) + "_" +
                                    std::to_string(playTime));
        if (const auto menu = _menus.at(TopBar::Gifts).lock(); menu && menu->isVisible()) closeAll();
        _blinks = BLINKS;
        time().restart(0, this, &GameMenus::blink);
    }
    if (!isDue) _blinks = 0;
    if (gifts.isCollecting()) time().cancel(this, &GameMenus::blink);  // an open chest stays open
    _dueOn = isDue ? bar : nullptr;
    const std::string caption = isDue                     ? capitals(text("UI_Collect"))
                                : gifts.secondsLeft() > 0 ? PlayTimeGifts::countdown(gifts.secondsLeft())
                                                          : "";
    bar->showGift(caption, _blinks % 2 == 1, gifts.isCollecting());
}

void GameMenus::blink() {
    // At 0 the chain of timers ends, also when showChest has set it because the gift is no longer
    // due.
    if (_blinks == 0) return;
    // The count falls first, because showChest reads the new one to choose the look.
    --_blinks;
    showChest();
    time().restart(1, this, &GameMenus::blink);
}

}  // namespace tilvora
