#pragma once

#include <string>

#include "base/Single.h"
#include "device/Node.h"
#include "game/screens/ScreenInit.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/UiRoot.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

class Screen;

/// The one switch between the screens that fill the stage: the choice of a login, home and the game.
class ScreenManager : public Owner, public Single<ScreenManager> {
public:
    ScreenManager();
    static ScreenManager& i() { return instance(); }

    /// Once, when there is a stage: the game screen's layers are built below all other screens, and nothing is shown.
    /// From now on the logic's wishes count.
    void build();

    const NodePtr gameHolder;    // all of the game screen
    const NodePtr screenHolder;  // home and the choice of a login

    /// "init", "home" or "game"; "" while none of them is shown. The logic has a screen of its own, see ScreenState.
    const std::string& currentScreenName() const { return _name; }
    const std::shared_ptr<Screen>& homeScreen() const { return _home; }

    /// As `Screen::darkenHome`, when home stands.
    void darkenHome(bool isDark);
    /// Shows "init", "home" or "game" in place of what is there; any other name only ends that.
    void updateScreen(const std::string& screenName);
    // The screen that should stand there is made when it has gone.
    void verifyHome();
    void verifyInit();

    /// Home tells that it closes.
    void closeHomeScreen();
    void closeInitScreen();
    /// All screens go: another player logs in.
    void destroy();

private:
    void onScreen(GeneralModelEvent::ScreenUpdate& update);
    void showHome();
    void showGame();
    void showInit();
    void drawHomeAhead();
    void drawHome();
    void onHomeDrawn(bool /*isReady*/) {}
    void makeHome();
    void makeInit(Overlay meanwhile);
    void closeHome();
    void enter(const NodePtr& screen, const std::string& name);
    void leave();
    void setGameVisible(bool isVisible);

    std::string _name;
    /// Home's art, from the start until home takes it over. Drawing it for the first time takes a while.
    ArtPiece _homeArt{"home", this, &ScreenManager::drawHome, &ScreenManager::onHomeDrawn};
    std::shared_ptr<Screen> _home;
    std::shared_ptr<ScreenInit> _init;
};

}  // namespace tilvora
