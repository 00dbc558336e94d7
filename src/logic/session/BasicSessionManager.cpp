/*
 * Leads from the first network check to the login, and back to the login choice after a log-out.
 * Failed checks are repeated after a pause until one succeeds, which ends the listening and runs
 * finalInit. initUser then shows the choice or goes on to restLogin, which holds the login back
 * while an account deletion runs or configXML is not there. `_isLoginWanted` remembers a login
 * that waits for the deletion, and onDeletionEnd takes it up.
 */
#include "logic/session/BasicSessionManager.h"

#include "base/Services.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/manager/NotificationsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/NetworkManager.h"
#include "logic/store/AdvertsManager.h"

namespace tilvora {

BasicSessionManager::BasicSessionManager() : Single("BasicSessionManager") {
    GeneralModel::instance().listen(GeneralModelEvent::LOGIN_WANTED, this, &BasicSessionManager::showLogin);
    logic().listen(LogicManagerEvent::LOGIN_REFUSED, &_login, &Login::renewHash);
}

void BasicSessionManager::init() {
    followLink.initBranch();
    NetworkManager& network = NetworkManager::instance();
    network.listen(NetworkManager::INTERNET_CHECKED, this, &BasicSessionManager::onInternetChecked);
    network.init();
}

void BasicSessionManager::onInternetChecked() {
    NetworkManager& network = NetworkManager::instance();
    // Reading the flag also clears it, so only the failure of a repeat started by checkAgain stays
    // silent; after any other check the player sees the window.
    const bool isOwnLook = std::exchange(_isOwnLook, false);
    if (!network.isNetworkReachable()) {
        time().restart(_pause.next(), this, &BasicSessionManager::checkAgain);
        if (!isOwnLook) GeneralModel::instance().showWindow("noConnection", "UI_logic_noInternet2");
        return;
    }
    // Another check may have succeeded while a repeat was still waiting.
    time().cancel(this, &BasicSessionManager::checkAgain);
    network.unlisten(NetworkManager::INTERNET_CHECKED, this, &BasicSessionManager::onInternetChecked);
    ui().handleFlashElements(Overlay::Splash);
    finalInit();
}

void BasicSessionManager::checkAgain() {
    _isOwnLook = true;
    NetworkManager::instance().checkInternet();
}

void BasicSessionManager::finalInit() {
    // Both onInternetChecked and restLogin come here; the flag lets only the first call through.
    if (_isInitiated) return;
    NotificationsManager::instance().init();
    AdvertsManager::instance().init();
    send(ResourceEvent::SESSION_INITIATED);
    _isInitiated = true;
}

void BasicSessionManager::initUser() {
    _wasLoginReached = true;
    // Must come before restLogin, which looks at isUnderWay to see whether the login has to wait.
    _deletion.resume();
    const bool hasChoice = services().socialNetwork->isAvailable() && !services().socialNetwork->isLoggedIn();
    hasChoice ? showLogin() : restLogin();
}

void BasicSessionManager::restLogin() {
    finalInit();
    BasicResourceManager& resources = BasicResourceManager::instance();
    // This method is its own listener: it may have been called by the event or directly, and in
    // both cases an earlier registration has to go before a new one is made.
    resources.unlisten(ResourceEvent::REQUIRED_LOADED, this, &BasicSessionManager::restLogin);
    if (_deletion.isUnderWay()) {
        _isLoginWanted = true;
        return;
    }
    if (resources.configXML()) return _login.start();
    resources.listen(ResourceEvent::REQUIRED_LOADED, this, &BasicSessionManager::restLogin);
}

void BasicSessionManager::endGuestLogin() {
    _isLoginWanted = false;
    // A login that is under way for somebody other than a guest goes on.
    if (_login.isUnderWay() && isGuest()) _login.forget();
}

void BasicSessionManager::goToLoginScreen(bool deletesAccount) {
    track("fbLogout");
    _hasDeleted = deletesAccount;
    // The deletion sends its request only a second later, so leaveForGood below comes first.
    if (deletesAccount) _deletion.start(CommunityManager::instance().userID);
    logic().home.leaveForGood();
    _login.forget();
    social.logOut();
    showLoginChoice();
}

void BasicSessionManager::onDeletionEnd() {
    if (std::exchange(_isLoginWanted, false)) restLogin();
}

void BasicSessionManager::showLogin() {
    // The constructor already listens for LOGIN_WANTED, so the wish can come before initUser has
    // run; then the init screen is not shown yet.
    if (!_wasLoginReached) return ui().handleFlashElements(Overlay::Splash);
    // A login that waits for a deletion counts as under way, so the player is not offered the
    // choice again.
    const bool isAtWork = _login.isUnderWay() || _isLoginWanted;
    using GeneralModelEvent::ScreenUpdate;
    const auto state = isAtWork ? ScreenUpdate::LoggingIn : ScreenUpdate::LoginChoice;
    GeneralModel::instance().showScreen({.screenName = "init", .state = state});
}

void BasicSessionManager::showLoginChoice() {
    logic().watch.notStuck();
    GeneralModel& general = GeneralModel::instance();
    if (ScreenState::currentScreen() != "init") ui().resetUI();
    general.showScreen({.screenName = "init", .state = GeneralModelEvent::ScreenUpdate::LoginChoice});
}

}  // namespace tilvora
