/*
 * Carries the player through the social network's login and hands the outcome to the session
 * manager, which either goes on with the login or shows the choice again. Each login has a number
 * that travels with its callback, and a new login, a handled end or a logout raises the number, so
 * a late answer is recognised by the mismatch. Once the player's data is loaded, the friends
 * follow after a pause and go to the community service. Whatever may open a window of the network
 * sets ScreenState::isCovered first, and the answer clears it.
 */
#include "logic/session/SocialSession.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/OwnPicture.h"
#include "framework/ScreenState.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/session/NetworkManager.h"

namespace tilvora {

namespace {

// Six looks mean five waits, 0.5 s after the first and 1 s after each of the next four, so a login
// that stays unnamed counts as failed after 4.5 s.
constexpr int LOOKS = 6;  // at a player whom the network names a little later than it reports their login

SocialNetwork& network() {
    return *services().socialNetwork;
}

std::string titleOf(const CommunityUserRequest& request) {
    if (request.rsvId != CommunityUserRequest::BOOSTER) return text("UI_logic_share8");
    return text(request.requestType == CommunityUserRequest::ASKS ? "UI_logic_share7" : "UI_logic_share10");
}

}  // namespace

SocialSession::SocialSession(BasicSessionManager& session) : _session(session) {
    session.listen(ResourceEvent::USER_DATA_LOADED, this, &SocialSession::onPlayer);
}

// The login.

void SocialSession::logIn() {
    _session.endGuestLogin();
    if (!NetworkManager::instance().isNetworkReachable()) {
        _session.showLoginChoice();
        return GeneralModel::instance().showWindow("noConnection", "UI_logic_noInternet2");
    }
    track("fbLogin");
    track("fbLogin_true");
    if (network().isLoggedIn()) return _session.restLogin();
    // Set before the call, because the network's window may push the app aside. Activation uses
    // the flag up at the next deactivation and then doesn't treat it as the player leaving.
    ScreenState::isCovered = _isAwaited = true;
    network().logIn({"gaming_profile", "email", "user_friends"}, {this, &SocialSession::onLogin, ++_login, LOOKS});
}

void SocialSession::onLogin(int number, int looks, SocialNetwork::LoginEnd& end) {
    if (number != _login) {  // the player has chosen anew since
        // If nobody waits for a login any more and the player is a guest by now, a login that
        // succeeds late is undone, or the network would hold an account that the session doesn't
        // use. While a newer login is awaited, the network is left alone.
        if (!_isAwaited && _session.isGuest() && network().isLoggedIn()) network().logOut();
        return;
    }
    ScreenState::isCovered = false;
    const bool isFirstLook = looks == LOOKS;
    // Only a reported success that the network doesn't confirm yet is looked at again. The same
    // number goes along, so a logout during the wait makes the next look a late one.
    if (end == SocialNetwork::LoginEnd::LoggedIn && !network().isLoggedIn() && looks > 1) {
        if (isFirstLook) track("onFacebookLogin_oldFlow0");
        return time().restart(isFirstLook ? 0.5 : 1, this, &SocialSession::onLogin, number, looks - 1,
                              SocialNetwork::LoginEnd(end));
    }
    // From here on a second report of this same login no longer matches and can't lead to another
    // restLogin.
    ++_login;
    _isAwaited = false;
    if (end == SocialNetwork::LoginEnd::LoggedIn && network().isLoggedIn()) {
        track(isFirstLook ? "onFacebookLogin_newFlow1" : "onMyProfileReady");
        GeneralModel::instance().showScreen(
            {.screenName = "init", .state = GeneralModelEvent::ScreenUpdate::LoggingIn});
        return _session.restLogin();
    }
    // A cancelled login isn't counted as a failure, but both end at the login choice.
    if (end != SocialNetwork::LoginEnd::Cancelled) {
        track("onFacebookLoginFailed");
        track("fbLogout");
    }
    _session.showLoginChoice();
}

void SocialSession::logOut() {
    time().cancel(this, &SocialSession::loadFriends);
    ++_login;
    // This stands before the check below, so that a login still under way is given up even though
    // the network has nobody logged in yet.
    ScreenState::isCovered = _isAwaited = false;
    OwnPicture::instance().selfAvatarUrl.clear();
    if (!network().isLoggedIn()) return;
    track("onFacebookLogout");
    network().logOut();
}

// Friends.

void SocialSession::onPlayer() {
    constexpr double HOME_STANDS = 10;  // seconds
    if (network().isLoggedIn()) time().restart(HOME_STANDS, this, &SocialSession::loadFriends);
}

void SocialSession::loadFriends() {
    network().loadFriends({this, &SocialSession::onFriends});
}

void SocialSession::onFriends(std::vector<std::string>& friends) {
    std::string ids;
    // The friends "12" and "34" become "12,34,", and no friends become an empty text.
    for (const std::string& id : friends) ids += id + ",";  // the service wants it after the last one too
    CommunityManager::instance().registration.mobilePlayerDataUpdate(ids);
}

bool SocialSession::sendRequest(const CommunityUserRequest& request, const std::vector<std::string>& friends) {
    if (!network().isLoggedIn()) return false;
    track(std::string("sendRequest_") + (request.rsvId == CommunityUserRequest::BOOSTER ? "booster" : "lottery"));
    ScreenState::isCovered = true;
    const bool isShown = network().sendRequest({titleOf(request), text("UI_logic_share9"), friends},
                                               {this, &SocialSession::onSent, request});
    // Without a window there is no answer to clear the flag, and the next real deactivation would
    // be taken for the window's and skipped.
    if (!isShown) ScreenState::isCovered = false;
    return isShown;
}

void SocialSession::onSent(const CommunityUserRequest& request, std::vector<std::string>& friends) {
    ScreenState::isCovered = false;
    // The network answers a closed window with an empty list, which is how a cancelled request is
    // told from a completed one.
    track(std::string("onRequestDialog_") + (friends.empty() ? "cancelled" : "completed"));
    CommunityManager::instance().inbox.createUserRequest(request, join(friends));
}

}  // namespace tilvora
