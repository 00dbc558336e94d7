#pragma once

#include <string>

#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// What the service knows of the player's device, and what it says to it: the country, or a notice that keeps players
/// out for a while.
class DeviceRegistration : public Owner {
public:
    /// Tells the service of the device after every login, and again once the friends are known who have the game too:
    /// their ids, separated by commas.
    void mobilePlayerDataUpdate(const std::string& friends = "");
    /// Tells the service that home is shown. Without a known player nothing is sent.
    void mobileInit();
    /// The player has opened a notification of a category like "AppNotifications_22".
    void updatePushNotification(const std::string& category, const std::string& externalUserId);

    enum class Trigger { PurchaseCanceled = 9, PaymentsClosed = 10 };
    /// The service may answer with an offer: it is asked for twice within a minute.
    void saveMobileTrigger(Trigger trigger, const std::string& productId = "");

    void forgetPlayer() { endStarted(); }

private:
    void onMobileInit(RestReply& reply);
    /// "" closes the notice.
    void showNotice(const std::string& text);

    bool _isClosed = false;  // by its last answer the service keeps players out
};

}  // namespace tilvora
