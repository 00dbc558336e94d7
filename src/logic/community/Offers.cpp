/*
 * Asks the community service for an offer while the home screen is in front, and passes the answer
 * on as an event. `getMobileOfferBanner` gives the call the player, the country and the occasion,
 * and `onOffer` turns the reply into an event by what was wanted. With the banners feature off,
 * `onOffer` gets an empty reply at once, so a listener for `OFFER` still hears something.
 */
#include "logic/community/Offers.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// Where the player is to get it. After lost games every third offer is a special one.
std::string takeOccasion(const std::string& userID) {
    // The exchange uses up the mark of a lost game, so one loss counts for one request. The stored
    // count goes 0, 1, 2: the first two give "gameLost_20", the third gives "gameLost_21" and sets
    // it back to 0.
    if (!std::exchange(RoomTypesManager::instance().needToShowGameLostBanner, false)) return "home";
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string key = "regularGameLostBanner_timesShowed_" + userID;
    const int shown = static_cast<int>(cache.getValueByKey(key).number().value_or(0));
    const bool isSpecial = shown >= 2;
    cache.setValue(isSpecial ? 0 : shown + 1, key);
    return isSpecial ? "gameLost_21" : "gameLost_20";
}

}  // namespace

void Offers::getMobileOfferBanner(Wanted wanted) {
    if (ScreenState::isBG() || ScreenState::currentScreen() != ScreenState::SCREEN_HOME) return time().cancel(this);
    CommunityManager& community = CommunityManager::instance();
    if (!community.features.isActiveFeature(ActiveFeatures::BANNERS_FEATURE)) {
        RestReply none;
        return onOffer(wanted, none);
    }
    const std::string& country = models().game.playerSettings.countryCode;
    rest().ask(RestCalls::OFFER_POPUP,
               {community.userID, country.empty() ? "us" : country, takeOccasion(community.userID)},
               {this, &Offers::onOffer, wanted});
}

void Offers::onOffer(Wanted wanted, RestReply& reply) {
    if (wanted == Wanted::AfterCanceledPayment) {
        if (reply.document) send(AFTER_CANCELED_PAYMENT, parseUserOfferPopupObject(reply.document));
    } else {
        // Sent even without a document, then with an empty popup; after a canceled payment a
        // missing document sends nothing.
        send(OFFER, reply.document ? parseUserOfferPopupObject(reply.document) : CommunityUserOfferPopup());
    }
}

}  // namespace tilvora
