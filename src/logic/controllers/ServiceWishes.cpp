/*
 * Routes events from the interface to the objects that act on them, keeping no state of its own.
 * `setView` ties event types to handlers, so no wish arrives from a view before it has been called
 * with that view. Bonus, inbox, campaign and device calls go to CommunityManager. What affects the
 * order of windows on home goes to HomePopups, which decides what opens next.
 */
#include "logic/controllers/ServiceWishes.h"

#include "framework/GeneralCachManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/home/OfferBanners.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"

namespace tilvora {

namespace {

CommunityManager& community() {
    return CommunityManager::instance();
}

}  // namespace

void ServiceWishes::setView(EventSource& view) {
    view.listen(GeneralViewEvent::TYPE_DAILY_BONUS, this, &ServiceWishes::onDailyBonus);
    view.listen(GeneralViewEvent::TYPE_DAILY_BONUS_CHECK, this, &ServiceWishes::onDailyBonusCheck);
    view.listen(GeneralViewEvent::TYPE_FB_CONNECT_BONUS, this, &ServiceWishes::onConnectBonus);
    view.listen(GeneralViewEvent::TYPE_UI_BONUS_COUNTDOWN, this, &ServiceWishes::onPlayTime);
    view.listen(GeneralViewEvent::TYPE_UI_INBOX_CLICK, this, &ServiceWishes::onInbox);
    view.listen(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, this, &ServiceWishes::onRequestUpdate);
    view.listen(GeneralViewEvent::TYPE_UI_CREATE_USER_REQUEST, this, &ServiceWishes::onCreateRequest);
    view.listen(GeneralViewEvent::TYPE_UI_INBOX_CAMPAIGNS, this, &ServiceWishes::onCampaigns);
    view.listen(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, this, &ServiceWishes::onCampaignCollect);
    view.listen(GeneralViewEvent::TYPE_UI_OFFER_READY, this, &ServiceWishes::onOfferReady);
    view.listen(GeneralViewEvent::TYPE_UI_OFFER_CLOSED, this, &ServiceWishes::onOfferClosed);
    view.listen(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED, this, &ServiceWishes::onFriendCanceled);
    view.listen(GeneralViewEvent::TYPE_QUENLA_REOPEN_LAST_PURCHASE, this, &ServiceWishes::onReopenPurchase);
    view.listen(GeneralViewEvent::ON_PAYMENT_CLOSED, this, &ServiceWishes::onPaymentClosed);
    view.listen(GeneralViewEvent::TYPE_UI_CHECK_MOBILE_INIT, this, &ServiceWishes::onMobileInit);
}

// The sharing choice goes into the live settings and the cache before the bonus is collected, so
// it is kept whatever becomes of the collecting.
void ServiceWishes::onDailyBonus(GeneralViewEvent::DailyBonus& wish) {
    models().game.playerSettings.share_daily = wish.share_daily;
    GeneralCachManager::instance().setValue(wish.share_daily, "share_daily");
    community().bonuses.collectDailybonus();
}

// Goes through HomePopups rather than straight to the bonuses, because that marks the check as the
// player's own: a lost answer then opens a failure window instead of a silent retry.
void ServiceWishes::onDailyBonusCheck() {
    HomePopups::instance().askForDailyBonus();
}

void ServiceWishes::onConnectBonus() {
    // The home steps go on right after this call, without waiting here for the coins.
    community().bonuses.collectFbConnectBonus();
    HomePopups::instance().afterConnectBonus();
}

void ServiceWishes::onPlayTime(GeneralViewEvent::PlayTime& wish) {
    using Wish = GeneralViewEvent::PlayTime;
    Bonuses& bonuses = community().bonuses;
    // There is no default: an action outside these three does nothing. Only collecting passes on
    // the prize fields.
    switch (wish.action) {
        case Wish::UpdateServerPlayTime: return bonuses.callTimerBonusData(wish.data);
        case Wish::LoadGifts: return bonuses.loadTimerBonus();
        case Wish::CollectCountdownBonus:
            return bonuses.collectTimerBonusData(wish.data, wish.collectingPrizeData, wish.collectingPrizeDesc);
    }
}

void ServiceWishes::onInbox() {
    community().inbox.loadUserRequestList(Inbox::AskedBy::Player);
}

void ServiceWishes::onRequestUpdate(GeneralViewEvent::RequestUpdate& wish) {
    community().inbox.updateUserRequest(wish.request, wish.newStatus);
}

// Unlike an update of a request, a new one goes out through the session's social part, not the
// community inbox.
void ServiceWishes::onCreateRequest(GeneralViewEvent::NewRequest& wish) {
    BasicSessionManager::instance().social.sendRequest(wish.reqObject, wish.userIds);
}

void ServiceWishes::onCampaigns() {
    community().campaigns.start();
}

void ServiceWishes::onCampaignCollect(GeneralViewEvent::Campaign& wish) {
    community().campaigns.getCollectCampaign(wish.campaignID);
}

// HomePopups checks the daily bonus while the offer is still open, but holds its window back until
// `onOfferClosed`.
void ServiceWishes::onOfferReady() {
    HomePopups::instance().onOfferReady();
}

void ServiceWishes::onOfferClosed() {
    HomePopups::instance().onOfferClosed();
}

// Declines the waiting friend; half a second later HomePopups looks for the next step.
void ServiceWishes::onFriendCanceled() {
    HomePopups::instance().onFriendCanceled();
}

void ServiceWishes::onReopenPurchase() {
    OfferBanners::instance().reopenLastPurchase();
}

void ServiceWishes::onPaymentClosed(GeneralViewEvent::PaymentClosed& closed) {
    // Without the flag the closing is ignored.
    if (closed.needToTrigger) community().registration.saveMobileTrigger(DeviceRegistration::Trigger::PaymentsClosed);
}

// HomePopups also arms this call 0.4 s after its steps begin, so it can run repeatedly in one
// session.
void ServiceWishes::onMobileInit() {
    community().registration.mobileInit();
}

}  // namespace tilvora
