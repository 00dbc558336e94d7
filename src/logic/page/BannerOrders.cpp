/*
 * Hands a purchase from a banner over to the page around the game. orderInfo() describes an offer
 * as a record, while placeOrder() chooses the page's function by site and tells the caller whether
 * the player leaves the banner. Both build the same trigger from the offer's ids, and callPage()
 * gives the page the source before it calls the function.
 */
#include "logic/page/BannerOrders.h"

#include <map>

#include "base/Loose.h"
#include "base/Services.h"
#include "base/Xml.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

constexpr const char* SOURCE = "offer_banner";

std::string coinPicture() {
    return BasicResourceManager::instance().configXML().child("modules/coinPictureURL").text();
}

// Popup 71 with template 5 gives "P71T5".
std::string triggerOf(const CommunityUserOfferPopup& offer) {
    return "P" + toText(offer.popupId) + "T" + toText(offer.templateId);
}

/// By price: the packages of the provider that the game's own site pays with.
int ownServiceId(const BannerOrder& order) {
    static const std::map<std::string, int> PACKAGES = {{"1.99", 147}, {"3", 150},     {"9.9", 160},   {"9.99", 146},
                                                        {"19.9", 162}, {"19.99", 145}, {"24.99", 144}, {"49.99", 143},
                                                        {"70", 148},   {"99.99", 149}};
    // The lookup compares text, so the keys must be spelled as toText() writes a price. 9.99 gives
    // 146; a price that is not listed keeps the order's serviceId.
    const auto found = PACKAGES.find(toText(order.price));
    return found == PACKAGES.end() ? order.serviceId : found->second;
}

void callPage(const std::string& source, const std::string& function, const Value::List& arguments) {
    HostPage& page = *services().page;
    page.call("nuvari_triggers.updateDictionary", {"fl_button", source});
    page.call(function, arguments);
}

}  // namespace

Value::Record orderInfo(const CommunityUserOfferPopup& offer, const std::string& userId) {
    // Only the first line is told. An offer without lines gets a default one, so the record still
    // has all its fields.
    const CommunityOfferLine line = offer.offers.empty() ? CommunityOfferLine() : offer.offers.front();
    return {{"popupId", offer.popupId},
            {"templateId", int64_t{offer.templateId}},
            {"serviceId", int64_t{line.serviceId}},
            {"price", line.price},
            {"discount", int64_t{line.discount}},
            {"amount", int64_t{line.amount}},
            {"currencyCode", line.currencyCode},
            {"rawId", line.rawId},
            {"userId", userId},
            {"img_url", coinPicture()},
            {"trigger", triggerOf(offer)}};
}

bool placeOrder(const BannerOrder& order, const CommunityUserOfferPopup& offer, const std::string& site,
                const std::string& userId) {
    const bool isOwnSite = site == "tilvora", isPortal = site == "vesk";
    // A site that is not one of the three also gets the general dialog, which is told nothing of
    // the chosen offer.
    if (order.openPaymentsPopup || !(isOwnSite || isPortal || site == "facebook")) {
        callPage(SOURCE, "OpenPaymentOptionsDialog", {"true", "true", "true", SOURCE});
        return false;
    }
    if (isPortal) {
        callPage(SOURCE + ("_" + site), "OpenPaymentOptionsDialogMD", {});
        return true;
    }
    const std::string trigger = triggerOf(offer);
    // Price, amount and popupId come from the order but the trigger from the offer, so both must
    // belong to the same banner.
    const Value record =
        Value::Record{{"price", order.price},   {"popupId", order.popupId},
                      {"amount", order.amount}, {"serviceId", isOwnSite ? ownServiceId(order) : order.serviceId},
                      {"userId", userId},       {"img_url", coinPicture()},
                      {"trigger", trigger}};
    callPage(std::string(SOURCE) + "_" + (isOwnSite ? "dravik" : trigger),
             isOwnSite ? "placeDravikOrder" : "placeFacebookOrder", {record});
    return isOwnSite;
}

}  // namespace tilvora
