#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/general/FriendsRoom.h"
#include "logic/general/GeneralViewEvent.h"
#include "logic/general/LinkSharing.h"

namespace tilvora {

/// Turns the player's app-wide wishes into calls on whoever fulfils them.
class GeneralController : public Owner, public Single<GeneralController> {
public:
    GeneralController() : Single("GeneralController") {}

    /// Whose wishes count.
    void setView(EventSource& view);

    void navigate(const std::string& action, int param);
    /// Into a room by its number, for rooms of the player's own.
    void goToRoom(int roomID);

    // A room that does not open within 21 s is given up.
    void onStuckOnInitLoadingRoom();
    void notStuck();

private:
    void onNavigate(GeneralViewEvent::Navigation& wish) { navigate(wish.action, wish.param); }
    void onLogin(GeneralViewEvent::Login& login);
    void onReconnect();
    void onSelfWindow();
    void onStandUp();
    void onLanguage();
    void onLanguageChosen(int index);
    void onChat(GeneralViewEvent::Text& chat);
    void onAnalytics(GeneralViewEvent::Text& label);
    void onShare(GeneralViewEvent::Text& channel);
    void onLogoutAndReset();
    void watchForStuck();

    FriendsRoom _friendsRoom;
    LinkSharing _sharing;
};

}  // namespace tilvora
