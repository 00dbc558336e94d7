#include "game/layers/GameManager.h"

#include <algorithm>

#include "device/Tween.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/screens/GeneralView.h"
#include "game/screens/ScreenManager.h"
#include "game/seats/Seats.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/ModelContainer.h"
#include "ui/layout/TableAreas.h"
#include "ui/popups/Window.h"

namespace tilvora {

namespace {

constexpr double ART_LIMIT = 15;  // seconds; without a cache it takes less than one

NodePtr layer(const char* name) {
    auto node = std::make_shared<Node>();
    node->setName(name);
    return node;
}

}  // namespace

GameManager::GameManager()
    : Single("GameManager"),
      backHolder(layer("backHolder")),
      playersHolder(layer("playersHolder")),
      sizesHolder(std::make_shared<TableAreas>()),
      actionButtonsHolder(layer("actionButtonsHolder")),
      rackHolder(layer("rackHolder")),
      tilesHolder(layer("tilesHolder")),
      windowsHolder(layer("windowsHolder")),
      effectsHolder(layer("effectsHolder")) {
    sizesHolder->setName("sizesHolder");
}

void GameManager::setHolder(const NodePtr& holder) {
    _holder = holder;
    for (const NodePtr& one : {backHolder, playersHolder, sizesHolder, actionButtonsHolder, rackHolder, tilesHolder,
                               windowsHolder, effectsHolder}) {
        _holder->add(one);
    }
    changeBackground(0);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &GameManager::onActivate);
}

void GameManager::changeBackground(uint32_t rgb) {
    ScreenGrounds& grounds = ScreenManager::i().grounds;
    const auto background = rgb == 0 ? grounds.blue() : grounds.coloured(rgb);
    if (const NodePtr old = backHolder->findChild("background")) old->destroy();
    background->setName("background");
    backHolder->add(background, 0);
}

void GameManager::initGameDMT(const GeneralViewEvent::Navigation& request) {
    _navigateInfo = request;
    prepareArt(&GameManager::onGameArt);
}

void GameManager::prepareArt(void (GameManager::*then)(bool isReady)) {
    stopTweens(this);
    TilesContainer& tiles = TilesContainer::i();
    tiles.bigTable.listen(BigTable::CHANGED, this, &GameManager::onTableSize);
    tiles.bigTable.makeTableBigger(false);  // the art has the sizes of the normal table
    _chain.start({&GameButtonsPanelStar::i().art, &tiles.stock.art, &RackManager::i().art, &Seats::i().art}, ART_LIMIT,
                 {this, then});
}

void GameManager::onTableSize() {
    std::static_pointer_cast<TableAreas>(sizesHolder)->draw();
    for (const NodePtr& popup : windowsHolder->children()) {
        if (const auto window = std::dynamic_pointer_cast<Window>(popup)) window->followTable();
    }
}

void GameManager::onGameArt(bool isReady) {
    if (isReady) {
        tweens().wait(this).delay(0.3).then(this, &GameManager::navigate);
        return;
    }
    removeGameDMT();
    ui().handleFlashElements(Overlay::Hidden);
    generalView().navigatorClicked("home");  // the start may have led here, with no screen behind it
    GeneralModel::instance().showWindow("tooltip", "UI_CheckInternet");
}

void GameManager::navigate() {
    generalView().send(GeneralViewEvent::TYPE_UI_NAVIGATE, _navigateInfo);
}

/// The player is back. On the way into a room they choose one anew; at a table, art that was lost is made again.
void GameManager::onActivate() {
    if (!ScreenState::inGame()) return removeGameDMT();
    if (!isGameDMTReady() || !Seats::i().art.isReady()) prepareArt(&GameManager::onRepaired);
}

void GameManager::onRepaired(bool isReady) {
    if (!isReady) GeneralModel::instance().showWindow("tooltip", "UI_CheckInternet");
}

/// On the free table: the player wants it larger, or as it was, until they say otherwise.
void GameManager::onDoubleTap() {
    generalView().sendAnalytics("onDoubleTap");
    SizeManager& sizes = SizeManager::i();
    if (!sizes.enalbeBigTable) return;
    const bool isBig = sizes.isBigTableMode();
    generalView().sendAnalytics(std::string("onDoubleTap_isBig_") + (isBig ? "true" : "false"));
    TilesContainer::i().bigTable.makeTableBigger(!isBig, BigTable::Sound::Yes);
    sizes.bigTableModePinned = !isBig && sizes.isBigTableMode();
}

bool GameManager::isGameDMTReady() const {
    return GameButtonsPanelStar::i().art.isReady() && TilesContainer::i().stock.art.isReady() &&
           RackManager::i().art.isReady();
}

void GameManager::breakOff() {
    _chain.stop();
    stopTweens(this);
}

void GameManager::removeGameDMT() {
    breakOff();
    GameButtonsPanelStar::i().release();
    RackManager::i().release();
    TilesContainer::i().release();
    Seats::i().release();
    windowsHolder->clear();
    effectsHolder->clear();
}

Rect GameManager::seatBox(const std::string& playerID) const {
    const auto seat = Seats::i().getPlayerByID(playerID);
    return seat ? seat->stageBounds() : Rect{};
}

void GameManager::verifyTilesHolderOnTop() {
    if (!_holder) return;
    const auto liftAbove = [&](const NodePtr& upper, const NodePtr& lower) {
        if (upper->index() < lower->index()) _holder->add(upper, lower->index());
    };
    liftAbove(rackHolder, actionButtonsHolder);
    liftAbove(tilesHolder, rackHolder);
}

}  // namespace tilvora
