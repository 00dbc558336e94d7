/*
 * Saves an offer in the device's cache and brings it back with the time it has left. A player has
 * one slot for each kind, so a newer offer replaces the older one of its kind. On the way in, the
 * time left becomes a moment on the wall clock; on the way out, that moment becomes time left
 * again, and a record that is over is deleted when it is looked up. The offer after a cancelled
 * payment outranks the bundle: keeping it, or finding it while the store has its product, drops
 * the bundle.
 */
#include "logic/store/KeptOffers.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "framework/GeneralCachManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr int BUNDLES[] = {90, 91, 92};
constexpr int PACKAGES[] = {100, 83, 84, 85, 90, 91, 92, 20, 21};
constexpr double MINUTE = 60'000;  // milliseconds

template <size_t Count>
bool isOneOf(const int (&ids)[Count], int id) {
    return std::ranges::find(ids, id) != std::end(ids);
}

// The default is evaluated at each call, so the key follows whoever is logged in at that time.
std::string keyOf(const std::string& kind, const std::string& userID = CommunityManager::instance().userID) {
    return userID + "_offerBanner_" + kind;
}

}  // namespace

bool isAfterCanceledPayment(const CommunityUserOfferPopup& offer) {
    return contains(offer.type, "linkbanner") || offer.type == "paymentcanceled";
}

bool isPackage(const CommunityUserOfferPopup& offer) {
    return isOneOf(PACKAGES, offer.popupId);
}

const MobileProduct* productOf(const CommunityUserOfferPopup& offer) {
    const StoreProducts& store = models().storeProducts;
    // The type is tested before the id: such an offer sells the product of its first line, even
    // when its id is in PACKAGES. The others are looked up by name, so 83 becomes mobile_offer_83.
    if (isAfterCanceledPayment(offer))
        return store.findProductByID(offer.offers.empty() ? -1 : offer.offers.front().rawId);
    return isPackage(offer) ? store.findProductByName("mobile_offer_" + toText(offer.popupId)) : nullptr;
}

Value toValue(const CommunityUserOfferPopup& offer) {
    // Only the first line goes into the record; further ones are not kept.
    const CommunityOfferLine line = offer.offers.empty() ? CommunityOfferLine() : offer.offers.front();
    return Value::Record{{"popupId", offer.popupId},
                         {"type", offer.type},
                         {"expirationTime", Moment{wallClock() + static_cast<int64_t>(offer.timeLeft)}},
                         {"serviceId", int64_t{line.serviceId}},
                         {"amount", int64_t{line.amount}},
                         {"oldAmount", int64_t{line.oldAmount}},
                         {"price", line.price},
                         {"oldPrice", line.oldPrice},
                         {"discount", int64_t{line.discount}},
                         {"currencyCode", line.currencyCode},
                         {"symbole", line.symbole},
                         {"rawId", line.rawId}};
}

std::optional<CommunityUserOfferPopup> offerOf(const Value& record) {
    const auto number = [&](const char* key) { return record[key].number().value_or(0); };
    const auto* expiration = record["expirationTime"].get<Moment>();
    // A record without a moment counts as over. One kept with 120,000 ms and read 50,000 ms later
    // has 70,000 left; exactly 0 still passes.
    const int64_t left = expiration ? expiration->milliseconds - wallClock() : -1;
    if (left < 0) return std::nullopt;
    return CommunityUserOfferPopup{.popupId = static_cast<int>(number("popupId")),
                                   .timeLeft = static_cast<double>(left),
                                   .offers = {{.serviceId = static_cast<uint32_t>(number("serviceId")),
                                               .amount = static_cast<uint32_t>(number("amount")),
                                               .oldAmount = static_cast<uint32_t>(number("oldAmount")),
                                               .price = number("price"),
                                               .oldPrice = number("oldPrice"),
                                               .discount = static_cast<uint32_t>(number("discount")),
                                               .currencyCode = record["currencyCode"].text(),
                                               .symbole = record["symbole"].text(),
                                               .rawId = static_cast<int>(number("rawId"))}},
                                   .type = record["type"].text()};
}

std::string KeptOffers::kindOf(const CommunityUserOfferPopup& offer) {
    // Bundles are tested first, so 90 is a BUNDLE even with the type of a cancelled payment.
    return isOneOf(BUNDLES, offer.popupId) ? BUNDLE : isAfterCanceledPayment(offer) ? CANCELED : "";
}

void KeptOffers::keep(CommunityUserOfferPopup& offer) {
    const std::string kind = kindOf(offer);
    if (kind.empty() || offer.offers.empty() || !productOf(offer)) return;
    // Written this way, the test also catches NaN. The caller's offer gets the new time too:
    // 120,000 ms for CANCELED, 1,800,000 for BUNDLE.
    if (!(offer.timeLeft > 0)) offer.timeLeft = (kind == CANCELED ? 2 : 30) * MINUTE;
    GeneralCachManager::instance().setValue(toValue(offer), keyOf(kind));
    if (kind == CANCELED) forgetBundle();
}

std::optional<CommunityUserOfferPopup> KeptOffers::find(const std::string& kind) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const Value& record = cache.getValueByKey(keyOf(kind));
    if (record.isNothing()) return std::nullopt;
    const std::optional<CommunityUserOfferPopup> offer = offerOf(record);
    if (!offer) cache.invalidate(keyOf(kind));
    // When the store no longer has the product, the offer is still returned, but the bundle stays.
    if (offer && kind == CANCELED && productOf(*offer)) forgetBundle();
    return offer;
}

void KeptOffers::forgetBundle() {
    GeneralCachManager::instance().invalidate(keyOf(BUNDLE));
}

void KeptOffers::forget(const std::string& userID) {
    for (const char* kind : {CANCELED, BUNDLE}) GeneralCachManager::instance().invalidate(keyOf(kind, userID));
}

}  // namespace tilvora
