/*
 * Subscribes to the model's events in the constructor and turns them into windows, banners, sounds
 * and toasts. Offers and inbox updates can arrive at a bad moment, so both paths look at what is
 * on the screen and try again by timer. An offer is built at once and kept in `_offer` until
 * showOffer hands it over, while an inbox update travels as the timer's argument. A return to the
 * app cancels both waits.
 */
#include "game/requests/LogicRequests.h"

#include "base/Time.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "framework/ScreenState.h"
#include "game/layers/ScreenEffects.h"
#include "game/store/OfferBanner.h"
#include "game/store/OfferWindow.h"
#include "game/windows/GeneralView.h"
#include "game/windows/OpenWindow.h"
#include "game/windows/WindowsManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/store/AdvertsManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/popups/Toast.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

LogicRequests::LogicRequests() {
    GeneralModel& model = GeneralModel::instance();
    model.listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, this, &LogicRequests::onWindow);
    model.listen(GeneralModelEvent::TYPE_USER_BALANCE_UPDATE, this, &LogicRequests::onBalance);
    model.listen(GeneralModelEvent::INTERNET_FOUND, this, &LogicRequests::onInternet);
    model.listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &LogicRequests::onAppActivate);
    model.listen(GeneralModelEvent::TYPE_ON_APP_DEACTIVATE, this, &LogicRequests::onAppDeactivate);
    model.listen(GeneralModelEvent::TYPE_PLYAER_IN_GAME, this, &LogicRequests::onPlayerInGame);
    // This event and the payments one below go straight to the object that handles them, with no
    // method here in between.
    model.listen(GeneralModelEvent::TYPE_OPEN_QUENLA_CRY, &WindowsManager::i(),
                 &WindowsManager::setupPurchaseNotCompletedWindow);
    model.listen(GeneralModelEvent::TYPE_OPEN_PAYMNETS_WINDOW, &generalView(), &GeneralView::onBuyClick);
    model.listen(GeneralModelEvent::TYPE_SELF_INFO_WINDOW, this, &LogicRequests::onOwnProfile);
    model.listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &LogicRequests::onInbox);
    model.listen(GeneralModelEvent::TYPE_USER_REQUESTS_APPROVE, this, &LogicRequests::onGift);
    model.listen(GeneralModelEvent::PRELOADER_EFFECT1, this, &LogicRequests::onPreloader);
    model.listen(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, this, &LogicRequests::onOffer);
    model.listen(GeneralModelEvent::TYPE_BUNDLE_OFFER_UPDATE, this, &LogicRequests::onBundle);
}

void LogicRequests::onWindow(GeneralModelEvent::WindowUpdate& update) {
    openWindow(update.windowType, update.windowInfo);
}

void LogicRequests::onOffer(GeneralModelEvent::OfferUpdate& offer) {
    // An offer that comes away from home is dropped, not kept for later.
    if (!ScreenState::atHome()) return;
    // The cast gives null for a popup of another type, so only an OfferWindow is asked to give
    // way.
    if (const auto old = std::dynamic_pointer_cast<OfferWindow>(openPopups().find("offer"))) old->giveWay();
    // Takes the place of an offer that still waits, so the newest one is shown.
    _offer = std::make_shared<OfferWindow>(offer);
    showOffer();
}

void LogicRequests::onBundle(GeneralModelEvent::BundleUpdate& bundle) {
    const NodePtr& screen = WindowsManager::i().currentScreen;
    // With no screen there is nothing to hang the holder on, and the bundle is dropped.
    if (!screen) return;
    const auto holder = std::make_shared<Node>();
    screen->add(holder);
    OfferBanner::instance().showBanner(holder, *bundle.bundleInfo);
}

/// The offer waits while the player earns coins with a video, or reads a lesson.
void LogicRequests::showOffer() {
    constexpr double COINS_HAVE_FLOWN = 1.9;                // seconds
    time().cancel(this, &LogicRequests::showWaitingOffer);  // the one before may have waited, too
    // The player may have left home during the wait; the offer is then given up. reset() returns
    // void, so it can stand in the return.
    if (!ScreenState::atHome()) return _offer.reset();
    const bool isBusy = openPopups().isOpen("reward") || openPopups().isOpen("tutorial");
    if (isBusy || AdvertsManager::instance().isVideoUnderWay())
        return time().restart(COINS_HAVE_FLOWN, this, &LogicRequests::showWaitingOffer);
    // The exchange empties `_offer` as the window is handed over, so no reference stays here to
    // keep it alive after it closes.
    WindowsManager::i().setupGeneralWindow(std::exchange(_offer, nullptr), WindowsManager::Where::Stage);
}

/// By now the player may look at something else.
void LogicRequests::showWaitingOffer() {
    // Goes back through showOffer instead of opening the window here, because home, rewards and
    // videos must be checked again after the wait.
    if (HomePopups::instance().isFree()) return showOffer();
    time().restart(HomePopups::LOOK_AGAIN, this, &LogicRequests::showWaitingOffer);
}

void LogicRequests::onOwnProfile() {
    openWindow("profile", PlayerModelEvent::Info{.isSelf = true});
}

/// By itself it opens only when something waits, and never over what stands there by now, nor under a finger at work:
/// players who still press "Continue" as the results close would enter a mission's room.
/// Words that home says are read first.
void LogicRequests::onInbox(GeneralModelEvent::InboxUpdate& update) {
    // Away from home even an update that the player asked for is dropped.
    if (update.loadingOnlyForAdverts || !ScreenState::atHome()) return;
    if (openPopups().isOpen("inbox")) return;  // it has heard
    // One campaign is enough to count as not empty, even without requests. `userReqArr` must point
    // to a list here, though the list may have nothing in it.
    const bool isEmpty = update.userReqArr->empty() && CampaignsDataManager::instance().userCampaigns().empty();
    // A player who asks gets the inbox even when it is empty or a video is under way; an update
    // that comes by itself needs content and no video.
    const bool isWanted = update.isByUser || (!isEmpty && !AdvertsManager::instance().isVideoUnderWay());
    if (!isWanted) return;
    // Fingers and toasts hold back only an inbox that opens by itself. The popups tested below
    // hold back both kinds.
    const bool isCalm = update.isByUser || (touch().isCalm() && !Toast::isAnyOver(WindowsManager::i().currentScreen));
    if (isCalm && HomePopups::instance().isFree() && !openPopups().isOpen("tutorial"))
        return openWindow("inbox", update);
    GeneralModelEvent::InboxUpdate later = update;
    // The next look therefore applies the strict rules: an empty inbox that the player asked for
    // during the tutorial is postponed once, then fails isWanted and is not tried again.
    later.isByUser = false;  // the player looks at something else
    time().restart(HomePopups::LOOK_AGAIN, this, &LogicRequests::onInbox, later);
}

void LogicRequests::onPreloader(GeneralModelEvent::Preloader& effect) {
    ScreenEffects::instance().activatePreloaderEFfect(effect.toActivate);
}

void LogicRequests::onBalance(GeneralModelEvent::BalanceUpdate& update) {
    if (update.playCreditsUpSound) playSound("CreditsUp");
}

void LogicRequests::onInternet() {
    WindowsManager::i().closeGeneralWindow("noConnection");
}

void LogicRequests::onAppActivate() {
    // Closes the "noConnection" window, as if the connection had been found.
    onInternet();
    WindowsManager::i().closeFromCurrentScreen("mobileInitText");
    generalView().closePaymentsWindow();
    // Only the timer ends: a waiting offer stays in `_offer`, unshown, until the next one replaces
    // it.
    time().cancel(this, &LogicRequests::showWaitingOffer);  // home begins anew
    time().cancel(this, &LogicRequests::onInbox);
    tweens().resumeAll();
}

void LogicRequests::onAppDeactivate() {
    WindowsManager::i().closeGeneralWindow("BonusWindow");  // another day may have come until the return
    // Tweens stand still until onAppActivate resumes them.
    tweens().pauseAll();
}

/// The inbox may have closed since.
void LogicRequests::onGift(GeneralModelEvent::RequestApproved& answer) {
    if (answer.isApproved) generalView().sendAnalytics("Inbox_ReqApprove");
}

void LogicRequests::onPlayerInGame() {
    // The event does not say which waiting window is open, so each name is tried.
    for (const char* name : {"WaitingForGameWindow", "WaitingForGameWindowPWF", "staringGame", "fullRoom"})
        WindowsManager::i().closeWindow(name);
    // Toasts in the game's holder need not run their full time once the player is in the game.
    for (const char* words : {"UI_Reloaded", "UI_CheckInternet"})
        Toast::endEarly({words}, WindowsManager::holder(WindowsManager::Where::Game));
}

}  // namespace tilvora
