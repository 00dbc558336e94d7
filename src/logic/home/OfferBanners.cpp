/*
 * Picks an offer for the home screen and opens its window, or hands home on to its next step. A
 * search starts in checkMobileOfferBanner: kept offers come first, then the service is asked, and
 * its answer comes back through onOffer and show. Offers after a broken-off payment arrive through
 * showCanceled and openKept. These paths meet in open, which notes the offer and the moment for
 * reopenLastPurchase. Steps that find home occupied put themselves on the clock again, and stop
 * takes those waits back.
 */
#include "logic/home/OfferBanners.h"

#include <utility>

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/StoreEvents.h"
#include "logic/interface/UiRoot.h"
#include "logic/store/AdvertsManager.h"
#include "logic/store/KeptOffers.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double EXPLAINED = 3;  // seconds; home has been built by then

bool isForWebOnly(const CommunityUserOfferPopup& offer) {
    return contains(offer.type, "IsMobile=0");
}

/// Lets the offer's time run on; false when it is over. Some offers have none.
bool lasts(CommunityUserOfferPopup& offer, double seconds) {
    // Zero or less means that the offer has no limit. An offer that has just run out looks the
    // same on a second call, so callers must drop it once this returns false.
    if (!(offer.timeLeft > 0)) return true;
    // The time left is in milliseconds, the argument in seconds: 5000 left after 3 s gives 2000
    // and true, after 5 s it gives 0 and false.
    offer.timeLeft -= 1000 * seconds;
    return offer.timeLeft > 0;
}

/// Half of a bundle are boosters, which a guest can't use.
bool isUseless(const CommunityUserOfferPopup& offer) {
    return KeptOffers::kindOf(offer) == KeptOffers::BUNDLE && !services().socialNetwork->isLoggedIn();
}

}  // namespace

OfferBanners::OfferBanners() : Single("OfferBanners") {
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &OfferBanners::onAppActivate);
    CommunityManager& community = CommunityManager::instance();
    community.listen(CommunityManager::PLAYER_LEFT, this, &OfferBanners::forgetPlayer);
    Offers& offers = PurchasingManager::instance().offers;
    offers.listen(Offers::OFFER, this, &OfferBanners::onOffer);
    offers.listen(Offers::AFTER_CANCELED_PAYMENT, this, &OfferBanners::showCanceled);
}

// This is the outer limit of a promise: explainMissing clears the flag earlier, with the first
// answer it judges. Without the timer, a promise that got no answer would go on holding back the
// kept offers.
void OfferBanners::onAppActivate() {
    constexpr double PROMISE = 10;  // seconds
    if (_isPromised) time().restart(PROMISE, this, &OfferBanners::setOfferMode_default);
}

void OfferBanners::checkMobileOfferBanner() {
    const auto lookAgain = [this] {
        time().restart(HomePopups::LOOK_AGAIN, this, &OfferBanners::checkMobileOfferBanner);
    };
    if (!HomePopups::instance().isFree()) return lookAgain();
    // A player who comes back from the platform's store has just seen an offer.
    if (PurchasingManager::instance().isDuringPurchase()) return HomePopups::instance().goOn();
    for (const char* kind : {KeptOffers::CANCELED, KeptOffers::BUNDLE}) {
        if (_isPromised) break;  // the player has come for another offer
        const std::optional<CommunityUserOfferPopup> offer = KeptOffers::find(kind);
        // While prices are still awaited, a missing product may yet turn up. Opening now would
        // count the offer as an error and pass it over.
        if (offer && !productOf(*offer) && PurchasingManager::instance().awaitsPrices()) return lookAgain();
        if (offer && open(*offer)) return;
    }
    // The answer comes later, through onOffer. Until then home has not been told to go on.
    PurchasingManager::instance().offers.getMobileOfferBanner(Offers::Wanted::Any);
}

void OfferBanners::stop() {
    time().cancel(this, &OfferBanners::checkMobileOfferBanner);
    time().cancel(this, &OfferBanners::show);
    time().cancel(this, &OfferBanners::openKept);
    PurchasingManager::instance().offers.dropAnswers();
}

void OfferBanners::onOffer(CommunityUserOfferPopup& offer) {
    if (ScreenState::isBG()) return;
    if (ScreenState::inGame()) return (void)track("offer_in_game_" + toText(offer.popupId));
    // The moment of the answer travels with the offer, so that a wait in show can be taken off its
    // time.
    show(offer, time().now());
}

void OfferBanners::show(CommunityUserOfferPopup& offer, double answered) {
    if (!HomePopups::instance().isFree())
        return time().restart(HomePopups::LOOK_AGAIN, this, &OfferBanners::show, offer, answered);
    // This runs once, after the last wait, so the whole delay is subtracted a single time. An
    // offer that ran out is replaced by an empty one and still passes through explainMissing,
    // which settles a promise.
    if (!lasts(offer, time().now() - answered)) offer = {};
    if (!explainMissing(offer)) {
        if (offer.popupId != CommunityUserOfferPopup::NO_OFFER && !isForWebOnly(offer)) {
            // Keeping comes before opening, so an offer that open refuses, such as a bundle for a
            // guest, has been handed to KeptOffers all the same.
            KeptOffers::keep(offer);
            if (open(offer)) return;
        } else if (const std::optional<CommunityUserOfferPopup> bundle = KeptOffers::find(KeptOffers::BUNDLE);
                   bundle && open(*bundle)) {
            return;
        }
    }
    HomePopups::instance().goOn();
}

void OfferBanners::showCanceled(CommunityUserOfferPopup& offer) {
    // The order matters: explainMissing uses up the promise, so it must not be reached in the
    // background or in a game, where its answer could not be shown.
    if (ScreenState::isBG() || ScreenState::inGame() || explainMissing(offer)) return;
    const bool isNone = offer.popupId == CommunityUserOfferPopup::NO_OFFER || isForWebOnly(offer);
    if (isNone || !isAfterCanceledPayment(offer)) return;
    if (!productOf(offer)) return (void)open(offer);  // tells the statistics
    KeptOffers::keep(offer);
    // Only the kind is passed on. After a wait openKept looks the offer up afresh instead of
    // trusting an old copy.
    openKept(KeptOffers::kindOf(offer));
}

void OfferBanners::openKept(const std::string& kind) {
    const bool isReading = ui().isReadingPrices() && !PurchasingManager::instance().isDuringPurchase();
    // Reading prices replaces only the need for a free home. A video under way delays the offer in
    // either case.
    if ((!isReading && !HomePopups::instance().isFree()) || AdvertsManager::instance().isVideoUnderWay())
        return time().restart(HomePopups::LOOK_AGAIN, this, &OfferBanners::openKept, kind);
    if (const auto offer = KeptOffers::find(kind)) open(*offer);
}

// Both the text still waiting and the last offer belong to the player who left, and must not reach
// the next one.
void OfferBanners::forgetPlayer() {
    time().cancel(this, &OfferBanners::showText);
    _last.reset();
}

void OfferBanners::reopenLastPurchase() {
    const std::string& product = PurchasingManager::instance().last_canceled_purchase;
    if (contains(product, "package_")) {
        GeneralModel::instance().send(GeneralModelEvent::TYPE_OPEN_PAYMNETS_WINDOW);
    } else if (contains(product, "mobile_offer_") && _last) {
        // The copy leaves _last untouched if the time is up, so a later try measures from the same
        // opening again. If the offer still lasts, open stores the reduced time together with a
        // new moment, and nothing is subtracted twice.
        CommunityUserOfferPopup offer = *_last;
        if (!lasts(offer, time().now() - _lastOpenedAt)) return showText("UI_Offers_Title_payment_cancel_offerExpired");
        open(offer);
    }
}

// Settles a promise once, as the exchange clears the flag. True means that the promised offer
// can't be shown and the caller must not open it; false means that nothing was promised or the
// offer is good.
bool OfferBanners::explainMissing(const CommunityUserOfferPopup& offer) {
    if (!std::exchange(_isPromised, false)) return false;
    if (offer.popupId == CommunityUserOfferPopup::NO_OFFER || !isAfterCanceledPayment(offer)) {
        time().after(EXPLAINED, this, &OfferBanners::showText, text("UI_Offers_Title_payment_cancel_offerExpired"));
        return true;
    }
    // Only the first line is compared. The check for an empty list keeps front() from being called
    // without an element.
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
    if (ScreenState::atHome()) GeneralModel::instance().showWindow("tooltip", text);
}

// Returns whether an offer or window was sent to the interface; on false the caller may try
// another or let home go on. A refused bundle leaves _last as it was, but an offer without a
// product has already replaced it.
bool OfferBanners::open(const CommunityUserOfferPopup& offer) {
    if (isUseless(offer)) return false;
    _last = offer;
    _lastOpenedAt = time().now();
    GeneralModel& general = GeneralModel::instance();
    const MobileProduct* product = productOf(offer);
    if (isAfterCanceledPayment(offer)) {
        if (!product) {
            track("offer_cancel_err9_" + toText(offer.offers.empty() ? -1 : offer.offers.front().rawId));
            return false;
        }
        time().cancel(&Offers::getMobileOfferBanner);
        // A wait left over from showCanceled would otherwise open the kept offer a second time.
        time().cancel(this, &OfferBanners::openKept);
        general.send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE,
                     {.offerInfo = &offer, .specialType = KeptOffers::CANCELED, .product = product});
        return true;
    }
    if (isPackage(offer)) {
        if (!product) {
            track("offerWindow_err8_noStoreProduct", LabelFrom::Ui);
            return false;
        }
        general.send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE,
                     {.offerInfo = &offer, .specialType = KeptOffers::kindOf(offer), .product = product});
        return true;
    }
    constexpr std::pair<int, const char*> WINDOWS[] = {
        {86, "inviteWindow"}, {87, "beSocialWindow"}, {88, "rateUsWindow"}};
    // Offers that are no package only name a window by their id: 87 opens "beSocialWindow". An id
    // outside the table is tracked and gives false.
    for (const auto& [id, window] : WINDOWS) {
        if (id != offer.popupId) continue;
        general.showWindow(window);
        return true;
    }
    track("offerWindow_err10_noSuchBanner", LabelFrom::Ui);
    return false;
}

}  // namespace tilvora
