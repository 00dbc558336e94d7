#include "logic/home/OfferBanners.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr const char* CANCELED = "cancel";
constexpr const char* BUNDLE = "bundle";
constexpr int BUNDLES[] = {90, 91, 92};
constexpr int PACKAGES[] = {100, 83, 84, 85, 90, 91, 92, 20, 21};
constexpr double MINUTE = 60'000;  // milliseconds
constexpr double EXPLAINED = 3;    // seconds; home stands by then

template <size_t Count>
bool isOneOf(const int (&ids)[Count], int id) {
    return std::ranges::find(ids, id) != std::end(ids);
}

bool isAfterCanceledPayment(const CommunityUserOfferPopup& offer) {
    return contains(offer.type, "linkbanner") || offer.type == "paymentcanceled";
}

bool isForWebOnly(const CommunityUserOfferPopup& offer) {
    return contains(offer.type, "IsMobile=0");
}

std::string kindOf(const CommunityUserOfferPopup& offer) {
    return isOneOf(BUNDLES, offer.popupId) ? BUNDLE : isAfterCanceledPayment(offer) ? CANCELED : "";
}

std::string keyOf(const std::string& kind, const std::string& userID = CommunityManager::instance().userID) {
    return userID + "_offerBanner_" + kind;
}

/// Null for what has none, or none that the platform's store sells.
const MobileProduct* productOf(const CommunityUserOfferPopup& offer) {
    const StoreProducts& store = models().storeProducts;
    if (isAfterCanceledPayment(offer))
        return store.findProductByID(offer.offers.empty() ? -1 : offer.offers.front().rawId);
    return isOneOf(PACKAGES, offer.popupId) ? store.findProductByName("mobile_offer_" + toText(offer.popupId))
                                            : nullptr;
}

}  // namespace

OfferBanners::OfferBanners() : Single("OfferBanners") {
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &OfferBanners::onAppActivate);
}

void OfferBanners::onAppActivate() {
    constexpr double PROMISE = 10;  // seconds
    if (_isPromised) time().restart(PROMISE, this, &OfferBanners::setOfferMode_default);
}

void OfferBanners::checkMobileOfferBanner() {
    // Who comes back from the platform's store has just seen one.
    if (PurchasingManager::instance().isDuringPurchase()) return HomePopups::instance().goOn();
    for (const char* kind : {CANCELED, BUNDLE}) {
        if (_isPromised) break;  // the player came for another one
        if (const std::optional<CommunityUserOfferPopup> offer = kept(kind); offer && open(*offer)) return;
    }
    CommunityManager::instance().offers.getMobileOfferBanner(Offers::Wanted::Any);
}

void OfferBanners::onOffer(CommunityUserOfferPopup offer) {
    if (ScreenState::isBG()) return;
    if (ScreenState::inGame()) return (void)track("offer_in_game_" + toText(offer.popupId));
    if (!explainMissing(offer)) {
        if (offer.popupId != CommunityUserOfferPopup::NO_OFFER && !isForWebOnly(offer)) {
            keep(offer);
            if (open(offer)) return;
        } else if (const std::optional<CommunityUserOfferPopup> bundle = kept(BUNDLE); bundle && open(*bundle)) {
            return;
        }
    }
    HomePopups::instance().goOn();
}

void OfferBanners::showCanceled(CommunityUserOfferPopup offer) {
    if (ScreenState::isBG() || ScreenState::inGame() || explainMissing(offer)) return;
    if (!isAfterCanceledPayment(offer) || isForWebOnly(offer)) return;
    keep(offer);
    open(offer);
}

void OfferBanners::forgetKept(const std::string& userID) const {
    for (const char* kind : {CANCELED, BUNDLE}) GeneralCachManager::instance().invalidate(keyOf(kind, userID));
}

void OfferBanners::forgetBundle() const {
    GeneralCachManager::instance().invalidate(keyOf(BUNDLE));
}

void OfferBanners::forgetPlayer() {
    time().cancel(this, &OfferBanners::showText);
    _last.reset();
    last_canceled_purchase.clear();
}

void OfferBanners::reopenLastPurchase() {
    if (contains(last_canceled_purchase, "package_")) {
        GeneralModel::instance().send(GeneralModelEvent::TYPE_OPEN_PAYMNETS_WINDOW);
    } else if (contains(last_canceled_purchase, "mobile_offer_") && _last) {
        open(CommunityUserOfferPopup(*_last));
    }
}

bool OfferBanners::explainMissing(const CommunityUserOfferPopup& offer) {
    if (!_isPromised) return false;
    if (offer.popupId == CommunityUserOfferPopup::NO_OFFER || !isAfterCanceledPayment(offer)) {
        time().after(EXPLAINED, this, &OfferBanners::showText, text("UI_Offers_Title_payment_cancel_offerExpired"));
        return true;
    }
    const CommunityOfferLine line = offer.offers.empty() ? CommunityOfferLine() : offer.offers.front();
    if (line.price == line.oldPrice && line.amount == line.oldAmount) {
        track("offer_banner__" + toText(offer.popupId) + "_mobilePush_sameSame_" + CommunityManager::instance().userID);
        return true;
    }
    if (!isForWebOnly(offer)) return false;
    time().after(EXPLAINED, this, &OfferBanners::showText, std::string("UI_Offers_OnWeb"));
    return true;
}

void OfferBanners::showText(const std::string& text) {
    if (ScreenState::currentScreen() == ScreenState::SCREEN_HOME) GeneralModel::instance().showWindow("tooltip", text);
}

bool OfferBanners::open(const CommunityUserOfferPopup& offer) {
    _last = offer;
    GeneralModel& general = GeneralModel::instance();
    const MobileProduct* product = productOf(offer);
    if (isAfterCanceledPayment(offer)) {
        if (!product) {
            track("offer_cancel_err9_" + toText(offer.offers.empty() ? -1 : offer.offers.front().rawId));
            return false;
        }
        time().cancel(&Offers::getMobileOfferBanner);
        general.send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE,
                     {.offerInfo = &offer, .specialType = CANCELED, .product = product, .isCancel = true});
        return true;
    }
    if (isOneOf(PACKAGES, offer.popupId)) {
        if (!product) {
            track("offerWindow_err8_noStoreProduct", LabelFrom::Ui);
            return false;
        }
        general.send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE,
                     {.offerInfo = &offer, .specialType = kindOf(offer), .product = product});
        return true;
    }
    constexpr std::pair<int, const char*> WINDOWS[] = {
        {86, "inviteWindow"}, {87, "beSocialWindow"}, {88, "rateUsWindow"}};
    for (const auto& [id, window] : WINDOWS) {
        if (id != offer.popupId) continue;
        general.showWindow(window);
        return true;
    }
    return false;
}

// The two kinds that are kept.

void OfferBanners::keep(CommunityUserOfferPopup& offer) const {
    const std::string kind = kindOf(offer);
    if (kind.empty() || offer.offers.empty() || !productOf(offer)) return;
    if (!(offer.timeLeft > 0)) offer.timeLeft = (kind == CANCELED ? 2 : 30) * MINUTE;
    const CommunityOfferLine& line = offer.offers.front();
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.setValue(Value::Record{{"popupId", offer.popupId},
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
                                 {"rawId", line.rawId}},
                   keyOf(kind));
    if (kind == CANCELED) forgetBundle();
}

std::optional<CommunityUserOfferPopup> OfferBanners::kept(const std::string& kind) const {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const Value record = cache.getValueByKey(keyOf(kind));
    if (record.isNothing()) return std::nullopt;
    const auto number = [&](const char* key) { return record[key].number().value_or(0); };
    const auto text = [&](const char* key) {
        const auto* found = record[key].get<std::string>();
        return found ? *found : "";
    };
    const auto* expiration = record["expirationTime"].get<Moment>();
    const int64_t left = expiration ? expiration->milliseconds - wallClock() : -1;
    if (left < 0) {
        cache.invalidate(keyOf(kind));
        return std::nullopt;
    }
    CommunityUserOfferPopup offer{.popupId = static_cast<int>(number("popupId")),
                                  .timeLeft = static_cast<double>(left),
                                  .offers = {{.serviceId = static_cast<uint32_t>(number("serviceId")),
                                              .amount = static_cast<uint32_t>(number("amount")),
                                              .oldAmount = static_cast<uint32_t>(number("oldAmount")),
                                              .price = number("price"),
                                              .oldPrice = number("oldPrice"),
                                              .discount = static_cast<uint32_t>(number("discount")),
                                              .currencyCode = text("currencyCode"),
                                              .symbole = text("symbole"),
                                              .rawId = static_cast<int>(number("rawId"))}},
                                  .type = text("type")};
    if (kind == CANCELED && productOf(offer)) forgetBundle();
    return offer;
}

}  // namespace tilvora
