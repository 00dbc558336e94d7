/*
 * Turns what the player wants into events for the logic. The constructor hands the view to two
 * controllers. Most methods then send a GeneralViewEvent or a GameViewEvent, many of them after an
 * analytics label. Some wishes are settled here first: a guest is turned back with a window or a
 * toast, the store opens or a toast tells why not, and entering a room waits for a short timer
 * that logging out can cancel. Between calls the class itself keeps just the place where the inbox
 * is to open: it is set before the request and claimed later by a reader.
 */
#include "game/windows/GeneralView.h"

#include "base/Address.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Outside.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/windows/Reward.h"
#include "game/windows/WindowsManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/controllers/GameViewEvent.h"
#include "logic/controllers/GeneralController.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"
#include "logic/store/CoinStore.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

// Both controllers get the view as soon as it exists, since the methods below send general events
// as well as game events.
GeneralView::GeneralView() : Single("GeneralView") {
    GeneralController::instance().setView(*this);
    controllers().game.setView(*this);
}

void GeneralView::sendAnalytics(const std::string& label) {
    send(GeneralViewEvent::TYPE_UI_SEND_ANALYTICS, {label});
}

// --- Screens and rooms

void GeneralView::navigatorClicked(const std::string& action, int param) {
    // Without a positive param the action stands in its place: "rooms" with 1 gives
    // "navigatorClicked_rooms_1", "home" with 0 gives "navigatorClicked_home_home".
    sendAnalytics("navigatorClicked_" + action + "_" + (param > 0 ? std::to_string(param) : action));
    GeneralViewEvent::Navigation request{action, param};
    const bool isRoom = action == "vip" || action == "rooms" || action == "practice" || action == "pwf";
    // Other actions, and all actions while a game is shown, are sent on at once. The steps below
    // are for entering a room from outside the game screen.
    if (!isRoom || ScreenState::inGame()) return send(GeneralViewEvent::TYPE_UI_NAVIGATE, request);
    send(GameViewEvent::JOIN_FRIEND_ROOM, {});  // forgets a friend who was to be followed before, but not reached
    HomePopups::instance().giveWay();
    ui().handleFlashElements(Overlay::Busy);
    time().restart(0.2, this, &GeneralView::prepareGame, request);  // the overlay is seen before the heavy work
}

void GeneralView::prepareGame(GeneralViewEvent::Navigation& request) {
    ui().initGameDMT(request);
}

// Has an effect while the 0.2 seconds of navigatorClicked are running. Once prepareGame has been
// called, nothing is taken back here.
void GeneralView::breakOff() {
    time().cancel(this, &GeneralView::prepareGame);
}

// The order matters: navigatorClicked may send an empty JOIN_FRIEND_ROOM, which clears the friend
// to follow. Sent before it, the membership ID would be wiped out again.
void GeneralView::joinFriendRoom(const std::string& membershipID) {
    navigatorClicked("rooms", 1);
    send(GameViewEvent::JOIN_FRIEND_ROOM, {membershipID});
}

void GeneralView::answerStillInGame(const std::string& result, const std::string& action) {
    send(GameViewEvent::STILL_IN_GAME_RESULT, {result, action});
}

void GeneralView::showGameDarkness(bool isShown) {
    // Opening and closing both use the table as the place, so the window is found again by its
    // name.
    if (!isShown) return WindowsManager::i().closeWindow("loadingRoom");
    WindowsManager::i().setupGeneralWindow(
        {.name = "loadingRoom", .words = {"UI_SearchingRoom"}, .stays = true, .darkness = 0.8});
}

void GeneralView::reload() {
    send(GameViewEvent::RELOAD_CLICKED);
}

void GeneralView::sayImpossible() {
    WindowsManager::i().showToast("impossible", {"UI_notAvailable"}, WindowsManager::Where::Screen);
}

// --- The player and the login

void GeneralView::loginClicked(const std::string& action) {
    sendAnalytics("loginClicked");
    send(GeneralViewEvent::TYPE_UI_LOGIN, {action});
}

void GeneralView::connectClicked() {
    // One callback serves both ways: it runs at once when no game can be lost, else it becomes the
    // answer of the leave button in askToQuit.
    const Callback<> leave(this, &GeneralView::loginClicked, "fb_action");
    models().table.mayLoseGame() ? WindowsManager::i().askToQuit(leave) : leave();
}

void GeneralView::showSelfUserInfo() {
    sendAnalytics("showSelfUserInfo");
    send(GeneralViewEvent::TYPE_UI_SELF_USER_WINDOW);
}

void GeneralView::checkAuthorisation() {
    services().notifications->askPermission();
}

bool GeneralView::isFacebookSession() const {
    return services().socialNetwork->isLoggedIn();
}

std::string GeneralView::userFacebookId() const {
    return services().socialNetwork->userId();
}

// --- Friends, gifts and missions

bool GeneralView::canConnect() {
    // A static method has no object at hand, so the session is asked through generalView(). All
    // three conditions must hold; a player who is already connected gets false.
    return services().socialNetwork->isAvailable() && !generalView().isFacebookSession() &&
           RoomTypesManager::instance().mobile().showBeSocial;
}

// True means that the guest has been answered here and the caller must not send its event. The
// label tells both cases apart: "inviteFriends" with a session, "inviteFriends_noSession" without
// one.
bool GeneralView::turnBackGuest(const std::string& wish) {
    const bool hasSession = isFacebookSession();
    sendAnalytics(wish + (hasSession ? "" : "_noSession"));
    if (hasSession) return false;
    if (canConnect()) {
        openWindow("beSocialWindow");
    } else {
        sayImpossible();
    }
    return true;
}

void GeneralView::sendBoostersClick() {
    if (!turnBackGuest("sendBoostersClick")) send(GeneralViewEvent::TYPE_UI_SEND_BOOSTERS);
}

void GeneralView::sendLotteryClick() {
    if (!turnBackGuest("sendLotteryClick")) send(GeneralViewEvent::TYPE_UI_SEND_LOTTERY);
}

void GeneralView::inviteFriends() {
    if (!turnBackGuest("inviteFriends")) send(GeneralViewEvent::TYPE_UI_INVITE_FRIENDS);
}

void GeneralView::askForInbox(InboxStart start) {
    // Set before the event goes out, because the inbox opens later, when its content has come, and
    // then asks claimInboxStart. A second request before that replaces the first one's choice.
    _inboxStart = start;
    sendAnalytics("onInboxClick");
    send(GeneralViewEvent::TYPE_UI_INBOX_CLICK);
}

void GeneralView::updateInboxRequest(const CommunityUserRequest& request, const std::string& newStatus) {
    sendAnalytics("updateInboxRequest");
    send(GeneralViewEvent::TYPE_UI_INBOX_REQUEST_UPDATE, {request, newStatus});
}

void GeneralView::createUserRequest(const CommunityUserRequest& request, const std::vector<std::string>& userIds) {
    sendAnalytics("createUserRequest");
    send(GeneralViewEvent::TYPE_UI_CREATE_USER_REQUEST, {request, userIds});
}

void GeneralView::collectCampaignPrize(int campaignID) {
    send(GeneralViewEvent::TYPE_UI_CAMPAIGN_COLLECT, {campaignID});
}

void GeneralView::checkDailyBonus() {
    send(GeneralViewEvent::TYPE_DAILY_BONUS_CHECK);
}

void GeneralView::onDailyBonusCollect() {
    sendAnalytics("onDailyBonusCollect");
    send(GeneralViewEvent::TYPE_DAILY_BONUS, {models().game.playerSettings.share_daily});
}

void GeneralView::onFbConnectBonusCollect() {
    sendAnalytics("onFbConnectBonusCollect");
    send(GeneralViewEvent::TYPE_FB_CONNECT_BONUS);
}

void GeneralView::onBonusCountdownEvent(GeneralViewEvent::PlayTime wish) {
    send(GeneralViewEvent::TYPE_UI_BONUS_COUNTDOWN, std::move(wish));
}

void GeneralView::shareFacebookEvent(const std::string& eventName, const std::string& value) {
    sendAnalytics("shareFbEvent_" + eventName);
    send(GeneralViewEvent::TYPE_UI_SHARE_EVENT, {eventName, value});
}

// --- The store

void GeneralView::onBuyClick() {
    sendAnalytics("onBuyClick");
    // The store opens when the products are synced. Otherwise the missing ones are requested and
    // this click ends with a toast, which names either a problem with the store or its absence on
    // this device.
    if (models().storeProducts.isSynced()) {
        PurchasingManager::instance().renewal.onStore();
        return openWindow("paymentsWindow", CoinStore::open());
    }
    PurchasingManager::instance().loadMissing();  // for the next try
    const bool hasStore = services().purchases->isAvailable();
    WindowsManager::i().showToast("tooltip__noProductsErr", {hasStore ? "UI_StoreProblems" : "UI_Store_None"},
                                  WindowsManager::Where::Screen);
}

void GeneralView::offerBannerBuy(const CommunityUserOfferPopup&) {
    onBuyClick();
}

void GeneralView::closePaymentsWindow() {
    // In the background both windows stay as they are.
    if (ScreenState::isBG()) return;
    for (const char* window : {"paymentsWindow", "offer"}) WindowsManager::i().closeGeneralWindow(window);
}

void GeneralView::onPurchseProductClicked(const std::string& productId) {
    // One click is reported under two labels, so the counts of the two must not be added up.
    for (const char* label : {"onProductClicked_", "onPurchseProductClicked_"}) sendAnalytics(label + productId);
    send(GeneralViewEvent::TYPE_PURCHASE_ITEM, {productId});
}

// The video is requested first and its state read afterwards. Failed opens the window with
// NoMoreVideos, Loading opens it with Offer and isReady false, and both name the promised coins.
// In any other state the event to play goes out and no window is opened here.
void GeneralView::playRewardVideo() {
    AdvertsManager& adverts = AdvertsManager::instance();
    adverts.getRewardVideo();  // also after one that did not come
    const bool hasFailed = adverts.video() == AdvertsManager::Video::Failed;
    if (hasFailed || adverts.video() == AdvertsManager::Video::Loading)
        return openWindow("reward", Reward{.state = hasFailed ? Reward::NoMoreVideos : Reward::Offer,
                                           .coins = adverts.promisedCoins(),
                                           .isReady = false});
    send(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO);
}

// --- Settings and help

void GeneralView::updateSettings(const std::vector<Setting>& rows) {
    sendAnalytics("updateSettings");
    const SizeManager& sizes = SizeManager::i();
    // The flag is copied before the event, while `sizes` stays a reference. The comparison below
    // thus sees what handling the event has changed by then, and the big table is fitted again
    // just when this flag has flipped.
    const bool wasLargeInTurns = sizes.enalbeBigTableOnTurn;
    send(GeneralViewEvent::TYPE_UI_SETTINGS_UPDATE, {rows});
    if (sizes.enalbeBigTableOnTurn != wasLargeInTurns) TilesContainer::i().bigTable.fit();
}

void GeneralView::onOpenLangSelection() {
    send(GeneralViewEvent::TYPE_OPEN_LANG_OPTIONS);
}

void GeneralView::openConsentForm() {
    sendAnalytics("UI_openConsentForm");
    send(GeneralViewEvent::TYPE_OPEN_CONSENT_FORM);
}

// The language is appended twice, the second time in capitals: "de" turns the page's address into
// one that ends in "de-DE". The address from the catalogue must therefore end where the language
// belongs. If it can't be parsed, nothing opens and no toast appears; if opening fails, onPage
// tells the player.
void GeneralView::openPrivacyPolicy() {
    const std::string& page = RoomTypesManager::instance().mobile().privacyURL;
    const std::string& language = Lang::instance().lang();
    // The service has sent the address: nothing but a page may open.
    if (parseAddress(page)) outside().open(page + language + "-" + upperCase(language), {this, &GeneralView::onPage});
}

void GeneralView::onPage(bool& isOpened) {
    if (!isOpened) sayImpossible();
}

void GeneralView::sendSupportMail() {
    send(GeneralViewEvent::SEND_EMAIL);
}

}  // namespace tilvora
