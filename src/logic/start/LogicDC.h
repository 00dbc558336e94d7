#pragma once

#include <string>

#include "base/GrowingPause.h"
#include "base/Owner.h"

namespace tilvora {

/// The road of the start, from a window to the home screen: language, interface, session, configuration, login. Each
/// step is the answer to the one before, and none waits for ever. Afterwards it keeps a few hooks on the game's logic.
/// The document class adds what only it has.
class LogicDC : public Owner {
public:
    /// Called once, when there is something to draw on.
    void doTheRestOfInit();

protected:
    LogicDC();

    /// Makes the interface's root and gives it to the general model.
    virtual void loadUI() = 0;
    /// The configuration is here: the interface takes it over, and ends in `uiReadyAddToStage`.
    virtual void initConfig() = 0;
    /// The login begins.
    void uiReadyAddToStage();
    /// The servers do not answer. The start goes on by itself, in `initConfig`, when they do.
    virtual void showProblem(const std::string& key) = 0;

private:
    void onSessionInitComplete();
    void onUserDataLoaded();
    /// Opens the home screen when nothing is missing any more.
    void checkAllReady();
    void setEventHandlers();
    void loadLogicDictionary(const std::string& language);
    void logicDictionaryLoaded();
    void resourcesRequiredLoaded();
    void roomReady();
    void logicStateComplete();
    void handleLogicError();
    void handleResourceError();
    void onInternetChecked();
    /// The internet or the player is back: between two tries the servers are asked at once.
    void endServersPause();
    void onCacheError();
    void onCacheFailed();

    bool _logicReady = false, _uiReady = false;
    GrowingPause _pause{2, 8};  // between tries to reach the servers that the start needs
};

}  // namespace tilvora
