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

    /// Waits until there is an internet.
    void init();
    bool isInitiated() const { return _isInitiated; }

    /// Called when the interface stands. A player who is logged in to the social network comes as that player; others
    /// choose between it and a guest's login. On a device without such a network everybody is a guest.
    void initUser();
    /// Logs the player in, at the start and after each choice.
    void restLogin();
    /// Somebody waits: a login that pauses between two tries goes on at once.
    void hurryLogin() { _login.endPause(); }
    /// Out of the session, to the choice of a login.
    void goToLoginScreen(bool deletesAccount = false);
    void showLoginChoice();
    /// The login's screen: at work while a login is under way, else the choice. The splash as long as the start has not
    /// come that far.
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
    GrowingPause _pause{2, 8};  // between looks for an internet, until the first one is found
    bool _isOwnLook = false;    // else the player has asked, or the device has told of a change
    bool _isInitiated = false;
    bool _wasLoginReached = false;
    AccountDeletion _deletion{{this, &BasicSessionManager::onDeletionEnd}};
    bool _isLoginWanted = false;  // a new login waits until the old account is gone
};

}  // namespace tilvora
