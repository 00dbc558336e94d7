#include "logic/start/Activation.h"

#include "base/App.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/manager/NotificationsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/session/NetworkManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {
constexpr double ANSWER = 5;  // seconds; slow connections need two
}

Activation::Activation() : Single("Activation") {
    app().listen(DEACTIVATED, this, &Activation::onAppDeactivate);
    app().listen(ACTIVATED, this, &Activation::onAppActivate);
    app().listen(EXITING, this, &Activation::onExit);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_PLYAER_IN_GAME, this, &Activation::onGame);
}

void Activation::onAppDeactivate() {
    if (!BasicSessionManager::instance().isInitiated()) {
        ScreenState::isBackground = ScreenState::isBackground_UI = true;
        return;
    }
    if (std::exchange(ScreenState::isCovered, false)) return;
    // An activation that is still under way would wake up a sleeping app.
    time().cancel(this);
    time().cancel(&EnteringRoom::getTableView);
    time().cancel(&Recovery::onReturn);
    time().cancel(&SelfUser::keepAlive);
    const bool isOnTheWay = !ScreenState::inGame() && logic().watch.isOnTheWay();
    if (!logic().probe.interrupt() && isOnTheWay) logic().entry.breakOff();
    logic().watch.notStuck();
    ScreenState::isBackground_UI = true;
    remind();
    if (ScreenState::inGame()) {
        const PlayerModel* self = models().table.selfPlayer();
        if (self && self->playerInGame && !logic().turns.isResultDue()) ScreenState::markLastInGamePresence();
        limitAbsence();
    }
    GeneralModel::instance().send(GeneralModelEvent::TYPE_ON_APP_DEACTIVATE);
    stage().stop();
    app().setKeepAwake(false);
    ScreenState::isBackground = true;
}

void Activation::remind() {
    if (BasicSessionManager::instance().isAbandoned()) return;  // whoever has deleted their account gets no gifts
    constexpr double DAY = 24 * 60 * 60;
    NotificationsManager& notices = NotificationsManager::instance();
    const std::string title = text("UI_Social_Feature2"), body = text("UI_Notif_Claim1");
    notices.showLocalNotification({title, body, 2 * DAY, 5});
    notices.showLocalNotification({title, body, 7 * DAY, 6});
}

/// Whoever closes a window that they look at has not been in the background, or the return has ended the reminders.
void Activation::onExit() {
    if (BasicSessionManager::instance().isInitiated() && !ScreenState::isBackground_UI) remind();
}

void Activation::limitAbsence() {
    time().cancel(this);
    time().after(BACKGROUND_LIMIT - ANSWER, this, &Activation::testLine);
}

/// A game can begin while the player waits elsewhere.
void Activation::onGame() {
    if (ScreenState::isBackground_UI) limitAbsence();
}

void Activation::testLine() {
    if (models().table.isSelfInGame()) logic().protocol().checkConnection(models().game.token);
    time().after(ANSWER, this, &Activation::onBackgroundLimit);
}

void Activation::onBackgroundLimit() {
    track("onBackgrounLimitDurationReached");
    track("onBackgrounLimitDurationReached_" + ScreenState::currentScreen());
    if (!ScreenState::inGame()) return;
    const bool isInGame = models().table.isSelfInGame();
    const bool isLineDead = !logic().protocol().isConnected() || logic().protocol().isAnswerAwaited();
    // Another device of the player may go on with the game, and a logout would end it there, too.
    if (isInGame && isLineDead && !logic().turns.isResultDue()) return logic().home.navigateToReferencePage();
    logic().home.logoutAndReset();
    models().game.stillInGame.isEndUntold = isInGame && !logic().hasWonWhileAway;
}

void Activation::onAppActivate() {
    if (!BasicSessionManager::instance().isInitiated()) {
        ScreenState::isBackground = ScreenState::isBackground_UI = false;
        GeneralModel::instance().send(GeneralModelEvent::TYPE_ON_APP_ACTIVATE);
        // The player may have switched the network on meanwhile. If not, they read it anew.
        if (std::exchange(_wasActivated, true)) NetworkManager::instance().checkInternet();
        return;
    }
    if (!ScreenState::isBG()) return;  // the window's first appearance
    NotificationsManager::instance().cancelAll();
    ScreenState::isBackground_UI = false;
    time().cancel(this);
    time().after(0, this, &Activation::onAppActivate_FINAL);
}

void Activation::onAppActivate_FINAL() {
    app().setKeepAwake(true);
    stage().start();
    ScreenState::isBackground = ScreenState::isBackground_UI = false;
    logic().protocol().ignoreGamingMessages = false;
    GeneralModel& general = GeneralModel::instance();
    if (logic().hasWonWhileAway) time().after(2.5, this, &Activation::showWinnings);
    const std::string& screen = ScreenState::currentScreen();
    if (logic().isHomeToCome()) {
        ui().handleFlashElements(Overlay::Busy);
        time().after(0.5, this, &Activation::resetModels);
        time().after(0.6, this, &Activation::goHome);
        return;
    }
    logic().needToNavigateHomeWhenActivated = false;
    general.send(GeneralModelEvent::TYPE_ON_APP_ACTIVATE);
    ui().handleFlashElements(Overlay::Hidden);
    if (screen == ScreenState::SCREEN_GAME) {
        logic().entry.outdateTable();
        if (ui().isGameDMTReady()) {
            logic().turns.showResult();  // the table may be lost by now
            logic().getTableView();      // comes at once if the old connection still works
        }
        time().after(1, &logic().recovery, &Recovery::onReturn);
    } else if (screen == ScreenState::SCREEN_HOME) {
        general.send(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE);
        PurchasingManager::instance().renewal.onReturnToHome();
        logic().goodbye.sayAlone();  // in a long absence it rests
    } else if (logic().probe.wasInterrupted()) {
        ui().handleFlashElements(Overlay::Splash);
        logic().probe.checkOpenGamingSession();
    } else if (screen == "init") {
        if (services().socialNetwork->isLoggedIn()) track("onAppActivate_FINAL_errUserId__0");
        general.send(GeneralModelEvent::TYPE_VERIFY_INIT_AVAILIBLE);
    } else {
        BasicSessionManager::instance().showLogin();
    }
    CommunityManager::instance().self.keepAlive();
}

void Activation::resetModels() {
    logic().home.resetModels();
}

void Activation::goHome() {
    ui().removeGameDMT();  // it had to stay while nobody looked
    logic().home.showHome();
    ui().handleFlashElements(Overlay::Hidden);
}

void Activation::showWinnings() {
    if (!std::exchange(logic().hasWonWhileAway, false)) return;  // the player has logged out meanwhile
    GeneralModel::instance().showWindow("WinLastGame");
}

}  // namespace tilvora
