#pragma once

#include <string>

#include "base/Single.h"
#include "device/Node.h"

namespace tilvora {

/// The one switch between the screens that fill the stage: the choice of a login, home, the game and the tutorial.
class ScreenManager : public Owner, public Single<ScreenManager> {
public:
    ScreenManager();
    static ScreenManager& i() { return instance(); }

    /// Once, when there is a stage: the game screen's layers are built below all other screens, and nothing is shown.
    void build();

    const NodePtr gameHolder;    // all of the game screen
    const NodePtr screenHolder;  // home and the choice of a login

    /// "init", "home" or "game"; "" while none of them is shown.
    const std::string& currentScreenName() const { return _name; }
    /// None while no screen is shown.
    const NodePtr& currentScreen() const { return _current; }

    /// Shows "init", "home", "game" or "tutorial" in place of what is there.
    void updateScreen(const std::string& screenName);

private:
    void showGame(bool isShown);

    std::string _name;
    NodePtr _current;
};

}  // namespace tilvora
