/*
 * Keeps count of the videos a player has watched but not been paid for, and asks the service for
 * their coins. Each viewing raises a count in the device's cache; a payment or a second refusal
 * lowers it. After an unclear answer the next message about the balance either shows the payment
 * or leads to one more request. What is still open at a login is compared with the balance there,
 * once the campaigns are known.
 */
#include "logic/store/VideoCoins.h"

#include <utility>

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// What the service has yet to pay, as the device keeps it.
struct Watched {
    int campaign = 0;
    int videos = 0;
    int coins = 0;  // the balance before the first of them
};

// The player is part of the key, so the record of one who leaves waits for their next login.
// userID must already be theirs here.
std::string watchedKey() {
    return CommunityManager::instance().userID + "_watchedVideo";
}

Watched watched() {
    const Value& stored = GeneralCachManager::instance().getValueByKey(watchedKey());
    const auto at = [&](const char* key) { return static_cast<int>(stored[key].number().value_or(0)); };
    return {.campaign = at("campaign"), .videos = at("videos"), .coins = at("coins")};
}

void keep(const Watched& watched) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    if (watched.videos <= 0) return cache.invalidate(watchedKey());
    cache.setValue(Value::Record{{"campaign", watched.campaign}, {"videos", watched.videos}, {"coins", watched.coins}},
                   watchedKey());
}

}  // namespace

VideoCoins::VideoCoins() {
    CommunityManager& community = CommunityManager::instance();
    community.listen(CommunityManager::CAMPAIGNS_TOLD, this, &VideoCoins::onCampaigns);
    community.listen(CommunityManager::PLAYER_KNOWN, this, &VideoCoins::onPlayerKnown);
    community.listen(CommunityManager::PLAYER_LEFT, this, &VideoCoins::forgetPlayer);
    community.listen(CommunityManager::COINS_TOLD, this, &VideoCoins::onCoinsTold);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_CAMPAIGN_REWARD_RESULT, this, &VideoCoins::onTold);
}

void VideoCoins::keep(int campaignID) {
    _isAskedAgain = false;
    Watched unpaid = watched();
    // The balance is noted only with the first video: after two viewings that began at 200 coins
    // the record holds 2 videos and still 200. A record of another campaign is replaced, its count
    // included.
    if (unpaid.campaign != campaignID) unpaid = {.campaign = campaignID, .coins = models().game.account.userBalance};
    ++unpaid.videos;
    tilvora::keep(unpaid);
}

void VideoCoins::collectSoon(int campaignID) {
    constexpr double SCREEN_STANDS = 1;  // seconds
    time().after(SCREEN_STANDS, this, &VideoCoins::collect, campaignID);
}

void VideoCoins::collect(int campaignID) {
    CommunityManager::instance().campaigns.getCollectCampaign(campaignID);
}

void VideoCoins::onTold(GeneralModelEvent::CampaignCollected& told) {
    // A first refusal doesn't lower the count but leaves the decision to onCoinsTold(); only a
    // refusal of the second request does.
    const bool isRefusedAgain = !told.isLost && _isAskedAgain;
    if (told.resultObj->isWinner || isRefusedAgain) return forgetVideo();
    _isUnclear = !_isAskedAgain;  // else the next login asks
}

/// The balance is told after every lost answer, and perhaps before: when it has risen by the video's coins, the service
/// has paid them.
void VideoCoins::onCoinsTold(const int& missing) {
    const int campaign = watched().campaign, coins = CampaignsDataManager::instance().prizeOf(campaign).credits;
    // The mark is cleared before the early returns, so one unclear answer leads to one more
    // request at most.
    const bool isUnclear = std::exchange(_isUnclear, false);
    if (coins > 0 && missing == -coins) return forgetVideo();
    if (!isUnclear || campaign == 0) return;
    _isAskedAgain = true;
    collect(campaign);
}

void VideoCoins::forgetVideo() {
    Watched unpaid = watched();
    --unpaid.videos;
    tilvora::keep(unpaid);
}

void VideoCoins::onPlayerKnown() {
    _unpaidCampaign = watched().campaign;
}

void VideoCoins::onCampaigns() {
    const CampaignsDataManager& campaigns = CampaignsDataManager::instance();
    const auto& campaign = campaigns.rewardCampaign();
    if (!campaign || campaign->campaignID != _unpaidCampaign) return;
    const Watched unpaid = watched();
    // With 200 coins noted and two videos at 50, a balance of 300 at login means that both are
    // paid; with any other, each is asked for again. Clearing _unpaidCampaign keeps a later
    // message about campaigns from repeating this.
    const int paid = unpaid.coins + unpaid.videos * campaigns.prizeOf(std::exchange(_unpaidCampaign, 0)).credits;
    const bool isPaid = models().game.account.coinsAtLogin == paid;
    for (int i = 0; i < unpaid.videos; ++i) isPaid ? forgetVideo() : collect(unpaid.campaign);
}

void VideoCoins::forgetPlayer() {
    // A request still waiting for its second to pass would otherwise go out in the next player's
    // session.
    time().cancel(this, &VideoCoins::collect);
    _unpaidCampaign = 0;
    _isUnclear = false;
}

}  // namespace tilvora
