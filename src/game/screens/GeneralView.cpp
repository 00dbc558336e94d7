/*
 * Sends what the player does to the logic as events. A request for a room from outside a game goes
 * to GameManager instead, after a short delay under the busy overlay.
 */
#include "game/screens/GeneralView.h"

#include "base/Time.h"
#include "framework/ScreenState.h"
#include "game/table/GameManager.h"
#include "logic/general/GeneralController.h"
#include "logic/general/UiRoot.h"

namespace tilvora {

GeneralView::GeneralView() : Single("GeneralView") {
    GeneralController::instance().setView(*this);
}

void GeneralView::navigatorClicked(const std::string& action, int param) {
    const GeneralViewEvent::Navigation request{action, param};
    const bool isRoom = action == "vip" || action == "rooms" || action == "practice" || action == "pwf";
    // In a game even "rooms" is sent on as an event, so no second game is prepared from here.
    if (!isRoom || ScreenState::inGame())
        return send(GeneralViewEvent::TYPE_UI_NAVIGATE, GeneralViewEvent::Navigation(request));
    ui().handleFlashElements(Overlay::Busy);
    time().restart(0.2, this, &GeneralView::prepareGame, request);  // the overlay is seen before the heavy work
}

// Runs from the timer, with the request that navigatorClicked gave it.
void GeneralView::prepareGame(GeneralViewEvent::Navigation& request) {
    GameManager::i().initGameDMT(request);
}

void GeneralView::sendAnalytics(const std::string& label) {
    send(GeneralViewEvent::TYPE_UI_SEND_ANALYTICS, {label});
}

}  // namespace tilvora
