/*
 * Leads the offer of another rack through None, Offered and Awaited, and calls _steps.changed
 * whenever show sets the state. offerSoon waits a second before the offer; start sends the
 * purchase and allows eight seconds for the answer. A refusal or the timeout ends in fail, which
 * goes back through stop before it tells the player.
 */
#include "game/table/RackPurchase.h"

#include "base/Time.h"
#include "framework/Labels.h"
#include "game/board/TilesContainer.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double ANSWER = 8;  // seconds
constexpr const char* MESSAGE = "onReshuffle";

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
    time().restart(ANSWER, this, &RackPurchase::fail);
    track("onReshuffleClicked", LabelFrom::Ui);
    _steps.buy();
}

void RackPurchase::onResult(const RackModelEvent::Bought& result) {
    time().cancel(this, &RackPurchase::fail);
    // Only failures are filtered by state: a success is still carried out after the wait has run
    // out.
    if (!result.success && _state != Awaited) return;  // the first turn is over, and nobody waits
    if (!result.success) return fail();
    TilesContainer::i().disposeRackTiles();
    time().after(0.5, this, &RackPurchase::playShuffle);
}

void RackPurchase::playShuffle() {
    playSound("reshuffle");
}

void RackPurchase::fail() {
    // Settles the state first: Offered while no tile has left the rack, otherwise None, and then
    // no message follows.
    stop();
    if (_state != Offered) return;  // the player has laid a tile meanwhile, and goes on
    Message message{.name = MESSAGE, .words = {"UI_General_NoCreditsReshuffle"}, .ok = Message::Button{}};
    if (models().products.canUserUseProduct(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY)) {
        message.words = {"UI_General_PurchaseNotComplete"};
        message.ok = {.answer = {this, &RackPurchase::tryAgain}, .costs = true};
        message.cancel = Message::Button{};
    }
    WindowsManager::i().setupGeneralWindow(std::move(message));
}

void RackPurchase::tryAgain() {
    // The window may be answered late, when the offer is gone.
    if (_state == Offered) start();
}

void RackPurchase::stop() {
    time().cancel(this, &RackPurchase::fail);
    show(_state == None || !models().rack.matrix().noTileRemoved() ? None : Offered);
}

void RackPurchase::end() {
    time().cancel(this, &RackPurchase::offer);
    WindowsManager::i().closeWindow(MESSAGE);  // it may ask whether to try again
    // Set before stop, which turns any other state back into Offered while the rack is untouched.
    _state = None;
    stop();
}

}  // namespace tilvora
