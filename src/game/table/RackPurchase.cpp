#include "game/table/RackPurchase.h"

#include "base/Time.h"
#include "framework/Labels.h"
#include "game/board/Board.h"
#include "game/layers/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr size_t DEALT = 14;      // tiles
constexpr double ANSWER = 8;      // seconds
constexpr double VIEW_COMES = 4;  // seconds after a return

bool hasLaidTiles() {
    return !models().rack.matrix().noTileRemoved();
}

}  // namespace

void RackPurchase::show(State state) {
    _state = state;
    _steps.changed();
}

void RackPurchase::offerSoon() {
    time().restart(1, this, &RackPurchase::offer);
}

void RackPurchase::offer() {
    if (!models().products.offered(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY)) return;  // no price is known
    track("showReshuffle", LabelFrom::Ui);
    show(Offered);
}

void RackPurchase::start() {
    show(Awaited);
    time().restart(ANSWER, this, &RackPurchase::onUnanswered);
    _isTakingBack = hasLaidTiles();
    _isTakingBack ? undo() : buy();
}

void RackPurchase::buy() {
    track("onReshuffleClicked", LabelFrom::Ui);
    _steps.buy();
}

void RackPurchase::onMoved() {
    if (!_isTakingBack) return;
    if (hasLaidTiles()) {
        time().restart(0.3, this, &RackPurchase::undo);
    } else {
        start();
    }
}

void RackPurchase::onResult(const RackModelEvent::Bought& result) {
    time().cancel(this, &RackPurchase::onUnanswered);
    if (!result.success && _state != Awaited) return;  // the first turn is over, and nobody waits
    if (!result.success) return refuse();
    Board::i().disposeRackTiles();
    time().after(0.5, this, &RackPurchase::playShuffle);
}

void RackPurchase::refuse() {
    const bool hasCoins = models().products.canUserUseProduct(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY);
    fail(hasCoins ? "UI_General_PurchaseNotComplete" : "UI_General_NoCreditsReshuffle");
}

void RackPurchase::playShuffle() {
    playSound("reshuffle");
}

void RackPurchase::onUnanswered() {
    fail("UI_General_PurchaseNotComplete");
}

void RackPurchase::fail(const char* reason) {
    stop();
    WindowsManager::i().setupGeneralWindow({.name = "onReshuffle", .words = {reason}, .ok = Message::Button{}});
}

void RackPurchase::onReturn() {
    time().restart(VIEW_COMES, this, &RackPurchase::endUnlessAsDealt);
}

void RackPurchase::endUnlessAsDealt() {
    if (_state != None && models().rack.matrix().tiles().size() != DEALT) end();
}

void RackPurchase::stop() {
    _isTakingBack = false;
    time().cancel(this, &RackPurchase::undo);
    time().cancel(this, &RackPurchase::onUnanswered);
    show(_state == None ? None : Offered);
}

void RackPurchase::end() {
    time().cancel(this, &RackPurchase::offer);
    _state = None;
    stop();
}

}  // namespace tilvora
