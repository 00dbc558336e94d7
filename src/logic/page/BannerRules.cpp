/*
 * Decides by popup id, mode and site whether an offer may be shown, and which offers are worth
 * keeping.
 */
#include "logic/page/BannerRules.h"

namespace tilvora {

namespace {
constexpr int BOOSTERS = 72;  // asks friends for some
constexpr int SPECIAL = 71, SPECIAL_BEFORE_GAME = 70;
}  // namespace

BannerVerdict judge(const CommunityUserOfferPopup& offer, const BannerUser& user) {
    const int id = offer.popupId;
    if (user.mode == MODE_PRELOADER && (id < 50 || (id == BOOSTERS && !user.enableRequests)))
        return BannerVerdict::Close;
    if (user.mode == MODE_LINK && id < 20) return BannerVerdict::Close;
    // Matters in game and bundle mode only: the checks above have already closed 9 and 11 for the
    // preloader and for links. It precedes the bundle check, so there these ids give Plasma, not
    // Close.
    if ((id == 9 || id == 11) && user.applicationSite != "vesk") return BannerVerdict::Plasma;
    if (id == CommunityUserOfferPopup::NO_OFFER) return BannerVerdict::NoBanner;
    if (user.mode == MODE_BUNDLE && !isBannerBundle(offer)) return BannerVerdict::Close;
    return BannerVerdict::Show;
}

bool isKeptSpecial(const CommunityUserOfferPopup& offer, const BannerUser& user) {
    return offer.popupId == SPECIAL || (offer.popupId == SPECIAL_BEFORE_GAME && user.mode == MODE_PRELOADER);
}

bool isBannerBundle(const CommunityUserOfferPopup& offer) {
    return offer.popupId >= 80 && offer.popupId <= 82;
}

}  // namespace tilvora
