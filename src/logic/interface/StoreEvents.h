#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

struct CommunityUserOfferPopup;
struct MobileProduct;

}  // namespace tilvora

namespace tilvora::GeneralModelEvent {

struct OfferUpdate {
    const CommunityUserOfferPopup* offerInfo = nullptr;
    std::string specialType;                 // "", "cancel" or "bundle"
    const MobileProduct* product = nullptr;  // the package that the offer sells
};
inline constexpr EventType<OfferUpdate> TYPE_OFFER_BANNER_UPDATE{"modelOfferBannerUpdate"};
struct BundleUpdate {
    const CommunityUserOfferPopup* bundleInfo = nullptr;
};
/// An offer that no window is drawn for. The services of today send none.
inline constexpr EventType<BundleUpdate> TYPE_BUNDLE_OFFER_UPDATE{"modelBundleUpdate"};
inline constexpr EventType<> TYPE_OPEN_PAYMNETS_WINDOW{"modelOpenPaymentsWindow"};
/// The player broke a purchase off: asks them whether something went wrong.
inline constexpr EventType<> TYPE_OPEN_QUENLA_CRY{"modelQuenlaCry"};
struct Preloader {
    bool toActivate = false;
};
inline constexpr EventType<Preloader> PRELOADER_EFFECT1{"modelPreloaderEffect"};

}  // namespace tilvora::GeneralModelEvent

namespace tilvora::GeneralViewEvent {

struct Purchase {
    std::string productId;  // the store's, of a package
};
inline constexpr EventType<Purchase> TYPE_PURCHASE_ITEM{"generalPurchaseItem"};
inline constexpr EventType<> TYPE_QUENLA_REOPEN_LAST_PURCHASE{"generalQuenlaReopenLastPurchase"};
struct PaymentClosed {
    bool needToTrigger = false;  // by the player, not by a purchase
};
inline constexpr EventType<PaymentClosed> ON_PAYMENT_CLOSED{"onPaymentClosed"};
inline constexpr EventType<> TYPE_UI_OFFER_CLOSED{"generalOfferClosed"};
inline constexpr EventType<> TYPE_UI_OFFER_READY{"generalOfferReady"};

inline constexpr EventType<> TYPE_UI_PLAY_REWARD_VIDEO{"generalPlayRewardVideo"};
inline constexpr EventType<> TYPE_OPEN_CONSENT_FORM{"generalConsentForm"};  // to adverts that know the player

}  // namespace tilvora::GeneralViewEvent
