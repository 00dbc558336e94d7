/*
 * Switches between the choice of a login, home and the game as the general model asks, and keeps
 * the current screen's name in step with the node that the windows manager uses. A switch first
 * leaves the old screen, then makes or shows the new one, closes what is no longer needed and
 * enters the new one last. Home and the login choice are made when needed and dropped again, while
 * the game's holder lives on and is merely hidden. The verify calls bring back a screen that has
 * gone, without a full switch.
 */
#include "game/screens/ScreenManager.h"

#include "base/Errors.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "framework/ScreenState.h"
#include "game/home/Screen.h"
#include "game/layers/GameManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

namespace {

/// While it lives, an error is told with the screen that was to come.
struct SwitchErrors : Owner {
    explicit SwitchErrors(const std::string& screenName) : wanted(screenName) {
        errors().listen(UNCAUGHT_ERROR, this, &SwitchErrors::onError);
    }
    void onError(UncaughtError& error) {
        generalView().sendAnalytics("ScrnManager_updateScreen_" + ScreenManager::i().currentScreenName() + "_" +
                                    wanted + "_err_" + std::to_string(error.number) + "_" + error.name);
    }
    // A reference to the name in the update, so this object must not outlive the handling of that
    // update.
    const std::string& wanted;
};

}  // namespace

ScreenManager::ScreenManager()
    : Single("ScreenManager"), gameHolder(std::make_shared<Node>()), screenHolder(std::make_shared<Node>()) {
    gameHolder->setName("gameHolder");
    screenHolder->setName("screenHolder");
}

void ScreenManager::build() {
    stage().root()->add(gameHolder);
    stage().root()->add(screenHolder);
    GameManager::i().setHolder(gameHolder);
    setGameVisible(false);
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &ScreenManager::onScreen);
    general.listen(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE, this, &ScreenManager::verifyHome);
    general.listen(GeneralModelEvent::TYPE_VERIFY_INIT_AVAILIBLE, this, &ScreenManager::verifyInit);
    constexpr double LOGO_IS_SEEN = 0.03;  // seconds; the servers have not answered by then
    time().after(LOGO_IS_SEEN, this, &ScreenManager::drawHomeAhead);
}

void ScreenManager::onScreen(GeneralModelEvent::ScreenUpdate& update) {
    // Made before the switch so that it already listens when something in there fails.
    const SwitchErrors telling(update.screenName);
    const bool isDone = guarded([&] { updateScreen(update.screenName); });
    // The login state is passed on only after a switch that succeeded, and only if the login
    // screen exists. None leaves its state as it is.
    if (!isDone || !_init || update.state == update.None) return;
    _init->setState(update.state == update.LoggingIn ? ScreenInit::State::LoggingIn : ScreenInit::State::Choice);
}

void ScreenManager::updateScreen(const std::string& screenName) {
    generalView().sendAnalytics("ScrnManager_updateScreen_" + _name + "_" + screenName);
    // A wish for the screen that is already shown skips the leaving but still runs the show method
    // below, which brings it up to date.
    if (screenName != _name) {
        generalView().closePaymentsWindow();  // the store belongs to where it was opened
        leave();
    }
    if (screenName == ScreenState::SCREEN_HOME) {
        showHome();
    } else if (screenName == ScreenState::SCREEN_GAME) {
        showGame();
    } else if (screenName == "init") {
        showInit();
    }
}

void ScreenManager::showHome() {
    WindowsManager::i().closeGeneralWindow("noConnection");
    if (_home) {
        _home->showScreen();
        ui().handleFlashElements(Overlay::Hidden);
    } else {
        makeHome();
    }
    setGameVisible(false);
    // Closing the login screen calls leave if that screen is the current one, which clears the
    // name. So home must be entered after it, not before.
    closeInitScreen();
    enter(_home, ScreenState::SCREEN_HOME);
}

void ScreenManager::showGame() {
    WindowsManager::i().closeGeneralWindow("noConnection");
    // Home and the login choice are closed for good here, and a later return makes them anew. The
    // table is entered after that, because closing can clear the current screen.
    closeHome();
    closeInitScreen();
    setGameVisible(true);
    enter(gameHolder, ScreenState::SCREEN_GAME);
    ui().handleFlashElements(Overlay::Hidden);
}

/// Home stays behind it.
void ScreenManager::showInit() {
    if (!_init) makeInit(Overlay::Splash);
    setGameVisible(false);
    // Hidden but not closed; entering home makes it visible again.
    if (_home) _home->setVisible(false);
    enter(_init, "init");
}

// An existing home is neither refreshed nor rebuilt here; covers that may lie over it are taken
// away. The login screen is not closed, unlike in showHome.
void ScreenManager::verifyHome() {
    if (_home) {
        ui().handleFlashElements(Overlay::Hidden);
        ScreenEffects::instance().activatePreloaderEFfect(false);
    } else {
        makeHome();
        setGameVisible(false);
    }
    enter(_home, ScreenState::SCREEN_HOME);
}

void ScreenManager::verifyInit() {
    generalView().sendAnalytics(std::string("ScrnManager_verifyInit_") + (_init ? _init->name() : "null"));
    if (_init) {
        ui().handleFlashElements(Overlay::Hidden);
    } else {
        makeInit(Overlay::Busy);
    }
    // Needed for an existing screen, which may still show the note of a login under way; it also
    // sets its counter of unanswered presses to 0.
    _init->setState(ScreenInit::State::Choice);
    enter(_init, "init");
}

void ScreenManager::drawHomeAhead() {
    // Home may already stand when the delay is over, and then there is nothing to draw ahead.
    if (!_home) _homeArt.prepare();
}

void ScreenManager::drawHome() {
    Screen::drawArt(_homeArt);
}

void ScreenManager::makeHome() {
    ui().handleFlashElements(Overlay::Busy);  // until it is built
    _home = std::make_shared<Screen>(Callback<>(this, &ScreenManager::closeHomeScreen));
    _home->setName("homeScreen");
    screenHolder->add(_home);
    // Let go only after home has been built, so that the drawn art is still there for it to take
    // over.
    _homeArt.release();
}

// The given overlay covers the time until the art stands; the login screen hides it at the end of
// its onArt.
void ScreenManager::makeInit(Overlay meanwhile) {
    ui().handleFlashElements(meanwhile);
    _init = std::make_shared<ScreenInit>();
    screenHolder->add(_init);
}

void ScreenManager::closeHome() {
    // The member is emptied first, so a call back to closeHomeScreen during the closing finds no
    // home. The local pointer keeps home alive until closeScreen returns.
    if (const auto home = std::exchange(_home, nullptr)) home->closeScreen();
}

void ScreenManager::darkenHome(bool isDark) {
    if (_home) _home->darkenHome(isDark);
}

void ScreenManager::closeHomeScreen() {
    // If another screen has been entered meanwhile, its name and node must stay.
    if (_home && WindowsManager::i().currentScreen == _home) leave();
    _home = nullptr;
}

void ScreenManager::closeInitScreen() {
    if (!_init) return;
    if (WindowsManager::i().currentScreen == _init) leave();
    std::exchange(_init, nullptr)->destroy();
}

void ScreenManager::destroy() {
    // With no current screen set, the closing calls below have nothing left to leave.
    leave();
    WindowsManager::i().forgetPlayer();
    closeHome();
    closeInitScreen();
    setGameVisible(false);
}

// Makes the screen current. Coming from elsewhere to the game or the login closes home's popups;
// entering the name that is already current leaves them open.
void ScreenManager::enter(const NodePtr& screen, const std::string& name) {
    const bool isComing = name != _name;  // a return to the table shows it anew, under whatever the player reads
    if (isComing && name != ScreenState::SCREEN_HOME) {
        // The bonus belongs to home and its player; it comes again there.
        WindowsManager::i().closeGeneralWindow("BonusWindow");
        WindowsManager::i().dropPurchaseNotCompleted();
        openPopups().close("tutorial");
    }
    screen->setVisible(true);
    WindowsManager::i().currentScreen = screen;
    _name = name;
}

// Forgets which screen is current but hides and destroys nothing; that is up to the caller.
void ScreenManager::leave() {
    WindowsManager::i().currentScreen = nullptr;
    _name.clear();
}

void ScreenManager::setGameVisible(bool isVisible) {
    gameHolder->setAlpha(isVisible ? 1 : 0);
    gameHolder->setVisible(isVisible);
    gameHolder->setTouchable(isVisible);
}

}  // namespace tilvora
