#pragma once

#include "base/Callback.h"

namespace tilvora {

/// Whether adverts may know something about the player. Where the law wants that to be asked, no advert is loaded
/// before the player has chosen.
class AdvertsConsent {
public:
    explicit AdvertsConsent(const Callback<>& chosen) : _chosen(chosen) {}

    /// The advert service has told whether players must be asked here.
    bool isKnown = false;

    /// The player has yet to choose.
    bool isMissing() const;
    /// Asks a player who has yet to choose, but only at home.
    void askIfMissing();

    /// The law here lets the player choose, and this player sees adverts.
    bool isRelevant() const;
    /// Lets the player choose, also a second time. False when there is nothing to choose.
    bool ask();

private:
    bool hasChoice() const;

    Callback<> _chosen;
    bool _hasNoForm = false;
};

}  // namespace tilvora
