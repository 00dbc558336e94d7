#pragma once

#include "base/Callback.h"

namespace tilvora {

/// Whether adverts may know something about the player. Where the law wants that to be asked, no advert is loaded
/// before the player has chosen.
class AdvertsConsent {
public:
    explicit AdvertsConsent(const Callback<>& chosen) : _chosen(chosen) {}

    /// The service has told what has to be asked.
    bool isKnown = false;

    /// The player has yet to choose.
    bool isMissing() const;
    /// Asks for it at home; elsewhere the player is not disturbed.
    void askIfMissing();

    /// The law here lets the player choose, and this player sees adverts.
    bool isRelevant() const;
    /// Also once the player has chosen, to choose anew. False when there is nothing to be asked.
    bool ask();

private:
    bool hasChoice() const;

    Callback<> _chosen;
    bool _hasNoForm = false;
};

}  // namespace tilvora
