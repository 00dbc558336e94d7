#pragma once

#include "base/Events.h"
#include "framework/records/CommunityOffer.h"

namespace tilvora {

struct RestReply;

/// Asks the service for an offer to the player; the home screen decides what becomes of it.
class Offers : public Owner, public EventSource {
public:
    static constexpr EventType<CommunityUserOfferPopup> OFFER{"offer"};  // NO_OFFER when there is none
    static constexpr EventType<CommunityUserOfferPopup> AFTER_CANCELED_PAYMENT{"offerAfterCanceledPayment"};

    enum class Wanted { Any, AfterCanceledPayment };
    /// Asks for an offer. Call it only while home is shown.
    void getMobileOfferBanner(Wanted wanted);
    /// The player has broken off a payment: a better offer may follow.
    void onPaymentGivenUp();
    /// The player has gone on: answers that are still to come are dropped.
    void stop() { endStarted(); }

private:
    void onOffer(Wanted wanted, RestReply& reply);
    /// Sends the offer, as soon as the price of its package is known.
    void tell(Wanted wanted, CommunityUserOfferPopup& offer);
};

}  // namespace tilvora
