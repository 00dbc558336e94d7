#pragma once

#include <string>

namespace tilvora {

enum class Overlay { Hidden, Busy, Splash, NoInternet };

/// What the logic asks of the root of the interface; the interface implements it. As it stands there is none.
class UiRoot {
public:
    virtual ~UiRoot() = default;

    /// The game screen's art stands. It is made on the way into a room and goes when home is shown.
    virtual bool isGameDMTReady() const { return true; }
    virtual void removeGameDMT() {}
    /// Makes it for a game that was left open, then enters its room.
    virtual void prepareDMTOnOpenSession() {}
    /// Every screen goes, before another player logs in.
    virtual void resetUI() {}
    /// The game screen comes or goes.
    virtual void showRoom(bool /*isShown*/) {}
    virtual void handleFlashElements(Overlay /*overlay*/) {}
    virtual void playSound(const std::string& /*key*/) {}
};

}  // namespace tilvora
