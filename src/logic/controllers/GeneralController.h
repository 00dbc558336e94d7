#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/controllers/DeviceWishes.h"
#include "logic/controllers/ServiceWishes.h"
#include "logic/interface/GeneralViewEvent.h"

namespace tilvora {

/// Turns the player's app-wide wishes into calls on the managers that fulfil them.
class GeneralController : public Owner, public Single<GeneralController> {
public:
    GeneralController() : Single("GeneralController") {}

    /// Whose wishes count.
    void setView(EventSource& view);

    void navigate(const std::string& action, int param);
    /// Into a room of the player's own, whose number the service has told.
    void goToRoom(int roomID);
    /// There is no way into the room that was wished for: the player stays where they are, and reads that.
    void giveUpRoom();

    // A room that does not open within 21 s is given up.
    void watchForStuck();
    void onStuckOnInitLoadingRoom();
    void notStuck();
    bool isOnTheWay() const;

private:
    void onNavigate(GeneralViewEvent::Navigation& wish) { navigate(wish.action, wish.param); }
    void onLogin(GeneralViewEvent::Login& login);
    void onReconnect();
    void onCheckConnection();
    void onSelfWindow();
    void onStandUp();
    void onLanguage();
    void onLanguageChosen(int index);
    void onChat(GeneralViewEvent::Text& chat);
    void onAnalytics(GeneralViewEvent::Text& label);
    void onSettings(GeneralViewEvent::Settings& settings);
    void onLogoutAndReset();

    ServiceWishes _serviceWishes;
    DeviceWishes _deviceWishes;
};

}  // namespace tilvora
