#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace tilvora {

class Xml;

/// A campaign of the service: a mission, the gift for a purchase, or a reward for adverts.
struct CommunityUserCampaignsProperties {
    int32_t campaignID = 0;
    std::string title;  // "PlayRoom" and "WinRoom" are missions; words in others tell what they are
    std::string description;
    int32_t giftCreditsAmount = 0, giftLotteryAmount = 0, giftBoostersAmount = 0;
    double timeLeft = 0;      // seconds for this player; 0 or less: over
    double showTimeLeft = 0;  // seconds of its special display
    bool isFirstSeenDateEmpty = false;

    /// What a mission wants from one category of rooms.
    struct RoomCondition {
        int catID = 0;
        int target = 0;   // games
        int counter = 0;  // those that the service has counted
    };
    std::vector<RoomCondition> rooms;  // one or two; none: it is no mission
    /// In place of a category: games in all rooms count, and only the service counts them.
    static constexpr int ANY_ROOM = 1000;

    int getConditionByName(const std::string& name) const;
    int getUserDataByName(const std::string& name) const;

    using Entries = std::vector<std::pair<std::string, std::string>>;
    Entries conditionsList, campaignUserData;
};

struct CommunityUserCampaigns {
    std::vector<CommunityUserCampaignsProperties> campaigns;
    std::map<std::string, std::string> userdata;  // "IsPaid" and other facts about the player
};

CommunityUserCampaigns parseUserCampaignsObject(const Xml& data);

/// The service's answer to the wish for a campaign's prize.
struct CampaignResult {
    int32_t campaignID = 0;
    bool isWinner = false;
};

CampaignResult parseCampaignResult(const Xml& result);

}  // namespace tilvora
