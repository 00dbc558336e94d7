/*
 * Asks the service for an offer and passes the answer on as an event. A question starts in
 * getMobileOfferBanner, either directly or by a timer after a payment was given up. Its answer
 * goes through onOffer to tell, which holds it back while the store's prices are awaited. Each
 * question carries the value of _round at its start, so that dropAnswers can void those under way
 * by raising it.
 */
#include "logic/store/Offers.h"

#include "base/Time.h"
#include "framework/Build.h"
#include "framework/GeneralCachManager.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/KeptOffers.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

/// What the service is told of the moment of the offer. After lost games every third offer is a special one. By now the
/// player may have coins for the next game.
std::string takeOccasion(const std::string& userID) {
    // Reading the flag also clears it, so one lost game shapes one question at most.
    const bool wasPoor = std::exchange(RoomTypesManager::instance().needToShowGameLostBanner, false);
    if (!wasPoor || models().products.canUserUseProduct(ProductsModel::PRODUCT_ID_GAME)) return "home";
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string key = "regularGameLostBanner_timesShowed_" + userID;
    const int shown = static_cast<int>(cache.getValueByKey(key).number().value_or(0));
    // The count runs 0, 1, 2: two questions say gameLost_20, the third says gameLost_21 and sets
    // the count back to 0.
    const bool isSpecial = shown >= 2;
    cache.setValue(isSpecial ? 0 : shown + 1, key);
    return isSpecial ? "gameLost_21" : "gameLost_20";
}

}  // namespace

void Offers::onPaymentGivenUp() {
    for (const double seconds : {30, 60})
        time().after(seconds, this, &Offers::getMobileOfferBanner, Wanted::AfterCanceledPayment);
}

void Offers::onPaid(const std::string& userID) {
    KeptOffers::forget(userID);
    if (userID != CommunityManager::instance().userID) return;
    RoomTypesManager::instance().needToShowGameLostBanner = false;  // also while the coins are on their way
    time().cancel(this, &Offers::getMobileOfferBanner);
}

void Offers::getMobileOfferBanner(Wanted wanted) {
    if (ScreenState::isBG() || !ScreenState::atHome()) return time().cancel(this);
    CommunityManager& community = CommunityManager::instance();
    if (!community.features.admit(ActiveFeatures::BANNERS_FEATURE)) {
        // An empty reply takes the usual way: home still hears that there is no offer, while after
        // a canceled payment nothing is sent.
        RestReply none;
        return onOffer(wanted, _round, none);
    }
    const std::string& country = models().game.playerSettings.countryCode;
    rest().ask(wanted == Wanted::Any ? RestCalls::OFFER_POPUP : RestCalls::OFFER_AFTER_CANCELED_PAYMENT,
               {community.userID, country.empty() ? "us" : country, takeOccasion(community.userID), Build::platform()},
               {this, &Offers::onOffer, wanted, _round});
}

// Timers from onPaymentGivenUp go on, and ask with the new round.
void Offers::dropAnswers() {
    ++_round;
    time().cancel(this, &Offers::tell);
}

void Offers::onOffer(Wanted wanted, int round, RestReply& reply) {
    if (round != _round) return;
    if (wanted == Wanted::AfterCanceledPayment && !reply.document) return;
    CommunityUserOfferPopup offer;
    if (reply.document) offer = parseUserOfferPopupObject(reply.document);
    tell(wanted, offer);
}

void Offers::tell(Wanted wanted, CommunityUserOfferPopup& offer) {
    constexpr double LOOK_AGAIN = 0.2;  // seconds
    // An offer that is neither a package nor made after a canceled payment needs no price. The
    // others are looked at again every 0.2 seconds until awaitsPrices() is false, and then go out
    // even without one.
    const bool hasPrice = productOf(offer) || !(isPackage(offer) || isAfterCanceledPayment(offer));
    if (!hasPrice && PurchasingManager::instance().awaitsPrices())
        return time().after(LOOK_AGAIN, this, &Offers::tell, wanted, offer);
    send(wanted == Wanted::Any ? OFFER : AFTER_CANCELED_PAYMENT, offer);
}

}  // namespace tilvora
