#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/community/ActiveFeatures.h"
#include "logic/community/Bonuses.h"
#include "logic/community/Campaigns.h"
#include "logic/community/DeviceRegistration.h"
#include "logic/community/Inbox.h"
#include "logic/community/RoomRules.h"
#include "logic/community/SelfUser.h"
#include "logic/model/Gift.h"

namespace tilvora {

class PlayerModel;

/// What the game knows from the community service, with a class for each subject. All but the rooms belongs to the
/// player who is logged in. What players buy is the subject of `PurchasingManager`.
class CommunityManager final : public Owner, public EventSource, public Single<CommunityManager> {
public:
    CommunityManager() : Single("CommunityManager") {}

    /// Prepares calls to the address in the server directory, for this user; called again when either changes.
    void init(const std::string& userName);
    std::string userID;  // of the player whom the last login has brought
    /// A player has logged in: asks for what they have, and goes on with what is still open from before.
    void onPlayerKnown();
    static constexpr EventType<> PLAYER_KNOWN{"playerKnown"};

    SelfUser self;
    RoomRules rooms;
    ActiveFeatures features;
    Inbox inbox;
    Campaigns campaigns;
    Bonuses bonuses;
    DeviceRegistration registration;

    /// The player gets something: the models know it at once, the screens after some seconds.
    void receive(const Gift& gift, double shownAfter = 0);
    /// Asks the service what the player has: after a gift, or when a lost answer may have brought one.
    void checkBalance();
    /// Coins, boosters and lottery tickets as they are now.
    void showBalance();
    static constexpr EventType<> PLAYER_LEFT{"playerLeft"};
    /// The service has told the balance: it is that many coins less than was known.
    static constexpr EventType<int> COINS_TOLD{"coinsTold"};
    /// The player has broken off a payment, or closed the store: a better offer may follow.
    static constexpr EventType<> PAYMENT_GIVEN_UP{"paymentGivenUp"};
    /// The service has told its campaigns, and the player is at home.
    static constexpr EventType<> CAMPAIGNS_TOLD{"campaignsTold"};
    /// The player has logged out: their requests and polls end, and answers that come late are dropped.
    void forgetPlayer();

    void loadPlayerProfileDataByPM(PlayerModel& player);

    /// Something that the game can't go on without has not come: moves to the service's other address, once, and asks
    /// there for all that is missing.
    void switchREST(const std::string& process);

private:
    void showGift(const Gift& gift);

    bool _wasRESTswitched = false;
};

}  // namespace tilvora
