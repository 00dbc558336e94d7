#pragma once

#include <string>

#include "base/Callback.h"
#include "base/Service.h"

namespace tilvora {

/// What the player lets adverts know about them, as the law where they live wants to be asked.
struct AdvertConsent {
    enum Status { Unknown, NotRequired, Required, Obtained } status = Unknown;
    bool isPersonalised = false;  // adverts may be chosen by what is known about the player
};

enum class AdvertKind {
    Interstitial,  // covers the screen between two games
    RewardedVideo
};

struct AdvertNews {
    AdvertKind kind = AdvertKind::Interstitial;
    enum Event {
        Loaded,
        Failed,  // to load, or to show
        Opened,
        Rewarded,  // the player has seen enough of the video
        Closed
    } event = Failed;
    std::string reason;  // in the service's words, for the statistics
};

/// Where an advert opens.
enum class AdvertPlace {
    None,    // it cannot be shown
    Inside,  // in the game's own window
    Outside  // as a program of its own: the game is in the background until it closes, and the player is not away
};

/// A network that brings adverts. Its place is `services().adverts`.
class Adverts : public Service {
public:
    /// Learns what has to be asked here, before anything else. `done` hears whether that is known.
    virtual void loadConsent(const Callback<bool>& done) { done(false); }
    virtual AdvertConsent consent() const { return {}; }
    /// The player chooses, and can choose anew; `chosen` hears when the form closes. False when there is none.
    virtual bool showConsentForm(const Callback<>& /*chosen*/) { return false; }

    /// Once the consent is known, with the game's account there. `news` hears of every advert from then on.
    virtual void start(const std::string& /*account*/, const Callback<bool>& ready, const Callback<AdvertNews>&) {
        ready(false);
    }
    /// The unit is a place for adverts that the service knows.
    virtual void load(AdvertKind, const std::string& /*unit*/, bool /*isPersonalised*/) {}
    /// Returns before the advert has opened; `news` tells of that.
    virtual AdvertPlace show(AdvertKind) { return AdvertPlace::None; }
    /// Gives an advert up that is loaded or on its way.
    virtual void drop(AdvertKind) {}
};

}  // namespace tilvora
