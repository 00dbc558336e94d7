#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/controllers/DeviceWishes.h"
#include "logic/controllers/ServiceWishes.h"

namespace tilvora {

namespace GeneralViewEvent {
struct Login;
struct Navigation;
struct Settings;
struct Analytics;
struct Chat;
}  // namespace GeneralViewEvent

/// Turns the player's app-wide wishes into calls on the managers that fulfil them.
class GeneralController : public Owner, public Single<GeneralController> {
public:
    GeneralController() : Single("GeneralController") {}

    /// Carries out the wishes of this view from now on.
    void setView(EventSource& view);

    void navigate(const std::string& action, int param);

private:
    void onNavigate(GeneralViewEvent::Navigation& wish);
    void onLogin(GeneralViewEvent::Login& login);
    void onReconnect();
    void onCheckConnection();
    void onSelfWindow();
    void onStandUp();
    void onLanguage();
    void onLanguageChosen(int index);
    void onChat(GeneralViewEvent::Chat& chat);
    void onAnalytics(GeneralViewEvent::Analytics& wish);
    void onSettings(GeneralViewEvent::Settings& settings);
    void onLogoutAndReset();

    ServiceWishes _serviceWishes;
    DeviceWishes _deviceWishes;
};

}  // namespace tilvora
