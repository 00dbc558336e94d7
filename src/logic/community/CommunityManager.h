#pragma once

#include <string>

#include "base/Single.h"
#include "framework/records/CommunityUser.h"
#include "framework/records/CommunityUserRoom.h"
#include "logic/community/PollingProcess.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

class PlayerModel;
struct ProductUse;

/// What the game knows from the community service: the player with coins and skill, the rules of rooms, the others at
/// the table. What it cannot go on without is asked for until it comes; when it does not, once at the other address.
class CommunityManager final : public Owner, public Single<CommunityManager> {
public:
    CommunityManager();

    /// With the address of the directory and the session's user name; again when either changes.
    void init(const std::string& userName);
    std::string userID;  // whom the last login has brought

    // For the game's logic.
    void activateUserRoomProcess(bool isOn);
    void activateSelfUserProcess(bool isOn);
    void activateUserBalanceProcess(bool isOn);
    /// After a game: until the skill has changed.
    void activateSelfUserInfoProcess(bool isOn);
    void checkFutureSkill();
    void loadPlayerProfileDataByPM(PlayerModel& player);
    /// Tells where the player is, now and every 3 minutes.
    void keepAlive();

    void loadUserProducts() {}
    bool buyProduct(const ProductUse& /*use*/) { return false; }

    void saveUserRoom(const CommunityUserRoom& room);
    void saveSelfUserInfo(const CommunityUser& user);
    /// Into the player's own practice room.
    void createSelfUserRoomId();

private:
    void loadRoomSettings();
    void loadSelfUserData();
    void loadUserBalance();
    void getSelfUserSkillData();
    void onRoom(RestReply& reply);
    void onSelfUser(RestReply& reply);
    void onBalance(RestReply& reply);
    void onSkill(RestReply& reply);
    void onFutureSkill(RestReply& reply);
    void onOwnRooms(RestReply& reply);
    void takeSelf(const CommunityUser& user);
    void switchREST(const std::string& process);

    PollingProcess _room, _selfUser, _skill, _balance;
    int _lastUserBalance = 0;
    bool _wasRESTswitched = false;
};

}  // namespace tilvora
