#pragma once

#include <string>

namespace tilvora {

/// How the window that goes with an event is to be shown.
struct PopupMgrBase {
    std::string type;
    int priority = 3;  // alerts have 1
    bool isUnique = false;
    bool close1Exists = true, close2Exists = true;
    bool hasTimer = false;
    int visibleTime = 10;  // seconds, when it has a timer
    std::string title, message;
    int delayBy = 0;  // seconds
};

struct AlertPopupMgr : PopupMgrBase {
    /// Closes by itself after that many seconds; never when it is 0.
    explicit AlertPopupMgr(int seconds = 0, const std::string& itsType = "AlertPopup") {
        type = itsType;
        priority = 1;
        title = message = "Alert!";
        if ((hasTimer = seconds > 0)) visibleTime = seconds;
    }
};

struct AnonymousSignupPopupMgr : PopupMgrBase {
    AnonymousSignupPopupMgr() {
        type = "AnonymousSignupPopup";
        priority = 1;
        close2Exists = false;
    }
};

/// Waits for something, with no way to close it.
struct SpinningPopupMgr : PopupMgrBase {
    explicit SpinningPopupMgr(const std::string& itsType = "SpinningPopup") {
        type = itsType;
        priority = 1;
        hasTimer = true;
        close1Exists = close2Exists = false;
    }
};

}  // namespace tilvora
