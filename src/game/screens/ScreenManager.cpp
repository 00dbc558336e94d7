#include "game/screens/ScreenManager.h"

#include "device/Stage.h"
#include "framework/ScreenState.h"
#include "game/table/GameManager.h"

namespace tilvora {

ScreenManager::ScreenManager()
    : Single("ScreenManager"), gameHolder(std::make_shared<Node>()), screenHolder(std::make_shared<Node>()) {
    gameHolder->setName("gameHolder");
    screenHolder->setName("screenHolder");
}

void ScreenManager::build() {
    stage().root()->add(gameHolder);
    stage().root()->add(screenHolder);
    GameManager::i().setHolder(gameHolder);
    showGame(false);
}

void ScreenManager::updateScreen(const std::string& screenName) {
    const bool isGame = screenName == ScreenState::SCREEN_GAME;
    showGame(isGame);
    screenHolder->setVisible(!isGame);
    _name = screenName;
    _current = isGame ? gameHolder : nullptr;
}

void ScreenManager::showGame(bool isShown) {
    gameHolder->setAlpha(isShown ? 1 : 0);
    gameHolder->setVisible(isShown);
    gameHolder->setTouchable(isShown);
}

}  // namespace tilvora
