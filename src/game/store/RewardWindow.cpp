/*
 * Shows a popup whose title, button and tick are drawn from its own copy of a reward record.
 * Advert events change that copy and, once the art is built, go through the same drawing method
 * that build() uses, so both paths give one result. A record that comes in already rewarded sets
 * off the coin flight, and a press on the button closes the window before the video is asked for.
 */
#include "game/store/RewardWindow.h"

#include "device/Button.h"
#include "device/Stage.h"
#include "device/Timeline.h"
#include "game/screens/ScreenManager.h"
#include "game/windows/GeneralView.h"
#include "logic/store/AdvertsManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

constexpr double HEIGHT = 574;  // in the design

/// Home is dimmed by itself and keeps its bars bright; another window, like the inbox, is not to be seen through.
double darkness() {
    // Asked before the base class exists, so only windows opened earlier count.
    return openPopups().isAnyOpen() ? 0.8 : 0;
}

}  // namespace

RewardWindow::RewardWindow(const Reward& reward)
    : Popup("reward", {{"obj_Window_Reward", "window"}}, {.height = 0.4, .darkness = darkness()}), _reward(reward) {
    // Events can arrive from here on, before there is any art. onVideo() then only updates the
    // record, and build() draws it later.
    AdvertsManager::instance().listen(AdvertsManager::VIDEO_CHANGED, this, &RewardWindow::onVideo);
}

void RewardWindow::build() {
    ScreenManager::i().darkenHome(true);  // its bars stay bright: the coins fly there
    _title = Label::over(art()->child("titleLabelHolder"), {}, {.font = Font::BUTTONS, .size = 80}, *art(), HEIGHT);
    const ButtonOptions atOnce{.acts = ButtonOptions::AtOnce};
    _watch = makeButton(art()->child("stop_raster_btn_watch"), {this, &RewardWindow::onWatch}, atOnce);
    // Turns sizes of the design into those of the art: at a height of 287, k is 0.5 and the 60 of
    // the font becomes 30.
    const double k = art()->height() / HEIGHT;
    const Rect face = _watch->ownBounds();
    _words = Label::make({.width = 0.92 * face.width,
                          .height = 0.75 * face.height,
                          .font = Font::BUTTONS,
                          .size = 60 * k,
                          .align = Align::Centre,
                          .shrinks = true},
                         {});
    addShadow(*_words);
    put(_words, *_watch, {.centre = face.centre().x, .middle = face.centre().y - 12 * k});  // its lower edge is thick

    const Rect box = art()->ownBounds();
    const auto corner = makeTouchArea({0.2 * box.width, 0.4 * box.height}, {this, &RewardWindow::close}, atOnce);
    put(corner, *art(), {.right = box.right(), .top = box.y});
    makeButton(art()->child("button_close"), {this, &RewardWindow::close}, atOnce);
    // Raised after the touch area went in, which would otherwise lie over the cross.
    art()->raise(art()->child("button_close"));
    show();
    if (_reward.state == Reward::Rewarded) giveCoins();
}

void RewardWindow::onClosed() {
    // A window that closes unbuilt never darkened Home, so it must leave that state alone.
    if (isBuilt()) ScreenManager::i().darkenHome(false);
}

void RewardWindow::onVideo() {
    const AdvertsManager& adverts = AdvertsManager::instance();
    _reward.isReady = adverts.isRewardedVideoAdReady();
    // The order matters: a failure ends the offers, but a video that is ready brings the offer
    // back in the next line. A rewarded window that sees a failure loses its Rewarded state and
    // later returns as Offer.
    if (adverts.video() == AdvertsManager::Video::Failed) _reward.state = Reward::NoMoreVideos;
    if (_reward.isReady && _reward.state == Reward::NoMoreVideos) _reward.state = Reward::Offer;
    if (isBuilt()) show();
}

void RewardWindow::show() {
    // The state is the index, so this order must match the values of Reward's states.
    constexpr const char* TITLES[] = {"UI_reward_text1", "UI_reward_rewarded", "UI_reward_no_ads"};
    const bool isRewarded = _reward.state == Reward::Rewarded;
    // Waiting wins over the other labels, even over a reward just given. With no more videos the
    // button is disabled but keeps its usual words.
    const bool isWaiting = !_reward.isReady && _reward.state != Reward::NoMoreVideos;
    art()->child("v_mc")->setVisible(isRewarded);
    _title->setWords({TITLES[_reward.state], {{"[amount]", std::to_string(_reward.coins)}}});
    _words->setWords({isWaiting ? "UI_loading" : isRewarded ? "UI_reward_btn4" : "UI_reward_btn1"});
    _watch->setLook(_reward.isReady ? Button::Enabled : Button::Disabled);
}

/// It grows, shrinks and flies to the balance, which counts them when it is there.
void RewardWindow::giveCoins() {
    const NodePtr coin = art()->child("stop_raster_coin_anim");
    art()->raise(coin);
    Timeline line(this);
    line.at(0.2, tween(coin, 0.4).to({.scale = 2.2}).ease(Ease::Linear));
    line.at(0.6, tween(coin, 0.5).to({.scale = 1}).ease(Ease::Linear));
    // The target is worked out now, from where the coin rests before any tween moves it.
    line.at(1.2, tween(coin, 0.65)
                     .to({.x = coin->x() - 0.03 * stage().width(), .y = coin->y() - 0.45 * stage().height()})
                     .ease(Ease::QuadOut));
    // Runs beside the flight for the same 0.65 seconds; the late easing keeps the coin visible for
    // most of the way.
    line.at(1.2, tween(coin, 0.65).to({.alpha = 0}).ease(Ease::QuadIn));
}

void RewardWindow::onWatch() {
    close();
    generalView().playRewardVideo();
}

}  // namespace tilvora
