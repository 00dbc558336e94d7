#include "game/menus/GameMenus.h"

#include <cmath>

#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/table/GameManager.h"

namespace tilvora {

GameMenus::GameMenus() : Single("GameMenus") {
    GameButtonsPanelStar::i().listen(GameButtonsPanelStar::OPENING, this, &GameMenus::onOpening);
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &GameMenus::closeAll);
    GameManager::i().backHolder->onTouch(this, &GameMenus::onTable);
}

void GameMenus::onOpening(GameButtonsPanelStar::Opening& opening) {
    opening.isTaken = opening.opener == TopBar::GameMenu;
    if (opening.isTaken) return toggleMenu();
    closeAll();
}

void GameMenus::toggleMenu() {
    const NodePtr opener = GameButtonsPanelStar::i().topBar()->opener(TopBar::GameMenu);
    auto menu = _menu.lock();
    if (!menu) {
        menu = std::make_shared<DropMenu>(DropMenu::Of::Game, Callback<>(this, &GameMenus::onMenuClosed));
        menu->setVisible(false);
        const Rect box = opener->stageBounds();
        menu->setPosition({std::round(box.right() - menu->menu_width() - 2),
                           std::round(box.bottom() + 2 * SizeManager::i().design_appScale())});
        GameManager::i().windowsHolder->add(menu, 0);
        _menu = menu;
    }
    menu->showDropMenu(!menu->isVisible());
    if (menu->isVisible()) opener->setAlpha(0.7);
}

void GameMenus::onMenuClosed() {
    if (const auto& bar = GameButtonsPanelStar::i().topBar()) bar->opener(TopBar::GameMenu)->setAlpha(1);
}

void GameMenus::onTable(const Touch& touch) {
    if (touch.ended()) closeAll();
}

void GameMenus::closeAll() {
    if (const auto menu = _menu.lock()) menu->showDropMenu(false);
}

}  // namespace tilvora
