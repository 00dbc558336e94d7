#pragma once

#include <string>

#include "base/Events.h"
#include "base/GrowingPause.h"
#include "base/Single.h"
#include "logic/session/AccountDeletion.h"
#include "logic/session/FollowLink.h"
#include "logic/session/Login.h"
#include "logic/session/SocialSession.h"

namespace tilvora {

/// The player's session, from the first look at the network to the login. It sends ResourceEvent::SESSION_INITIATED and
/// USER_DATA_LOADED.
class BasicSessionManager : public Owner, public EventSource, public Single<BasicSessionManager> {
public:
    BasicSessionManager();

    /// Waits until the internet can be reached, then begins.
    void init();
    bool isInitiated() const { return _isInitiated; }

    /// Called when the interface is ready. Players who are logged in to the social network play under that account;
    /// others choose between it and a guest's login. On a device without such a network everybody is a guest.
    void initUser();
    /// Logs the player in, at the start and after each choice.
    void restLogin();
    /// The player waits: a login that pauses between two tries goes on at once.
    void hurryLogin() { _login.endPause(); }
    /// Ends the session and shows the choice of a login.
    void goToLoginScreen(bool deletesAccount = false);
    /// Nobody plays here since the last player has deleted their account.
    bool isAbandoned() const { return _hasDeleted && userName().empty(); }
    void showLoginChoice();
    /// Shows the login as at work while one is under way, else the choice of one. Before the start has come that far it
    /// shows the splash.
    void showLogin();

    FollowLink followLink;
    SocialSession social{*this};
    const std::string& userName() const { return _login.player.userName; }
    bool isGuest() const { return _login.player.socialId.empty(); }
    /// The player has chosen to connect, and waits for the guest's login no longer.
    void endGuestLogin();

private:
    void onInternetChecked();
    void checkAgain();
    void finalInit();
    void onDeletionEnd();

    Login _login{*this};
    GrowingPause _pause{2, 8};  // between checks for the internet, until it is first reached
    bool _isOwnLook = false;    // the check is ours; others come from the player, or from a change of the network
    bool _isInitiated = false;
    bool _wasLoginReached = false;
    AccountDeletion _deletion{{this, &BasicSessionManager::onDeletionEnd}};
    bool _isLoginWanted = false;  // a new login waits until the old account is gone
    bool _hasDeleted = false;     // their account, who was here last
};

}  // namespace tilvora
