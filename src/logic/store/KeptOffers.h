#pragma once

#include <optional>
#include <string>

#include "base/Value.h"
#include "framework/records/CommunityOffer.h"
#include "framework/records/MobileProduct.h"

namespace tilvora {

/// The device keeps two kinds of offers for each of its players, to show them again: the one after a cancelled payment,
/// and the bundle.
struct KeptOffers {
    static constexpr const char* CANCELED = "cancel";
    static constexpr const char* BUNDLE = "bundle";

    /// CANCELED or BUNDLE; "" for offers that are not kept.
    static std::string kindOf(const CommunityUserOfferPopup& offer);
    static void keep(CommunityUserOfferPopup& offer);
    static std::optional<CommunityUserOfferPopup> find(const std::string& kind);
    static void forgetBundle();
    /// Drops both kinds for a player who has bought something.
    static void forget(const std::string& userID);
};

/// An offer as the device keeps it, with the moment when it ends.
Value toValue(const CommunityUserOfferPopup& offer);
/// None when its time is over.
std::optional<CommunityUserOfferPopup> offerOf(const Value& record);

bool isAfterCanceledPayment(const CommunityUserOfferPopup& offer);
/// The offer sells a package of its own.
bool isPackage(const CommunityUserOfferPopup& offer);
/// Null for an offer that sells nothing, or nothing that the platform's store has.
const MobileProduct* productOf(const CommunityUserOfferPopup& offer);

}  // namespace tilvora
