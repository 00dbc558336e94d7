#pragma once

#include "base/Events.h"

namespace tilvora {

namespace GeneralViewEvent {
struct Campaign;
struct DailyBonus;
struct NewRequest;
struct PaymentClosed;
struct PlayTime;
struct RequestUpdate;
}  // namespace GeneralViewEvent

/// The general controller's half for what the community service gives: bonuses, inbox, missions and the store.
class ServiceWishes : public Owner {
public:
    void setView(EventSource& view);

private:
    void onDailyBonus(GeneralViewEvent::DailyBonus& wish);
    void onDailyBonusCheck();
    void onConnectBonus();
    void onPlayTime(GeneralViewEvent::PlayTime& wish);

    void onInbox();
    void onRequestUpdate(GeneralViewEvent::RequestUpdate& wish);
    void onCreateRequest(GeneralViewEvent::NewRequest& wish);
    void onCampaigns();
    void onCampaignCollect(GeneralViewEvent::Campaign& wish);

    void onOfferReady();
    void onOfferClosed();
    void onFriendCanceled();
    void onReopenPurchase();
    void onPaymentClosed(GeneralViewEvent::PaymentClosed& closed);
    void onMobileInit();
};

}  // namespace tilvora
