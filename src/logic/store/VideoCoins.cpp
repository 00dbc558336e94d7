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

/// Holds the campaign, and the player's coins before the video.
std::string watchedKey() {
    return CommunityManager::instance().userID + "_watchedVideo";
}

/// 0 when all videos are paid.
int watchedCampaign() {
    const Value& watched = GeneralCachManager::instance().getValueByKey(watchedKey());
    return static_cast<int>(watched["campaign"].number().value_or(0));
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
    GeneralCachManager::instance().setValue(
        Value::Record{{"campaign", campaignID}, {"coins", models().game.account.userBalance}}, watchedKey());
}

void VideoCoins::collectSoon(int campaignID) {
    constexpr double SCREEN_STANDS = 1;  // seconds
    time().after(SCREEN_STANDS, this, &VideoCoins::collect, campaignID);
}

void VideoCoins::collect(int campaignID) {
    CommunityManager::instance().campaigns.getCollectCampaign(campaignID);
}

void VideoCoins::onTold(GeneralModelEvent::CampaignCollected& told) {
    const bool isRefusedAgain = !told.isLost && _isAskedAgain;
    if (told.resultObj->isWinner || isRefusedAgain) return forgetVideo();
    _isUnclear = !_isAskedAgain;  // else the next login asks
}

/// The balance is told after every lost answer, and perhaps before: when it has risen by the video's coins, the service
/// has paid them.
void VideoCoins::onCoinsTold(const int& missing) {
    const int campaign = watchedCampaign(), coins = CampaignsDataManager::instance().prizeOf(campaign).credits;
    const bool isUnclear = std::exchange(_isUnclear, false);
    if (coins > 0 && missing == -coins) return forgetVideo();
    if (!isUnclear || campaign == 0) return;
    _isAskedAgain = true;
    collect(campaign);
}

void VideoCoins::forgetVideo() {
    GeneralCachManager::instance().invalidate(watchedKey());
}

void VideoCoins::onPlayerKnown() {
    _unpaidCampaign = watchedCampaign();
}

void VideoCoins::onCampaigns() {
    const CampaignsDataManager& campaigns = CampaignsDataManager::instance();
    const auto& campaign = campaigns.rewardCampaign();
    if (!campaign || campaign->campaignID != _unpaidCampaign) return;
    const int unpaid = std::exchange(_unpaidCampaign, 0);
    const Value& watched = GeneralCachManager::instance().getValueByKey(watchedKey());
    const double paid = watched["coins"].number().value_or(0) + campaigns.prizeOf(unpaid).credits;
    models().game.account.coinsAtLogin == paid ? forgetVideo() : collect(unpaid);
}

void VideoCoins::forgetPlayer() {
    time().cancel(this, &VideoCoins::collect);
    _unpaidCampaign = 0;
    _isUnclear = false;
}

}  // namespace tilvora
