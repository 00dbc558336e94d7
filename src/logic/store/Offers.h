#pragma once

#include <string>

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
    /// The player has paid for something: what was offered or meant for a poor one is void.
    void onPaid(const std::string& userID);
    /// Home has ended its steps: answers that are still to come are dropped.
    void dropAnswers();
    /// The player has left: nothing more is asked or told.
    void stop() { endStarted(); }

private:
    void onOffer(Wanted wanted, int round, RestReply& reply);
    /// Sends the offer, as soon as the price of its package is known.
    void tell(Wanted wanted, CommunityUserOfferPopup& offer);

    int _round = 0;  // of questions; answers to an earlier one are dropped
};

}  // namespace tilvora
