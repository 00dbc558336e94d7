#pragma once

#include <string>

#include "base/Owner.h"
#include "base/Single.h"
#include "logic/model/UserAccount.h"

namespace tilvora {

/// What the slot machine does to the player's coins. They are shown as the machine says, and the service has the last
/// word.
class SlotAccount : public Owner, public Single<SlotAccount> {
public:
    SlotAccount();

    /// Who plays, for the slot service.
    static const std::string& membershipID();
    struct Change {
        BalanceShow show;
        double delayBy = 0;  // seconds until it is seen
    };
    void charge(int coins, const Change& change);
    struct Won {
        int userBalance = 0;            // all that they have now
        int boosters = 0, lottery = 0;  // more than before
    };
    void takeBalance(const Won& won, const Change& change);
    /// The coins are too few: somebody may be buying some.
    void onNoCredits();
    /// They play, if not at the table: it does not close for that.
    void keepAlive();

private:
    void forgetPlayer();
    void showCharge(int coins, BalanceShow show);
    void showBalance(const Won& won, BalanceShow show);
};

}  // namespace tilvora
