#include "game/home/AdvertTab.h"

#include <cmath>

#include "device/Button.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "framework/records/CommunityCampaigns.h"
#include "game/home/HomeBar.h"
#include "game/home/Reward.h"
#include "game/layers/WindowTable.h"
#include "logic/interface/GeneralModel.h"
#include "logic/store/AdvertsManager.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {
constexpr const char* SYMBOL = "obj_SideTab_Reward_Right";
}

void AdvertTab::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    const double height = (sizes.device_W_H_rate() >= 1.75 ? 1.18 : 1) * 0.135 * sizes.stageHeight;
    art.add(SYMBOL, SYMBOL, scaleToHeight(SYMBOL, height));
}

AdvertTab::AdvertTab(ArtPiece& art) {
    const auto button =
        std::make_shared<Button>(Callback<>(this, &AdvertTab::onPress), ButtonOptions{.pressed = HomeBar::touched()});
    button->setName("advertTab");
    button->add(art.make(SYMBOL));
    const Rect box = button->ownBounds();
    _words = Label::make({.width = std::floor(0.9 * box.width),
                          .height = std::floor(0.28 * box.height),
                          .font = Font::FIGURES,
                          .size = std::floor(0.22 * box.height),
                          .align = Align::Centre,
                          .wraps = false,
                          .shrinks = true},
                         {});
    put(_words, *button, {.centre = box.centre().x, .middle = 0.75 * box.height});
    add(button);
    _tab = button;
    _tab->setVisible(false);
    AdvertsManager::instance().listen(AdvertsManager::VIDEO_CHANGED, this, &AdvertTab::onVideo);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_CAMPAIGN_REWARD_RESULT, this, &AdvertTab::onReward);
    onVideo();
}

void AdvertTab::onVideo() {
    const AdvertsManager& adverts = AdvertsManager::instance();
    const bool wasVisible = _tab->isVisible();
    _tab->setVisible(adverts.isRewardedVideoAdReady());
    if (wasVisible || !_tab->isVisible()) return;
    _words->setWords({"UI_reward_icon_text1", {{"[amount]", std::to_string(adverts.promisedCoins())}}});
    _tab->setX(_tab->width());
    tween(_tab, 1).to({.x = 0}).ease(Ease::ElasticOut);
}

void AdvertTab::onPress() {
    playSound("Click2");
    openWindow("reward", Reward{.coins = AdvertsManager::instance().promisedCoins()});
}

void AdvertTab::onReward(GeneralModelEvent::CampaignCollected& collected) {
    const AdvertsManager& adverts = AdvertsManager::instance();
    if (!collected.resultObj->isWinner || adverts.rewardCoins() <= 0) return;
    openPopups().close("reward");
    openWindow(
        "reward",
        Reward{.state = Reward::Rewarded, .coins = adverts.rewardCoins(), .isReady = adverts.isRewardedVideoAdReady()});
}

}  // namespace tilvora
