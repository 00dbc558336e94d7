/*
 * Drives the start as a chain of events: packaged configuration, labels, interface, session,
 * required resources, then the user's login. The later steps finish in no fixed order, so two
 * flags and the state of the account are checked with each event that may complete them, and home
 * opens when all of them hold. Failed resource loading is repeated after a pause, which ends early
 * when the internet or the player comes back. The hooks set here stay on after the start and pass
 * the logic's room, game and error events to the parts that act on them.
 */
#include "logic/start/LogicDC.h"

#include "base/App.h"
#include "base/Http.h"
#include "base/Reachability.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/session/NetworkManager.h"
#include "logic/start/Activation.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

LogicDC::LogicDC() {
    Activation::instance();  // hears at once whether the app is seen
}

void LogicDC::setEventHandlers() {
    BasicResourceManager& resources = BasicResourceManager::instance();
    resources.listen(ResourceEvent::REQUIRED_LOADED, this, &LogicDC::resourcesRequiredLoaded);
    resources.listen(ResourceEvent::LOADING_FAILED, this, &LogicDC::handleResourceError);
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.listen(GeneralCachManager::CACHE_ERROR, this, &LogicDC::onCacheError);
    cache.listen(GeneralCachManager::CACHE_FAILED, this, &LogicDC::onCacheFailed);
    LogicManager& manager = logic();
    manager.listen(LogicManagerEvent::USER_INFO_FIRST_INIT, this, &LogicDC::checkAllReady);
    manager.listen(LogicManagerEvent::GAME_SESSION_CHECKED, this, &LogicDC::checkAllReady);
    manager.listen(LogicManagerEvent::ROOM_READY, this, &LogicDC::roomReady);
    manager.listen(LogicManagerEvent::STATE_COMPLETE, this, &LogicDC::logicStateComplete);
    BasicSessionManager& session = BasicSessionManager::instance();
    session.listen(ResourceEvent::SESSION_INITIATED, this, &LogicDC::onSessionInitComplete);
    session.listen(ResourceEvent::USER_DATA_LOADED, this, &LogicDC::onUserDataLoaded);
    NetworkManager::instance().listen(NetworkManager::INTERNET_CHECKED, this, &LogicDC::onInternetChecked);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &LogicDC::endServersPause);
    // All three errors mean that the player can't stay where they are, so they share one handler
    // and one way home.
    for (const EventType<>& error : {LogicManagerEvent::CRITICAL_ERROR, LogicManagerEvent::LOCKED_ROOM_ERROR,
                                     LogicManagerEvent::ROOM_CLOSED_ERROR}) {
        manager.listen(error, this, &LogicDC::handleLogicError);
    }
}

void LogicDC::doTheRestOfInit() {
    BasicResourceManager::instance().readPackagedConfiguration();  // says where the first labels go
    setEventHandlers();  // before the logic's own: the interface has the configuration before the logic works with it
    logic().init();
    track("Logic_doTheRestOfInit");
    SizeManager::i().onResize_NEW();
    loadLogicDictionary(chooseLanguage());
}

void LogicDC::loadLogicDictionary(const std::string& language) {
    Lang& lang = Lang::instance();
    lang.setParams(BasicResourceManager::instance().resourcesDirectory(), "", language, "1");
    lang.listen(Lang::DICTIONARY_READY, this, &LogicDC::logicDictionaryLoaded);
    lang.loadDictionary();
}

void LogicDC::logicDictionaryLoaded() {
    Lang& lang = Lang::instance();
    // The fallback to English goes through loadLogicDictionary, which listens anew, so the hook of
    // this try comes off first.
    lang.unlisten(Lang::DICTIONARY_READY, this, &LogicDC::logicDictionaryLoaded);
    // A file that cannot be read: English texts are better than none.
    if (lang.isEmpty() && lang.lang() != "en") return loadLogicDictionary("en");
    // An English dictionary that is empty as well also gets here. There is no third try, and the
    // start goes on rather than loop.
    loadUI();
    // The window has to wait until loadUI has made the interface that shows it.
    if (!GeneralCachManager::instance().isSound()) GeneralModel::instance().showWindow("tooltip", "UI_SettingsProblem");
    track("Logic_uiLoaded");
    BasicSessionManager::instance().init();
}

void LogicDC::onSessionInitComplete() {
    track("Logic_onSessionInitComplete");
    BasicResourceManager& resources = BasicResourceManager::instance();
    resources.init();
    // For the first two calls, which go out at once: see uiReadyAddToStage.
    for (int call = 0; call < 2; ++call) http().connectAhead(resources.configuration().fixedRestURL);
}

void LogicDC::resourcesRequiredLoaded() {
    initConfig();
    // The configuration may arrive while the app is in the background, and then the device may go
    // to sleep. Activation switches this on again at the return.
    app().setKeepAwake(!ScreenState::isBG());
}

void LogicDC::uiReadyAddToStage() {
    _uiReady = true;
    CommunityManager::instance().init(rest().authorName);  // at the address that the directory has named
    // The first offer needs them as soon as home is shown.
    PurchasingManager::instance().products.loadMobileProducts();
    PurchasingManager::instance().init();
    BasicSessionManager::instance().initUser();
}

void LogicDC::onUserDataLoaded() {
    _logicReady = true;
    ScreenState::retrieveLastInGamePresenceInTheLast(logic().membershipID);
    const int seconds = RoomTypesManager::instance().mobile().checkOpenSessionInLast;
    // The limit comes from the configuration, and 0 or less turns the check off. With a limit of
    // 120, a player who was last in a game 60 s ago has the open session looked up first, and
    // GAME_SESSION_CHECKED then leads to checkAllReady. With 200 s the start goes straight on.
    if (seconds <= 0 || !ScreenState::wasLastInGamePresenceInTheLast(seconds)) return checkAllReady();
    track("Logic_checkOpenGamingSession");
    logic().probe.checkOpenGamingSession();
}

// Called by each event that may bring the last missing piece. It returns without effect until the
// user data, the interface, the user's record and the balance are there and no probe for an open
// game is running, as home would otherwise open in front of a game that can still be resumed.
void LogicDC::checkAllReady() {
    const UserAccount& account = models().game.account;
    const bool isKnown = account.wasSelfUserLoaded() && account.wasUserBalanceLoaded();
    const bool isReady = _logicReady && _uiReady && isKnown && !logic().probe.isUnderWay();
    if (!isReady) return;
    // Home is opened even though nobody looks, and the mark reminds Activation of it at the
    // return.
    if (ScreenState::isBackground) logic().needToNavigateHomeWhenActivated = true;
    GeneralModel::instance().updateScreen(ScreenState::SCREEN_HOME);
}

void LogicDC::roomReady() {
    logic().entry.goOnToTable();
}

void LogicDC::logicStateComplete() {
    logic().entry.showGame();
}

void LogicDC::handleLogicError() {
    BasicResourceManager::instance().noteIncident("leaveGamePage");
    // A new way into a room, chosen meanwhile, takes it back. Another error doesn't put it off.
    if (time().isArmed(&logic().home, &GoingHome::goHomeAfterError)) return;
    // Two errors at 0 s and 1 s lead home at 2 s, not at 3 s, because the second finds the timer
    // armed. The timer belongs to the home part, so that others can find it there and cancel it.
    time().after(2, &logic().home, &GoingHome::goHomeAfterError);
}

void LogicDC::onCacheError() {
    BasicResourceManager::instance().noteIncident("CacheError");
}

void LogicDC::onCacheFailed() {
    BasicResourceManager::instance().noteIncident("CacheFailed");
    GeneralModel::instance().showWindow("tooltip", "UI_SettingsProblem");
}

void LogicDC::handleResourceError() {
    showProblem(reachability().hasNetwork() ? "UI_ServerProblem" : "UI_NoInternet");
    // The retry is armed in the name of the resource manager, and endServersPause looks for it
    // under that same name. Change both together.
    time().restart(_pause.next(), &BasicResourceManager::instance(), &BasicResourceManager::init);
}

// A check that finds no network changes nothing: the message stays and the armed retry keeps its
// time.
void LogicDC::onInternetChecked() {
    if (!NetworkManager::instance().isNetworkReachable()) return;
    GeneralModel::instance().send(GeneralModelEvent::INTERNET_FOUND);
    endServersPause();
}

void LogicDC::endServersPause() {
    BasicResourceManager& resources = BasicResourceManager::instance();
    // Only an armed retry means that the start is waiting for the servers. Without this check each
    // return to the app would load the resources again, also long after the start or in the middle
    // of a try.
    if (!time().isArmed(&resources, &BasicResourceManager::init)) return;
    // The pauses start over from the short one, as the failures so far say little about a
    // connection that has just come back.
    _pause.beginAnew();
    time().restart(0, &resources, &BasicResourceManager::init);
}

}  // namespace tilvora
