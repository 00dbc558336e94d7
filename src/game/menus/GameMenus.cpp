#include "game/menus/GameMenus.h"

#include <cmath>

#include "base/Time.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/table/GameManager.h"

namespace tilvora {

GameMenus::GameMenus() : Single("GameMenus") {
    GameButtonsPanelStar::i().listen(GameButtonsPanelStar::OPENING, this, &GameMenus::onOpening);
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &GameMenus::closeAll);
    GameManager::i().backHolder->onTouch(this, &GameMenus::onTable);
    gifts.listen(PlayTimeGifts::CHANGED, this, &GameMenus::showChest);
}

// --- The menus

void GameMenus::onOpening(GameButtonsPanelStar::Opening& opening) {
    opening.isTaken = true;
    switch (opening.opener) {
        case TopBar::GameMenu: return toggle(TopBar::GameMenu);
        case TopBar::Gifts: return gifts.isDue() ? gifts.collect() : toggle(TopBar::Gifts);
        case TopBar::TableDesign:
        case TopBar::Settings: closeAll(); opening.isTaken = false;
    }
}

void GameMenus::toggle(TopBar::Opener opener) {
    NodePtr menu = opener == TopBar::Gifts ? NodePtr(_gifts.lock()) : _menu.lock();
    const bool isOpening = !menu || !menu->isVisible();
    closeAll();
    if (!isOpening) return;
    if (!menu) menu = make(opener);
    menu->setVisible(true);
    if (opener == TopBar::GameMenu) GameButtonsPanelStar::i().topBar()->opener(opener)->setAlpha(0.7);
}

NodePtr GameMenus::make(TopBar::Opener opener) {
    const Rect box = GameButtonsPanelStar::i().topBar()->opener(opener)->stageBounds();
    NodePtr menu;
    double width = 0;
    if (opener == TopBar::Gifts) {
        const auto list = std::make_shared<GiftMenu>(gifts);
        _gifts = list;
        menu = list;
        width = list->menu_width();
    } else {
        const auto list = std::make_shared<DropMenu>(DropMenu::Of::Game, Callback<>(this, &GameMenus::onMenuClosed));
        _menu = list;
        menu = list;
        width = list->menu_width();
    }
    menu->setPosition(
        {std::round(box.right() - width - 2), std::round(box.bottom() + 2 * SizeManager::i().design_appScale())});
    GameManager::i().windowsHolder->add(menu, 0);
    return menu;
}

void GameMenus::onMenuClosed() {
    if (const auto& bar = GameButtonsPanelStar::i().topBar()) bar->opener(TopBar::GameMenu)->setAlpha(1);
}

void GameMenus::onTable(const Touch& touch) {
    if (touch.ended()) closeAll();
}

void GameMenus::closeAll() {
    if (const auto menu = _menu.lock()) menu->showDropMenu(false);
    if (const auto menu = _gifts.lock()) menu->setVisible(false);
}

// --- The chest

void GameMenus::showChest() {
    constexpr int BLINKS = 6;
    const bool isDue = gifts.isDue();
    if (isDue && !_wasDue) {
        if (const auto menu = _gifts.lock()) menu->setVisible(false);
        _blinks = BLINKS;
        time().restart(0, this, &GameMenus::blink);
    }
    if (!isDue || gifts.isCollecting()) _blinks = 0;
    _wasDue = isDue;
    const auto& bar = GameButtonsPanelStar::i().topBar();
    if (!bar) return;
    const std::string caption = isDue                 ? "COLLECT"
                                : gifts.current() > 0 ? PlayTimeGifts::countdown(gifts.secondsLeft())
                                                      : "";
    bar->showGift(caption, _blinks % 2 == 1, gifts.isCollecting());
}

void GameMenus::blink() {
    if (_blinks == 0) return;
    --_blinks;
    showChest();
    time().restart(1, this, &GameMenus::blink);
}

}  // namespace tilvora
