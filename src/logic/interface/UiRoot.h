#pragma once

#include <string>

#include "base/Current.h"

namespace tilvora {

namespace GeneralViewEvent {
struct Navigation;
}  // namespace GeneralViewEvent

enum class Overlay { Hidden, Busy, Splash, NoInternet, NoServer };

/// What the logic asks of the root of the interface, which implements it.
class UiRoot : public Current<UiRoot> {
public:
    virtual ~UiRoot() = default;

    /// The game screen's art stands. It is made on the way into a room and goes when home is shown.
    virtual bool isGameDMTReady() const { return true; }
    virtual void removeGameDMT() {}
    /// Makes it, then sends the player there.
    virtual void initGameDMT(GeneralViewEvent::Navigation& /*request*/) {}
    /// Makes it for a game that was left open, then enters its room.
    virtual void prepareDMTOnOpenSession() {}
    /// Every screen goes, before another player logs in.
    virtual void resetUI() {}
    /// The game screen comes or goes.
    virtual void showRoom(bool /*isShown*/) {}
    virtual void handleFlashElements(Overlay /*overlay*/) {}
    virtual void playSound(const std::string& /*key*/) {}
    /// Home is seen, and neither a window nor its open menu stands over it.
    virtual bool isHomeFree() const { return true; }
    virtual bool isInboxOpen() const { return false; }
    /// The player reads what coins cost, in the store or in an offer, and no finger is at work there.
    virtual bool isReadingPrices() const { return false; }
    /// Another look for the present room, by its number at the community service.
    virtual void replaceTheme(int /*themeId*/) {}
};

/// The one that stands. Without any, nothing is shown and all art is ready.
UiRoot& ui();

}  // namespace tilvora
