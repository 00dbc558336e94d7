/*
 * Sorts the campaigns told by the service into a list that stays, one slot for a rewarded advert,
 * one for an interstitial, and the progress of missions. setCampaigns does this in one pass:
 * takesPart decides what stays, and on the way chooseAdvert fills the slots and judgeMission
 * collects progress. The counters kept here may run ahead of the service's, so getCampaignState
 * looks at both before it offers a prize. init binds those counters to a player, so it has to come
 * before the campaigns of that player are judged.
 */
#include "logic/model/CampaignsDataManager.h"

#include <algorithm>
#include <cmath>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

using Campaign = CampaignsDataManager::Campaign;

constexpr const char* BLOCK_ADVERTS = "blockDeviceAds";
constexpr int NOT_HERE[] = {9, 15, 100};       // categories of rooms that this game lacks
constexpr int BUNDLES[] = {6842, 6843, 6844};  // gifts for purchases, whatever their titles

// Missions are known by their exact title, while adverts and purchase gifts are found by a part of
// it in any case.
bool isMission(const Campaign& campaign) {
    return campaign.title == CampaignsDataManager::PLAY_ROOM || campaign.title == CampaignsDataManager::WIN_ROOM;
}

bool isReward(const Campaign& campaign) {
    return contains(toLower(campaign.title), "reward");
}

bool isInterstitial(const Campaign& campaign) {
    return contains(toLower(campaign.title), "interstitial");
}

/// "Reward_days_7" is for players of a week and more.
bool isForOlderPlayers(const Campaign& campaign) {
    constexpr std::string_view MARK = "days_";
    const size_t mark = campaign.title.find(MARK);
    if (mark == std::string::npos) return false;
    const int wanted = toInt(campaign.title.substr(mark + MARK.size()));
    const std::optional<CommunityUser>& self = models().game.account.selfUser;
    // Without a known join date the player counts as new: 0 days is less than any wanted number,
    // so the campaign is held back. With "days_7", day 6 is still too early and day 7 is enough.
    int64_t days = 0;
    if (self && self->joinDate) days = daysBetween(fromLocal(*self->joinDate), wallClock());
    return wanted > 0 && days < wanted;
}

std::string boughtKey() {
    return "PurchasesAmount_" + toText(PARAMETERS::instance().gameTypeID());
}

// Goes by the service's counters, not the device's. Without rooms it would be true, so callers
// turn such campaigns away first.
bool isDone(const Campaign& campaign) {
    return std::ranges::all_of(campaign.rooms, [](const auto& room) { return room.counter >= room.target; });
}

Gift giftOf(const Campaign& campaign) {
    return {.credits = campaign.giftCreditsAmount,
            .boosters = campaign.giftBoostersAmount,
            .lottery = campaign.giftLotteryAmount};
}

}  // namespace

bool CampaignsDataManager::isPurchaseGift(const Campaign& campaign) {
    return contains(toLower(campaign.title), "timer_purchase_gift") ||
           std::ranges::find(BUNDLES, campaign.campaignID) != std::end(BUNDLES);
}

// takesPart keeps a purchase gift only while the player's purchases equal its condition, so a
// listed gift with a condition above 0 belongs to someone who has bought already.
bool CampaignsDataManager::isForBuyers(const Campaign& campaign) {
    return isPurchaseGift(campaign) && campaign.getConditionByName(boughtKey()) > 0;
}

void CampaignsDataManager::init(const std::string& userName, const std::string& userID) {
    const std::string player = userName + "/" + userID;
    // The new name is stored even as the old one is compared. The same player keeps campaigns,
    // ends and adverts; another one starts with none.
    if (player == std::exchange(_player, player)) return;
    _campaigns.clear();
    _ends.clear();
    _reward.reset();
    _interstitial.reset();
    _counters.bind(userName, userID);
}

void CampaignsDataManager::setCampaigns(CommunityUserCampaigns campaigns) {
    const std::string filter = BasicResourceManager::instance().activeCampaigns();
    const std::optional<CommunityUser>& self = models().game.account.selfUser;
    _pays = (self && self->isPaid) || campaigns.userdata["IsPaid"] == "1";
    // Has to be set before the campaigns are sorted, as chooseAdvert reads it for rewards. Nothing
    // here takes it back, whereas _pays, which rules interstitials, is worked out anew for each
    // list.
    if (_pays) GeneralCachManager::instance().setValue(true, BLOCK_ADVERTS);
    _reward.reset();
    _interstitial.reset();
    _judged.clear();
    _campaigns = std::move(campaigns.campaigns);
    // Runs before the list is thinned out, so that adverts, which leave it, have an end too.
    noteEnds();
    // The test does more than answer: takesPart also fills the advert slots and _judged. A
    // campaign outside the filter doesn't get that far.
    std::erase_if(_campaigns, [&](const Campaign& campaign) {
        const bool isWanted = filter == "all" || contains(filter, toText(campaign.campaignID));
        return !isWanted || !takesPart(campaign);
    });
    // Handed over only now, because judgeMission still looks up the former counters during the
    // pass.
    _counters.replace(std::move(_judged));
}

void CampaignsDataManager::noteEnds() {
    constexpr double MINUTE = 60, A_YEAR = 365 * 24 * 60 * MINUTE;  // nobody wants to count down for longer
    for (const Campaign& campaign : _campaigns) {
        double& end = _ends[campaign.campaignID];
        const double middle = (std::floor(campaign.timeLeft / MINUTE) + 0.5) * MINUTE;  // of the minute that runs
        const double told = campaign.timeLeft > 0 && campaign.timeLeft < A_YEAR ? time().now() + middle : 0;
        // A new estimate less than a minute off is ignored, so a countdown doesn't jump with each
        // answer. With 125 seconds left at 1000 the end is 1000 + 150 = 1150; at 1020, with 105
        // left, it would be 1110, and 1150 stays.
        if (told == 0 || std::abs(told - end) >= MINUTE) end = told;
    }
}

// On the scale of time().now(); 0 means that there is nothing to count down to.
double CampaignsDataManager::endOf(const Campaign& campaign) const {
    const auto found = _ends.find(campaign.campaignID);
    return found == _ends.end() ? 0 : found->second;
}

bool CampaignsDataManager::takesPart(const Campaign& campaign) {
    if (isReward(campaign) || isInterstitial(campaign)) {
        chooseAdvert(campaign);
        return false;
    }
    if (isPurchaseGift(campaign)) {
        // Equality, not a minimum: a gift for 2 purchases goes away with the third. The time left
        // plays no part here.
        return campaign.getUserDataByName(boughtKey()) == campaign.getConditionByName(boughtKey());
    }
    return isMission(campaign) ? judgeMission(campaign) : campaign.timeLeft > 0;
}

void CampaignsDataManager::chooseAdvert(const Campaign& campaign) {
    const bool isBlocked = GeneralCachManager::instance().getBooleanValueByKey(BLOCK_ADVERTS);
    if (isInterstitial(campaign) && !_interstitial) _interstitial = campaign;
    if (isReward(campaign) && !_reward) _reward = campaign;
    const bool isOutOfPlace = isForOlderPlayers(campaign);
    if (isReward(campaign) && (isBlocked || isOutOfPlace)) {
        _reward.reset();
    } else if (isInterstitial(campaign) && (_pays || isOutOfPlace)) {
        _interstitial.reset();
    }
}

bool CampaignsDataManager::judgeMission(const Campaign& campaign) {
    if (campaign.rooms.empty()) return false;
    const bool isElsewhere = std::ranges::any_of(campaign.rooms, [](const Campaign::RoomCondition& room) {
        return std::ranges::find(NOT_HERE, room.catID) != std::end(NOT_HERE);
    });
    const bool isAnyRoom = campaign.rooms.front().catID == Campaign::ANY_ROOM;
    if (isElsewhere || (isAnyRoom && (campaign.showTimeLeft <= 0 || campaign.isFirstSeenDateEmpty))) return false;
    // Such a mission stays in the list by the service's counters alone, and adds nothing to
    // _judged.
    if (campaign.timeLeft <= 0) return isDone(campaign);  // its prize can still be collected

    MissionProgress service{.title = campaign.title,
                            .campaignId = campaign.campaignID,
                            .expiration = wallClock() + static_cast<int64_t>(campaign.timeLeft) * 1000};
    for (const Campaign::RoomCondition& room : campaign.rooms) {
        service.catIdArr.push_back(room.catID);
        service.counterArr.push_back(room.counter);
        service.conditionAmountArr.push_back(room.target);
    }
    // The full time of display: the mission starts anew.
    const bool isNew = isAnyRoom && campaign.showTimeLeft == PARAMETERS::CAMPAIGN_PLUS_ONE_SHOW_TIME_MINUTES * 60;
    const MissionProgress* device = isNew ? nullptr : _counters.find(campaign.campaignID);
    if (device && device->expiration <= wallClock()) device = nullptr;  // of its last round
    // The device may be ahead: then its counters stay.
    const auto isBehind = [&] {
        // The service wins when the counters are equal, when it leads in at least one room, or
        // when the number of rooms differs. With {2, 1} against {3, 1} on the device, the device
        // stays; with {2, 2} against {3, 1} the service's are taken, though the first falls back.
        return service.counterArr == device->counterArr ||
               !std::ranges::equal(service.counterArr, device->counterArr, std::less_equal<>());
    };
    if (device) {
        // Copied before the choice below, so the marks of what was shown outlast a change to the
        // service's counters.
        service.middleStateShowed = device->middleStateShowed;
        service.finalStateShowed = device->finalStateShowed;
    }
    _judged.push_back(!device || isBehind() ? std::move(service) : *device);
    return true;
}

std::vector<int> CampaignsDataManager::getCounterFromCachByCampID(int campaignId) const {
    const MissionProgress* mission = _counters.find(campaignId);
    return mission ? mission->counterArr : std::vector<int>();
}

CampaignsDataManager::MissionState CampaignsDataManager::getCampaignState(const Campaign& campaign) const {
    if (campaign.rooms.empty()) return STATE_ERROR_DEFAULT;
    if (campaign.timeLeft <= 0) return isDone(campaign) ? STATE_COLLECT : STATE_STAND_BY;
    std::vector<int> games = getCounterFromCachByCampID(campaign.campaignID);
    // Rooms without a counter get 0, so a mission unknown to the device is in its first state, and
    // the loop below can index both lists alike.
    games.resize(campaign.rooms.size());
    if (std::ranges::all_of(games, [](int count) { return count < 1; })) return STATE_FIRST;
    for (size_t i = 0; i < games.size(); ++i) {
        if (games[i] < campaign.rooms[i].target) return STATE_PROGRESS;
    }
    // The device has reached each target, but the prize waits until the service has too: with a
    // target of 3, a device at 3 and a service at 2 give STATE_STAND_BY.
    return isDone(campaign) ? STATE_COLLECT : STATE_STAND_BY;
}

Gift CampaignsDataManager::prizeOf(int campaignId) const {
    // The chosen reward is not in the list, since takesPart removes adverts from it. An unknown id
    // gives an empty gift.
    if (_reward && _reward->campaignID == campaignId) return giftOf(*_reward);
    const auto found = std::ranges::find(_campaigns, campaignId, &Campaign::campaignID);
    return found == _campaigns.end() ? Gift() : giftOf(*found);
}

void CampaignsDataManager::drop(int campaignId) {
    std::erase_if(_campaigns, [&](const Campaign& campaign) { return campaign.campaignID == campaignId; });
    _counters.drop(campaignId);  // it may come again
}

}  // namespace tilvora
