#pragma once

#include "base/Owner.h"
#include "logic/interface/GeneralViewEvent.h"

namespace tilvora {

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
