#include "game/match/GameArt.h"

#include "device/Tween.h"
#include "framework/ScreenState.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/seats/Seats.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"

namespace tilvora {

GameArt::GameArt() {
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &GameArt::onActivate);
}

void GameArt::initGameDMT(const GeneralViewEvent::Navigation& request) {
    _navigateInfo = request;
    prepareArt(&GameArt::onGameArt);
}

void GameArt::prepareArt(void (GameArt::*then)(bool isReady)) {
    constexpr double LIMIT = 15;  // seconds; without a cache it takes less than one
    stopTweens(this);
    TilesContainer& tiles = TilesContainer::i();
    tiles.bigTable.makeTableBigger(false);  // the art has the sizes of the normal table
    _chain.start({&GameButtonsPanelStar::i().art, &tiles.stock.art, &RackManager::i().art, &Seats::i().art}, LIMIT,
                 {this, then});
}

void GameArt::onGameArt(bool isReady) {
    if (isReady) {
        tweens().wait(this).delay(0.3).then(this, &GameArt::navigate);
        return;
    }
    removeGameDMT();
    ui().handleFlashElements(Overlay::Hidden);
    generalView().leaveRoom();  // the start may have led here, with no screen behind it
    GeneralModel::instance().showWindow("tooltip", "UI_CheckInternet");
}

void GameArt::navigate() {
    generalView().send(GeneralViewEvent::TYPE_UI_NAVIGATE, _navigateInfo);
}

/// The player is back. On the way into a room they choose one anew; at a table, art that was lost is made again.
void GameArt::onActivate() {
    if (!ScreenState::inGame()) return removeGameDMT();
    if (!isGameDMTReady() || !Seats::i().art.isReady()) prepareArt(&GameArt::onRepaired);
}

void GameArt::onRepaired(bool isReady) {
    if (!isReady) GeneralModel::instance().showWindow("tooltip", "UI_CheckInternet");
}

bool GameArt::isGameDMTReady() const {
    return GameButtonsPanelStar::i().art.isReady() && TilesContainer::i().stock.art.isReady() &&
           RackManager::i().art.isReady();
}

void GameArt::breakOff() {
    _chain.stop();
    stopTweens(this);
}

void GameArt::removeGameDMT() {
    breakOff();
    GameButtonsPanelStar::i().release();
    RackManager::i().release();
    TilesContainer::i().release();
    Seats::i().release();
    GameManager::i().windowsHolder->clear();
    GameManager::i().effectsHolder->clear();
}

}  // namespace tilvora
