#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// One package of coins that an offer sells.
struct CommunityOfferLine {
    uint32_t serviceId = 0;
    uint32_t amount = 0, oldAmount = 0;  // coins, and those of the package without the offer
    double price = 0, oldPrice = 0;
    uint32_t discount = 0;
    std::string currencyCode, symbole;  // "EUR", "€"
    int32_t rawId = -1;                 // the store's package
};

/// An offer that the service makes to the player on the home screen.
struct CommunityUserOfferPopup {
    static constexpr int32_t NO_OFFER = -1;

    int32_t popupId = NO_OFFER;
    uint32_t templateId = 1;
    double timeLeft = std::numeric_limits<double>::quiet_NaN();  // milliseconds from now; not-a-number when unknown
    std::vector<CommunityOfferLine> offers;                      // the first one counts
    std::string type;                                            // "linkbanner" in it: made after a cancelled payment
};

CommunityUserOfferPopup parseUserOfferPopupObject(const Xml& popup);

}  // namespace tilvora
