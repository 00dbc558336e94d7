#pragma once

#include <string>

#include "framework/records/CommunityOffer.h"

namespace tilvora {

/// Where in the game a banner stands.
enum BannerMode {
    MODE_GAME,
    MODE_PRELOADER,  // before the game, while it loads
    MODE_LINK,       // the player comes by a link that promises an offer
    MODE_BUNDLE,
};

/// To whom a banner is shown, as the page around the game tells.
struct BannerUser {
    BannerMode mode = MODE_GAME;
    std::string applicationSite;  // "facebook", "vesk", "tilvora" or another one
    int selfUserId = 0;
    std::string countryCode;
    std::string bannerLocation;         // as the service knows it, see OfferBannerManager
    bool enableRequests = false;        // the page lets players send requests to friends
    double bannersProcessInterval = 0;  // seconds that the service has for its answer; 0: no limit
};

/// What becomes of the service's offer.
enum class BannerVerdict {
    Show,
    Close,     // it is not for this place
    Plasma,    // the page has a banner of its own for it
    NoBanner,  // there is none for this player
};
BannerVerdict judge(const CommunityUserOfferPopup& offer, const BannerUser& user);

/// Offers that are kept for a while, so that they can be shown again.
bool isKeptSpecial(const CommunityUserOfferPopup& offer, const BannerUser& user);
bool isBannerBundle(const CommunityUserOfferPopup& offer);

}  // namespace tilvora
