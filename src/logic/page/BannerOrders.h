#pragma once

#include <string>

#include "base/Value.h"
#include "logic/page/BannerRules.h"

namespace tilvora {

/// What a player wants to buy from a banner.
struct BannerOrder {
    bool openPaymentsPopup = false;  // they choose anew among all that can be bought
    double price = 0;
    int popupId = 0, amount = 0;
    int serviceId = 0;  // of the offer, with the payment's provider
};

/// What the page is told of an offer that somebody orders. `userId` is the player's membership; nothing in it tells the
/// device.
Value::Record orderInfo(const CommunityUserOfferPopup& offer, const std::string& userId);

/// Has the page lead the player to the payment that their site uses. True when that takes them away from a banner that
/// stands before the game.
bool placeOrder(const BannerOrder& order, const CommunityUserOfferPopup& offer, const std::string& site,
                const std::string& userId);

}  // namespace tilvora
