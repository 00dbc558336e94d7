#pragma once

#include <string>

#include "base/Single.h"
#include "game/windows/WindowRequests.h"
#include "logic/general/GeneralViewEvent.h"

namespace tilvora {

/// The interface's end of the general bus: it carries out what the general model asks, whatever screen is shown, and
/// sends what the player wants. Every screen and window speaks through it; a screen that shows one of the figures
/// listens to the model itself.
class GeneralView : public Owner, public EventSource, public Single<GeneralView> {
public:
    GeneralView();

    void sendAnalytics(const std::string& label);

    /// To a screen or a room. Before a room is entered, the game screen's art is made.
    void navigatorClicked(const std::string& action, int param = 0);
    /// Into the next room with a friend who waits there.
    void joinFriendRoom(const std::string& membershipID);
    /// What the player says to the question whether they are still there, see GameViewEvent::Answer.
    void answerStillInGame(const std::string& result, const std::string& action);
    /// A window over the table while another room is looked for.
    void showGameDarkness(bool isShown);

    /// The coin store, when it has something to sell.
    void onBuyClick();
    void openPrivacyPolicy();

private:
    /// The view of the running game; it speaks to the game's controller.
    static EventSource& gameView();
    void prepareGame(GeneralViewEvent::Navigation& request);

    void onWindow(GeneralModelEvent::WindowUpdate& update);
    void onBalance(GeneralModelEvent::BalanceUpdate& update);
    void onSkill(GeneralModelEvent::SkillUpdate& update);
    void onAppActivate();
    void onAppDeactivate();
    void onReloaded();
    void checkIfMyTurn();
    void onPlayerInGame();
    void onPurchaseCancelled();
    void showPurchaseNotCompleted();

    WindowRequests _windows;
};

inline GeneralView& generalView() {
    return GeneralView::instance();
}

}  // namespace tilvora
