/*
 * Builds fixed store and offer records from two helpers, one for a product and one for an offer
 * around it. The stores own their packages, while an offer only points to data that all offers
 * share.
 */
#include "game/store/StoreExamples.h"

#include "framework/records/CommunityOffer.h"
#include "framework/records/MobileProduct.h"

namespace tilvora {

namespace {

using Offer = GeneralModelEvent::OfferUpdate;

// The percentage is what comes on top of the old amount, in whole numbers: 600 after 500 gives 20,
// and 2000 after 1500 gives 33. Without an old amount it is 0, which also avoids a division by
// zero.
MobileProduct package(const char* name, int coins, const char* price, int before = 0) {
    return {.name = name,
            .amount = coins,
            .oldAmount = before,
            .percentage = before > 0 ? 100 * (coins - before) / before : 0,
            .storePrice = price,
            .storeId = name};
}

Offer offer(int popupId, const char* kind = "", double minutes = 120, const char* price = "$4.99") {
    // The returned offer points to these two, so they must outlive the call. The next call
    // overwrites them: use one offer before making another.
    static CommunityUserOfferPopup popup;
    static MobileProduct product;
    popup = {.popupId = popupId,
             .timeLeft = minutes * 60'000,
             .offers = {{.amount = 2000, .oldAmount = 1500, .price = 4.99}}};
    product = package("mobile_offer", 2000, price, 1500);
    return {.offerInfo = &popup, .specialType = kind, .product = &product};
}

}  // namespace

CoinStore fullStore() {
    return {.packages = {package("package_001", 100, "$0.99"), package("package_002", 250, "$1.99"),
                         package("package_003", 600, "$3.99", 500), package("package_004", 1500, "$8.99"),
                         package("package_005", 4200, "$16.99", 3000)},
            .reward = 3};
}

CoinStore smallStore() {
    return {.packages = {package("package_001", 100, "79,99 TL"), package("package_002", 250, "1.299,99 TL")}};
}

Offer mondayOffer() {
    return offer(83);
}
Offer weekendOffer() {
    return offer(84);
}
Offer happyHourOffer() {
    return offer(85);
}
Offer firstConsolation() {
    return offer(20);
}
Offer secondConsolation() {
    return offer(21);
}
Offer holidayOffer() {
    return offer(100);
}
Offer bundleOffer() {
    return offer(90, "bundle", 120, "1.299,99 TL");
}
Offer betterOffer() {
    // Ten minutes become 600,000 milliseconds.
    return offer(50, "cancel", 10);
}

}  // namespace tilvora
