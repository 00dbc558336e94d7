#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Single.h"
#include "framework/records/CommunityCampaigns.h"
#include "logic/model/Gift.h"
#include "logic/model/MissionCounters.h"

namespace tilvora {

/// The missions and gifts of the service that this client takes part in, and how far the player is in them.
class CampaignsDataManager : public Single<CampaignsDataManager> {
public:
    using Campaign = CommunityUserCampaignsProperties;
    static constexpr const char* PLAY_ROOM = "PlayRoom";  // counts games in a category of rooms
    static constexpr const char* WIN_ROOM = "WinRoom";    // counts games won there

    CampaignsDataManager() : Single("CampaignsDataManager") {}

    /// Who plays, by the name of the login and the account's id, since a new account can have the name of a deleted
    /// one. The same player changes nothing.
    void init(const std::string& userName, const std::string& userID);

    /// A new list of the service.
    void setCampaigns(CommunityUserCampaigns campaigns);
    const std::vector<Campaign>& userCampaigns() const { return _campaigns; }
    /// When the campaign ends, on the game's clock; 0 when it has ended. The service tells whole minutes, so a new list
    /// moves the end only by a minute or more.
    double endOf(const Campaign& campaign) const;

    /// One more game in rooms of that category.
    void setGamesCounterByCatId(int catId, const std::string& title = PLAY_ROOM) { _counters.count(catId, title); }
    /// The games of a mission that this device has counted, one number a room.
    std::vector<int> getCounterFromCachByCampID(int campaignId) const;

    /// Half of a mission in that category is done, or all of it, as this device has counted. Whoever claims that tells
    /// the player: then the answer is no.
    bool claimMiddleState(int catId) { return _counters.claimHalf(catId); }
    bool claimFinalState(int catId) { return _counters.claimEnd(catId); }

    enum MissionState {
        STATE_ERROR_DEFAULT,  // it is no mission
        STATE_FIRST,          // no game yet
        STATE_PROGRESS,
        STATE_STAND_BY,  // done, but the service does not know yet
        STATE_COLLECT    // the prize can be collected
    };
    MissionState getCampaignState(const Campaign& campaign) const;

    /// A gift for purchases, which is there without games.
    static bool isPurchaseGift(const Campaign& campaign);
    /// One for players who have bought something; others would wonder which bundle it belongs to.
    static bool isForBuyers(const Campaign& campaign);

    /// Nothing for one that is not listed.
    Gift prizeOf(int campaignId) const;
    /// Its prize was given: it leaves the list.
    void drop(int campaignId);

    // Campaigns that pay for adverts.
    const std::optional<Campaign>& rewardCampaign() const { return _reward; }
    const std::optional<Campaign>& interstitialCampaign() const { return _interstitial; }
    void endInterstitialCampaign() { _interstitial.reset(); }

private:
    void noteEnds();
    bool takesPart(const Campaign& campaign);
    void chooseAdvert(const Campaign& campaign);
    bool judgeMission(const Campaign& campaign);

    std::string _player;
    std::vector<Campaign> _campaigns;
    std::map<int, double> _ends;  // by campaign
    MissionCounters _counters;
    std::vector<MissionProgress> _judged;  // of the list that is being looked through
    std::optional<Campaign> _reward, _interstitial;
    bool _pays = false;  // players who pay see no adverts
};

}  // namespace tilvora
