#pragma once

#include <string>
#include <vector>

#include "base/Services.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

/// Sees to it that everything paid for in the platform's store is credited, once. A purchase is written down before
/// anything else happens, and its receipt is shown to the community service until that has answered; only then is the
/// purchase consumed. It outlives its player: the coins go to who has paid.
class StorePurchases : public Owner {
public:
    StorePurchases();

    /// The store says that this is paid.
    void confirmMobilePurchase(const StorePurchase& purchase);
    /// At a login and at the return to the app: what is still open.
    void confirmOpen();

private:
    struct Open {
        std::string userID;  // who paid
        StorePurchase purchase;
        int sends = 0;  // of the receipt
    };
    std::vector<Open>::iterator find(const std::string& transaction);
    void onAppActivate();
    void sendReceipt(const std::string& transaction);
    void onConfirmNoResponse(const std::string& transaction);
    void onConfirmed(const std::string& transaction, RestReply& reply);
    /// To the people who help players.
    static void report(const Open& open, const std::string& reason);
    void showSuccess();
    void showText(const std::string& text);
    void write() const;

    std::vector<Open> _open;
    bool _isSuccessUnseen = false;  // credited while the player looked away
};

}  // namespace tilvora
