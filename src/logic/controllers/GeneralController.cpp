/*
 * Turns app-wide wishes, such as navigation, login, reconnecting, language, chat and settings,
 * into calls on the managers and models. Events enter through setView; navigate is also public, so
 * other code can start the same moves without an event. Which way a wish takes often depends on
 * shared state: whether a game is on screen, whether a probe is under way, whether the app is in
 * the background. Login and reconnecting both end in the session manager, and there the order of
 * the checks decides the result.
 */
#include "logic/controllers/GeneralController.h"

#include <algorithm>

#include "base/App.h"
#include "base/Services.h"
#include "device/Dialogs.h"
#include "framework/Build.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/session/NetworkManager.h"

namespace tilvora {

void GeneralController::setView(EventSource& view) {
    view.listen(GeneralViewEvent::TYPE_UI_NAVIGATE, this, &GeneralController::onNavigate);
    view.listen(GeneralViewEvent::TYPE_UI_LOGIN, this, &GeneralController::onLogin);
    view.listen(GeneralViewEvent::TYPE_NET_RECONNECT, this, &GeneralController::onReconnect);
    view.listen(GeneralViewEvent::TYPE_CHECK_CONNECTION, this, &GeneralController::onCheckConnection);
    view.listen(GeneralViewEvent::TYPE_UI_SELF_USER_WINDOW, this, &GeneralController::onSelfWindow);
    view.listen(GeneralViewEvent::TYPE_STAND_UP, this, &GeneralController::onStandUp);
    view.listen(GeneralViewEvent::TYPE_OPEN_LANG_OPTIONS, this, &GeneralController::onLanguage);
    view.listen(GeneralViewEvent::TYPE_UI_SEND_CHAT, this, &GeneralController::onChat);
    view.listen(GeneralViewEvent::TYPE_UI_SEND_ANALYTICS, this, &GeneralController::onAnalytics);
    view.listen(GeneralViewEvent::TYPE_UI_SETTINGS_UPDATE, this, &GeneralController::onSettings);
    view.listen(GeneralViewEvent::LOGOUT_AND_RESET, this, &GeneralController::onLogoutAndReset);
    // Both helpers get the same view and are members, so they live as long as this controller.
    _serviceWishes.setView(view);
    _deviceWishes.setView(view);
}

// An action that matches no branch does nothing. The three "home" branches depend on their order,
// since each relies on the ones before it having failed.
void GeneralController::navigate(const std::string& action, int param) {
    if (action == "rooms" || action == "vip") {
        // A negative number would become a huge unsigned one, so -1 is raised to 0, while 4 stays
        // 4.
        const auto category = static_cast<unsigned>(std::max(param, 0));
        // The watch starts before the move is asked for, so that it covers the whole move;
        // onReconnect ends it with notStuck.
        logic().watch.watchForStuck();
        if (ScreenState::inGame()) {
            logic().entry.changeRoom(category);
        } else {
            logic().entry.goToRoom(category);
        }
    } else if (action == "home" && logic().probe.isUnderWay()) {
        // A probe under way takes precedence, even while a game is on screen.
        logic().home.navigateToReferencePage();
    } else if (action == "home" && !ScreenState::inGame()) {
        // Outside a game nothing is left behind, so the player is not asked; the model's listeners
        // are told to verify home first.
        GeneralModel::instance().send(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE);
    } else if (action == "home") {
        // Reached in a game with no probe under way; here the player is asked before leaving.
        logic().home.askToLeave();
    } else if (action == "my_room" || action == "practice") {
        using OwnRoom = RoomRules::OwnRoom;
        logic().watch.watchForStuck();
        CommunityManager::instance().rooms.createSelfUserRoomId(action == "my_room" ? OwnRoom::Private
                                                                                    : OwnRoom::Practice);
    } else if (action == "pwf") {
        logic().watch.watchForStuck();
        CommunityManager::instance().rooms.friendsRoom.gotoMyRoomAs_pwf1();
    } else if (action == "exit") {
        app().quit();
    }
}

void GeneralController::onCheckConnection() {
    NetworkManager::instance().checkConnectionManually();
    BasicSessionManager::instance().hurryLogin();
}

void GeneralController::onReconnect() {
    logic().watch.notStuck();
    logic().home.netReconnect();
    NetworkManager::instance().reconnect();
    // The reset has logged the player out.
    BasicSessionManager& session = BasicSessionManager::instance();
    // A session that was not initiated yet has no login to renew.
    if (session.isInitiated()) session.restLogin();
}

void GeneralController::onNavigate(GeneralViewEvent::Navigation& wish) {
    navigate(wish.action, wish.param);
}

void GeneralController::onLogin(GeneralViewEvent::Login& login) {
    BasicSessionManager& session = BasicSessionManager::instance();
    if (login.action == "guest_login") {
        session.social.logOut();  // a refused login has left it open
        return session.restLogin();
    }
    // Stands before the check of the social network, so this wish is carried out even when that
    // network is not available.
    if (login.action == "logout_and_delete") return session.goToLoginScreen(true);
    const bool isKnown = login.action == "fb_login" || login.action == "apple_login";
    // On iOS every action left at this point, except the two known logins, ends at the login
    // screen. "logout" and "fb_action" therefore get to the last line on other platforms only.
    if (Build::isIos() && !isKnown) return session.goToLoginScreen();
    if (!services().socialNetwork->isAvailable()) {
        if (login.action == "fb_login") session.showLogin();  // the choice is still to be made
        return GeneralModel::instance().showWindow("tooltip", "UI_notAvailable");
    }
    if (login.action == "fb_login") return session.social.logIn();
    if (login.action == "logout" || login.action == "fb_action") session.goToLoginScreen();
}

void GeneralController::onSelfWindow() {
    GeneralModel::instance().updateSelfUserInfo();
}

void GeneralController::onStandUp() {
    logic().leaving.leaveTable();
}

void GeneralController::onLanguage() {
    std::vector<std::string> labels;
    for (const Language& language : LANGUAGES) labels.emplace_back(language.label);
    // The labels were added in the order of LANGUAGES, so a position in that list is also a
    // position in the dialog, and the present language can be marked by its index.
    const auto* const current = std::ranges::find(LANGUAGES, Lang::instance().lang(), &Language::id);
    dialogs().choose(text("UI_SelectLanguage"), labels, text("UI_Cancel"), this, &GeneralController::onLanguageChosen,
                     static_cast<int>(current - LANGUAGES.begin()));
}

void GeneralController::onLanguageChosen(int index) {
    // The third label comes back as index 2 and gives LANGUAGES.at(2). An index outside the list
    // makes at() throw, and so does a negative one, which the cast turns into a huge number.
    const std::string id(LANGUAGES.at(static_cast<size_t>(index)).id);
    rememberLanguage(id);
    GeneralModel::instance().replaceLogicDictionary(id);
}

void GeneralController::onChat(GeneralViewEvent::Chat& chat) {
    // Chat needs a seat, because the message goes out under that player's membershipID. A viewer
    // gets a tooltip, and the attempt is tracked under a label of its own.
    if (const PlayerModel* self = models().table.selfPlayer()) {
        logic().echoes.publishChatMessage(chat.message, self->membershipID);
        track("emj_" + chat.message);
    } else {
        track("emj_NO_SELF");
        GeneralModel::instance().showWindow("tooltip", "UI_ViewerNoChat");
    }
}

void GeneralController::onAnalytics(GeneralViewEvent::Analytics& wish) {
    track(wish.label, LabelFrom::Ui);
}

void GeneralController::onSettings(GeneralViewEvent::Settings& settings) {
    // Stored before the update is announced, so that whoever reacts to it reads the new values.
    // The room's settings are left alone here, unlike in GameController::settingsChanged.
    models().game.playerSettings.updateSettings(settings.settingsData);
    GeneralModel::instance().updateSettings();
}

void GeneralController::onLogoutAndReset() {
    // In the foreground the player is taken home this way; logoutAndReset is called here just
    // while the app is in the background.
    if (!ScreenState::isBackground) return logic().home.goingHome1();
    logic().home.logoutAndReset();
}

}  // namespace tilvora
