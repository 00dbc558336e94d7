#include "logic/home/HomePopups.h"

#include <utility>

#include "base/Device.h"
#include "base/Loose.h"
#include "base/Reachability.h"
#include "base/Services.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/community/RESTProtocol.h"
#include "logic/home/OfferBanners.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double WINDOW_HAS_GONE = 0.5;  // seconds; the next window may have the same name
constexpr double ROOMS_STAND = 1.3;      // seconds after home begins; before that they grow in
constexpr int MOST_LOSSES = 4;           // of the daily bonus, while other calls are answered; then comes the inbox

void trackDevice() {
    const SizeManager& sizes = SizeManager::i();
    const std::pair<const char*, std::string> labels[] = {
        {"Device_o_", device().system},
        {"Device_m_", device().maker},
        {"Device_dpi_", toText(device().dotsPerInch)},
        {"SDevice_small_", sizes._isSmallDevice ? "1" : "0"},
        {"SDevice_rate_", toText(sizes.device_W_H_rate())},
        {"SDevice_d-scale_", toText(sizes.design_appScale())},
        {"SDevice_inch_", toText(sizes.screenInches())},
        {"SDevice_group_", sizes.getDeviceSizeGroup()},
    };
    for (const auto& [name, value] : labels) track(name + value);
}

}  // namespace

HomePopups::HomePopups() : Single("HomePopups") {
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_ON_APP_DEACTIVATE, this, &HomePopups::endAll);
    general.listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &HomePopups::onAppActivate);
    general.listen(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE, this, &HomePopups::onHomeKept);
    reachability().listen(NETWORK_CHANGED, this, &HomePopups::onNetworkChanged);
    rest().listen(REST_ANSWERED, this, &HomePopups::onServiceThere);
    FriendsOnline& friends = FriendsOnline::instance();
    friends.listen(FriendsOnline::FRIEND_WAITS, this, &HomePopups::askToJoin);
    friends.listen(FriendsOnline::NOBODY_WAITS, this, &HomePopups::onNobodyWaits);
    OfferBanners::instance();  // hears of offers from now on
    Bonuses& bonuses = CommunityManager::instance().bonuses;
    bonuses.listen(Bonuses::DAILY_BONUS, this, &HomePopups::onDailyBonusCheck);
    bonuses.listen(Bonuses::DAILY_BONUS_LOST, this, &HomePopups::onDailyBonusLost);
    bonuses.listen(Bonuses::DAILY_BONUS_COLLECTED, this, &HomePopups::onDailyBonusCollected);
    bonuses.listen(Bonuses::DAILY_BONUS_REFUSED, this, &HomePopups::onDailyBonusRefused);
}

void HomePopups::onScreen(const std::string& screen) {
    end();
    CommunityManager::instance().inbox.leaveHome();
    _hasGivenWay = false;
    if (screen != ScreenState::SCREEN_HOME) _isHeld = _isOfferOpen = false;  // what has held it is gone
    FriendsOnline& friends = FriendsOnline::instance();
    screen == ScreenState::SCREEN_HOME ? friends.beginVisit() : friends.leaveHome();
    AdvertsManager& adverts = AdvertsManager::instance();
    if (screen == ScreenState::SCREEN_GAME) {
        time().restart(2, &adverts, &AdvertsManager::getInterAd);
        time().restart(2, &friends, &FriendsOnline::lookFromTable);  // the player sits by then
    }
    if (screen != ScreenState::SCREEN_HOME) return;
    // What comes by itself waits for the end of an advert.
    if (!adverts.showInterAd({this, &HomePopups::onAdvertEnd})) return beginVisit();
    track("updateScreen_willShowInterAd1");
}

void HomePopups::onAdvertEnd() {
    // The advert has hidden this news.
    if (ScreenState::wasLastInGamePresenceInTheLast()) GeneralModel::instance().tell("UI_GameRunsOn");
    if (ScreenState::atHome()) beginVisit();
}

void HomePopups::hold() {
    endAll();
    FriendsOnline& friends = FriendsOnline::instance();
    friends.isFollowing() ? friends.startFriendsCall() : friends.leaveHome();
    _bonus = {};
    _isHeld = true;
}

void HomePopups::letGo() {
    if (std::exchange(_isHeld, false) && ScreenState::atHome()) begin();
}

void HomePopups::giveWay() {
    _hasGivenWay = true;
    endAll();
    FriendsOnline::instance().leaveHome();
    AdvertsManager::instance().unloadAndRemoveAds();
}

void HomePopups::onHomeKept() {
    constexpr double REASON_IS_READ = 3;  // seconds
    if (std::exchange(_hasGivenWay, false)) time().restart(REASON_IS_READ, this, &HomePopups::begin);
}

/// When the network is back, steps whose answers were lost begin anew at once.
void HomePopups::onNetworkChanged() {
    if (!reachability().hasNetwork() || _steps.losses == 0) return;
    _steps.pause.beginAnew();
    if (time().isArmed(this, &HomePopups::askForOffer)) begin();  // else the service is being asked
}

bool HomePopups::isFree() const {
    const bool isFriendFirst = FriendsOnline::instance().isFollowing() && time().now() < _friendIsFirstUntil;
    const bool isInboxFirst = CommunityManager::instance().inbox.isAwaited();
    return ui().isHomeFree() && !isFriendFirst && !isInboxFirst && !_hasGivenWay;
}

void HomePopups::followFriend() {
    constexpr double PATIENCE = 5;  // seconds
    _friendIsFirstUntil = time().now() + PATIENCE;
    FriendsOnline::instance().startFriendsCall();
}

void HomePopups::beginVisit() {
    _wasOfferOpen = _isOfferOpen;  // an offer stays open through an absence
    PurchasingManager::instance().renewal.onHome();
    begin();
}

void HomePopups::begin() {
    time().cancel(this);
    _hasGivenWay = false;
    _steps = {.begun = time().now(), .areFriendsDue = !_isHeld, .isInboxDue = !_isHeld};
    CommunityManager& community = CommunityManager::instance();
    // Also for a new player, who is welcomed first: they need their country, and a service that is open.
    time().restart(0.4, &community.registration, &DeviceRegistration::mobileInit);
    if (!_isHeld && !isInboxWanted) time().restart(0.1, &community.inbox, &Inbox::prepare);
    if (FriendsOnline::instance().isFollowing()) followFriend();
    beginOthers();
}

void HomePopups::beginOthers() {
    if (!isFree()) return time().restart(LOOK_AGAIN, this, &HomePopups::beginOthers);
    send(BEGINNING);
    if (_isHeld) return;
    time().cancel(this, &HomePopups::afterOffer);  // the next offer comes first
    // The player has come for the inbox: nothing else opens in this visit.
    if (std::exchange(isInboxWanted, false))
        return time().restart(1.5, &CommunityManager::instance().inbox, &Inbox::loadUserRequestList,
                              Inbox::AskedBy::Player);
    time().restart(0.1, this, &HomePopups::askForOffer);
}

void HomePopups::onHomeSeen() {
    if (time().isArmed(this, &HomePopups::beginOthers)) time().restart(0, this, &HomePopups::beginOthers);
}

void HomePopups::end() {
    time().cancel(this);
    _steps = {};
    _isChecking = _isAskedFor = false;
    OfferBanners::instance().stop();
    CommunityManager::instance().inbox.stop();
}

/// Also the better offers that may follow a payment which the player has given up. They outlive a way home.
void HomePopups::endAll() {
    end();
    time().cancel(&Offers::getMobileOfferBanner);
}

void HomePopups::onAppActivate() {
    if (ScreenState::inGame()) dropInbox("onAppActivate_FINAL_PNoitf_cat_22_InGame");
    FriendsOnline::instance().reviewQuestion();
    if (!ScreenState::atHome()) return FriendsOnline::instance().lookFromTable();
    // The player finds home as they have left it, and sees their coins come. Only a friend's link is still heard.
    if (PurchasingManager::instance().isDuringPurchase()) {
        if (FriendsOnline::instance().isFollowing()) followFriend();
        // The absence has ended the step that asks for the gifts for playing.
        if (!RoomTypesManager::instance().roomBonusInitiated) CommunityManager::instance().bonuses.loadTimerBonus();
        return dropInbox("onAppActivate_FINAL_PNoitf_cat_22_Home2");
    }
    if (isInboxWanted) track("onAppActivate_FINAL_PNoitf_cat_22_Home1");
    // An inbox that is open shows what is new by itself. It need not open again after the player has closed it.
    if (!ui().isInboxOpen()) CommunityManager::instance().inbox.leaveHome();
    beginVisit();
}

void HomePopups::dropInbox(const char* label) {
    if (std::exchange(isInboxWanted, false)) track(label);
}

// The offer.

/// Home shows at most one offer in each visit.
void HomePopups::askForOffer() {
    if (_wasOfferOpen) return checkDailyBonus();
    OfferBanners::instance().checkMobileOfferBanner();
}

void HomePopups::onOfferReady() {
    time().after(0.2, this, &HomePopups::hideOverlay);
    _isOfferOpen = _wasOfferOpen = true;
    checkDailyBonus();
}

void HomePopups::onOfferClosed() {
    _isOfferOpen = false;
    if (!ScreenState::atHome() || ScreenState::isBackground) return;
    if (_bonus.hasBonus && !_isChecking) trackDevice();  // the bonus comes after the offer, which counts it again
    time().restart(WINDOW_HAS_GONE, this, &HomePopups::afterOffer);
}

/// The daily bonus is next, unless another offer has opened meanwhile.
void HomePopups::afterOffer() {
    if (!_isOfferOpen && !_isChecking) showBonus();
}

void HomePopups::hideOverlay() {
    ui().handleFlashElements(Overlay::Hidden);
}

// The daily bonus.

void HomePopups::checkDailyBonus() {
    time().cancel(this, &HomePopups::askForOffer);
    _isChecking = true;
    CommunityManager::instance().bonuses.checkDailybonus();
}

void HomePopups::askForDailyBonus() {
    _isAskedFor = true;
    checkDailyBonus();
}

void HomePopups::onDailyBonusLost() {
    const bool isAlone = std::exchange(_steps.isServiceThere, false);
    if (std::exchange(_isAskedFor, false)) {
        GeneralModel::instance().showWindow("collectDailyBonusFail", "UI_CheckInternet");
        return onDailyBonusCheck({});
    }
    if (!_isChecking || (++_steps.losses > MOST_LOSSES && isAlone)) return onDailyBonusCheck({});
    time().restart(_steps.pause.next(), this, &HomePopups::askForOffer);  // the offer's answer may be lost too
}

void HomePopups::onDailyBonusCheck(const DailyBonusData& bonus) {
    const bool wasLost = std::exchange(_steps.losses, 0) > 0;
    if (!std::exchange(_isChecking, false) || !ScreenState::atHome()) return;  // the player has left home meanwhile
    const bool isAnswer = bonus.hasBonus || bonus.timer > 0;
    if (wasLost && isAnswer && !_wasOfferOpen && !_isAskedFor) return begin();  // the offer's answer was lost too
    if (std::exchange(_isAskedFor, false) && !isAnswer)
        GeneralModel::instance().showWindow("collectDailyBonusFail", "UI_ServerProblem");
    _bonus = bonus;
    if (isAnswer) models().game.account.setTimeToDailyBonus(bonus.hasBonus ? 0 : bonus.timer);
    if (bonus.hasBonus) {
        trackDevice();
    } else {
        updateCountdown(bonus.timer);
    }
    if (!_isOfferOpen && !time().isArmed(this, &HomePopups::afterOffer)) showBonus();
}

void HomePopups::showBonus() {
    constexpr double HOME_IS_SEEN = 3;  // seconds
    if (!_bonus.hasBonus) return showConnectBonus(HOME_IS_SEEN);
    _bonus.hasBonus = false;
    time().restart(0, this, &HomePopups::showWindow, std::string("dailyBonus"), _bonus.bonusAmount);
    time().after(0.2, this, &HomePopups::hideOverlay);
}

void HomePopups::showWindow(const std::string& windowType, int amount) {
    if (!isFree()) return time().restart(LOOK_AGAIN, this, &HomePopups::showWindow, windowType, amount);
    GeneralModel::instance().showWindow(windowType, WindowInfo{.amount = amount});
}

void HomePopups::onDailyBonusCollected() {
    constexpr double COINS_HAVE_FLOWN = 3;  // seconds
    models().game.account.setTimeToDailyBonus(_bonus.timer);
    time().restart(COINS_HAVE_FLOWN, this, &HomePopups::afterDailyBonusCollected);
}

void HomePopups::afterDailyBonusCollected() {
    _bonus.hasBonus = false;
    if (!ScreenState::atHome() || _hasGivenWay) return;
    if (_bonus.timer <= 0) return time().restart(0.8, this, &HomePopups::checkDailyBonus);
    updateCountdown(_bonus.timer);
    showConnectBonus(0);
}

void HomePopups::onBonusLeft() {
    if (ScreenState::atHome() && !ScreenState::isBG())
        time().restart(WINDOW_HAS_GONE, this, &HomePopups::showConnectBonus, 0.0);
}

/// Coins for joining the social network, which a player gets once.
void HomePopups::showConnectBonus(double pause) {
    const bool isDue = std::exchange(_bonus.hasFbConnectBonusToCollect, false);
    if (!isDue || !services().socialNetwork->isLoggedIn()) return showFriendsOrInbox();
    time().restart(pause, this, &HomePopups::showWindow, std::string("fbConnectBonus"), 0);
}

void HomePopups::updateCountdown(double minutes) {
    if (minutes > 0) GeneralModel::instance().send(GeneralModelEvent::TYPE_DAILY_BONUS_TIMER, {minutes});
    CommunityManager::instance().bonuses.loadTimerBonus();
}

// The last step.

/// A friend comes before all other steps, and waits only until no window is open. Whoever has followed a link is asked
/// over the inbox, which opens by itself: nothing else would tell them that the link was heard.
void HomePopups::askToJoin(const CommunityFriend& one) {
    const bool isOverInbox = FriendsOnline::instance().isFollowing() && ui().isInboxOpen();
    if (!ui().isHomeFree() && !isOverInbox) return time().restart(LOOK_AGAIN, this, &HomePopups::askToJoin, one);
    FriendsOnline::instance().ask(one);
}

void HomePopups::onFriendCanceled() {
    FriendsOnline::instance().decline();
    time().restart(WINDOW_HAS_GONE, this, &HomePopups::afterFriend);
}

void HomePopups::afterFriend() {
    if (!ScreenState::atHome()) return FriendsOnline::instance().lookFromTable();  // another one may wait, too
    if (areOthersFirst() || FriendsOnline::instance().announceNext()) return;
    _steps.isInboxDue = true;
    askForOffer();
}

void HomePopups::onNobodyWaits() {
    if (!areOthersFirst()) CommunityManager::instance().inbox.show();
}

void HomePopups::showFriendsOrInbox() {
    const double early = _steps.begun + ROOMS_STAND - time().now();
    if (early > 0 && _steps.isInboxDue) return time().restart(early, this, &HomePopups::showFriendsOrInbox);
    if (!std::exchange(_steps.isInboxDue, false)) return;
    FriendsOnline& friends = FriendsOnline::instance();
    const bool areFriendsNext = RoomTypesManager::instance().pwf_isActive && std::exchange(_steps.areFriendsDue, false);
    if (areFriendsNext) friends.startFriendsCall();
    // A friend whom a link names is looked for longer, and the inbox doesn't wait for that.
    if (!areFriendsNext || friends.isFollowing()) CommunityManager::instance().inbox.show();
}

}  // namespace tilvora
