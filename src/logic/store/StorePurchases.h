#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "base/GrowingPause.h"
#include "base/Services.h"

namespace tilvora {

struct RestReply;

/// Sees to it that everything paid for in the platform's store is credited, once, to the player who has paid. A
/// purchase is written down before anything else happens. Its receipt is shown to the community service at every login,
/// whoever that is, until the service has credited it or found it wrong: as long as it is open, nobody can buy the same
/// again on this device. Then the store consumes the purchase, and only when that is confirmed is it forgotten.
class StorePurchases : public Owner, public EventSource {
public:
    /// Somebody has paid for the product of that id, and will get it.
    static constexpr EventType<std::string> PAID{"paid"};

    StorePurchases();

    /// False when nothing can be bought here.
    bool buy(const std::string& productId);
    /// The last player who was led to pay for that product has not paid. Payments of others for it may still wait for
    /// an approval.
    void onUnpaid(const std::string& productId);
    /// The store says that this is paid.
    void confirmMobilePurchase(const StorePurchase& purchase);
    /// Sends the receipts that are still open, at a login and at each return to the app.
    void confirmOpen();
    /// Takes up purchases that the store holds and this device doesn't know yet.
    void confirmPaid();
    /// This player's account is gone. What they have paid for can't be bought by the next player until the service has
    /// said that it doesn't know them.
    void onAccountDeleted(const std::string& userID);
    /// What was still to be said to the player who leaves is not for the next one.
    void forgetPlayer();

private:
    struct Open {
        std::string userID;  // who paid
        StorePurchase purchase;
        bool isSettled = false;   // only the store has yet to consume it
        bool isReported = false;  // as refused, to the player and the support
        bool isLateTold = false;  // to the player, that the coins will follow
        int sends = 0;            // of the receipt
        bool isRefused = false;   // the last answer was a refusal
    };
    std::vector<Open>::iterator find(const std::string& transaction);
    /// Null when the service has nothing more to say about that purchase, or can't while another player is logged in.
    Open* awaited(const std::string& transaction);
    void onAppActivate();
    void begin(const std::string& transaction);
    void sendReceipt(Open& open);
    void onConfirmNoResponse(const std::string& transaction);
    void onNoResponseAgain(const std::string& transaction);
    void onConfirmed(const std::string& transaction, int send, RestReply& reply);
    void onServiceBack();
    void onRefused(Open& open, const std::string& reason);
    void consume(const Open& open);
    void onConsumed(const std::string& transaction, bool& isNoted);
    /// Tells the people who help players of a receipt that was refused.
    static void report(const Open& open, const std::string& reason);
    void tellSuccess();
    void showSuccess();
    void showText(const std::string& text);
    void write() const;

    std::vector<Open> _open;
    GrowingPause _pause;
};

}  // namespace tilvora
