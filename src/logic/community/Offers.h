#pragma once

#include "logic/community/RESTProtocol.h"

namespace tilvora {

/// Asks the service for an offer to the player; the home screen decides what becomes of it.
class Offers : public Owner {
public:
    enum class Wanted { Any, AfterCanceledPayment };
    /// Only for the home screen.
    void getMobileOfferBanner(Wanted wanted);
    /// What has been asked for comes too late.
    void stop() { endStarted(); }

private:
    void onOffer(Wanted wanted, RestReply& reply);
};

}  // namespace tilvora
