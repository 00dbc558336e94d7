/*
 * Shows a side tab while a rewarded video is ready and opens the "reward" window in two forms: the
 * plain offer on a press, and the rewarded state once a campaign result comes in. The constructor
 * subscribes to both events and then calls onVideo itself, so that a video that was ready earlier
 * brings the tab out too.
 */
#include "game/home/AdvertTab.h"

#include "device/Tween.h"
#include "framework/records/CommunityCampaigns.h"
#include "game/windows/OpenWindow.h"
#include "game/windows/Reward.h"
#include "logic/interface/GeneralModel.h"
#include "logic/store/AdvertsManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {
constexpr const char* SYMBOL = "obj_SideTab_Reward_Right";
}

void AdvertTab::drawArt(ArtPiece& art) {
    SideTab::drawArt(art, SYMBOL);
}

AdvertTab::AdvertTab(ArtPiece& art) {
    _tab = std::make_shared<SideTab>(art, SYMBOL, Callback<>(this, &AdvertTab::onPress));
    _tab->setName("advertTab");
    add(_tab);
    _tab->setVisible(false);
    AdvertsManager::instance().listen(AdvertsManager::VIDEO_CHANGED, this, &AdvertTab::onVideo);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_CAMPAIGN_REWARD_RESULT, this, &AdvertTab::onReward);
    onVideo();
}

void AdvertTab::onVideo() {
    const AdvertsManager& adverts = AdvertsManager::instance();
    const bool wasVisible = _tab->isVisible();
    _tab->setVisible(adverts.isRewardedVideoAdReady());
    // Goes on only when the tab turns from hidden to shown; a repeated event neither rewrites the
    // amount nor replays the slide.
    if (wasVisible || !_tab->isVisible()) return;
    _tab->words->setWords({"UI_reward_icon_text1", {{"[amount]", std::to_string(adverts.promisedCoins())}}});
    _tab->setX(_tab->width());
    tween(_tab, 1).to({.x = 0}).ease(Ease::ElasticInOut);
}

void AdvertTab::onPress() {
    playSound("Click2");
    openWindow("reward", Reward{.coins = AdvertsManager::instance().promisedCoins()});
}

void AdvertTab::onReward(GeneralModelEvent::CampaignCollected& collected) {
    const AdvertsManager& adverts = AdvertsManager::instance();
    // A result that is no win, or that brings no coins, leaves an open offer as it is.
    if (!collected.resultObj->isWinner || adverts.rewardCoins() <= 0) return;
    openPopups().close("reward");
    openWindow(
        "reward",
        Reward{.state = Reward::Rewarded, .coins = adverts.rewardCoins(), .isReady = adverts.isRewardedVideoAdReady()});
}

}  // namespace tilvora
