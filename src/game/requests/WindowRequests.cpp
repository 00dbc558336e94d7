/*
 * Shows messages, questions and bonus windows that do not belong to one screen, and carries out
 * what their buttons ask. The entry methods take a WindowInfo and mostly fill a Message for
 * WindowsManager, whose buttons call back into this object or GeneralView. Two fields outlive a
 * call: `_notice` holds the text that is put back after a check, and `_poorIn` holds the room in
 * which a balance listener waits for coins. Several follow-ups run by timer, some with a delay of
 * 0, instead of inside the call.
 */
#include "game/requests/WindowRequests.h"

#include <utility>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "game/home/BonusWindow.h"
#include "game/screens/ScreenManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

using Where = WindowsManager::Where;
constexpr double DARK = 0.8;
// One name for the toast, for the window at the table, for closing it in onCoins and for the test
// in openStoreAtTable. They must agree, or the window would neither be found nor closed.
constexpr const char* NO_CREDITS = "noCreditsWindow";

WindowsManager& windows() {
    return WindowsManager::i();
}

}  // namespace

void WindowRequests::selfFollowMe(const WindowInfo&) {
    windows().setupGeneralWindow(
        {.name = "selfFollowMe", .words = {"UI_pwf_follow3"}, .ok = Message::Button{}, .darkness = DARK},
        Where::Screen);
}

void WindowRequests::friendIsOnline(const WindowInfo& info) {
    // An empty `memID` means that the question is to be taken away, not asked.
    if (info.memID.empty()) return windows().closeFromCurrentScreen("friendIsOnlinePWF");
    // `memID` travels with the button, so that onFollowFriend knows whom to join. Cancelling and
    // leaving the question unanswered share one handler, so the logic hears of both in the same
    // way.
    windows().setupOverWaiting(
        {.name = "friendIsOnlinePWF",
         .words = {"UI_pwf_follow1", {{"[displayName]", info.displayName}}},
         .ok = {{.key = "UI_FullRoomPlay", .answer = {this, &WindowRequests::onFollowFriend, info.memID}}},
         .cancel = {{.answer = {this, &WindowRequests::onFriendIsOnlineCancel}}},
         .unanswered = {this, &WindowRequests::onFriendIsOnlineCancel},
         .darkness = DARK});
}

void WindowRequests::winLastGame(const WindowInfo&) {
    windows().setupGeneralWindow(
        {.name = "WinLastGame", .words = {"UI_game_over_win_last_game"}, .ok = Message::Button{}, .darkness = DARK},
        Where::Stage);
}

/// The service may say something else while the last notice still stands.
void WindowRequests::mobileInitText(const WindowInfo& info) {
    // The exchange stores the new text and returns the old one. With "A" standing, a second "A"
    // closes nothing, "B" closes the old window before the new one is set up, and an empty text
    // closes it and shows nothing more.
    if (std::exchange(_notice, info.text) != info.text) windows().closeFromCurrentScreen("mobileInitText");
    showNotice();
}

void WindowRequests::showNotice() {
    // The timer from checkMobileInit ends here too, and by then the service may have opened and
    // emptied the text.
    if (_notice.empty()) return;
    windows().setupGeneralWindow({.name = "mobileInitText",
                                  .words = quoted(_notice),
                                  .ok = {{.answer = {this, &WindowRequests::checkMobileInit}}},
                                  .darkness = DARK},
                                 Where::Screen);
}

void WindowRequests::tooltip(const WindowInfo& info) {
    windows().showToast("tooltip_from_logic", {info.text}, Where::Screen);
}

void WindowRequests::explainAway(const WindowInfo&) {
    generalView().sendAnalytics("informUserWithReasonMessage");
    windows().setupGeneralWindow(
        {.name = "explain_ignore", .words = {"UI_explain_ignore"}, .ok = Message::Button{}, .darkness = DARK},
        Where::Screen);
}

/// The text is about 2 missed turns in a row. A player who is thrown out has missed 3.
void WindowRequests::explainThrownOut(const WindowInfo&) {
    generalView().sendAnalytics("informUserWithReasonMessage2");
    // The text is looked up here and not left to the window as a key, because a digit in it has to
    // change.
    std::string words = text("UI_explain_ignore");
    // Only the first 2 is replaced. A translation without that digit is shown as it is.
    if (const size_t turns = words.find('2'); turns != std::string::npos) words[turns] = '3';
    windows().setupGeneralWindow(
        {.name = "explain_ignore", .words = {words}, .ok = Message::Button{}, .darkness = DARK}, Where::Screen);
}

void WindowRequests::error(const WindowInfo& info) {
    windows().setupGeneralWindow({.name = "generalData",
                                  .words = {"General Data:[words]", {{"[words]", info.text}}},
                                  .ok = Message::Button{},
                                  .cancel = Message::Button{}},
                                 Where::Stage);
    // The text also serves as a signal: these words anywhere in it close the payments window.
    if (contains(info.text, "purchase_success")) generalView().closePaymentsWindow();
}

void WindowRequests::dailyBonus(const WindowInfo& info) {
    // Tested before the statistics are sent, so a repeated request is neither shown nor counted.
    if (openPopups().isOpen("BonusWindow")) return;
    const bool isConnected = generalView().isFacebookSession();
    generalView().sendAnalytics("dailyBonus_open");
    generalView().sendAnalytics("dailyBonus_open_" + toText(isConnected));
    // An amount of 0 or less counts as not given: a default WindowInfo leads to USUAL_AMOUNT,
    // while 50 is shown as 50.
    openPopups().open(std::make_shared<BonusWindow>(BonusWindow::Daily,
                                                    info.amount > 0 ? info.amount : BonusWindow::USUAL_AMOUNT,
                                                    Callback<>(&generalView(), &GeneralView::onDailyBonusCollect)));
}

void WindowRequests::connectBonus(const WindowInfo&) {
    generalView().sendAnalytics("fbConnectBonus");
    openPopups().open(std::make_shared<BonusWindow>(BonusWindow::Connect, BonusWindow::CONNECT_AMOUNT,
                                                    Callback<>(&generalView(), &GeneralView::onFbConnectBonusCollect)));
}

void WindowRequests::noCredits(const WindowInfo& info) {
    generalView().sendAnalytics("noCredits_" + info.text);
    playSound("OutOfCredits");
    // Both parts are needed: "game" away from a table is handled like any other shortage.
    const bool isForGame = ScreenState::inGame() && info.text == "game";
    // Skipped only when the player is in a game and lacks coins for something other than the next
    // game.
    if (isForGame || !ScreenState::inGame()) PurchasingManager::instance().renewal.onCoinsMissing();
    const bool isStoreOpen = models().storeProducts.isSynced();
    // When it is not about the next game and the store is ready, opening the store is the whole
    // answer, with no toast or window.
    if (!isForGame && isStoreOpen) return time().restart(0, this, &WindowRequests::openStore);
    const auto newTiles = models().products.offered(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY);
    // `offered` may yield nothing, hence the first test. A shortage over this very product gets no
    // message from here.
    if (newTiles && info.text == newTiles->name) return;  // the rack says it
    // Only a store that is not ready leads here, so a toast has to do.
    if (!isForGame) {
        windows().showToast(NO_CREDITS, {"UI_General_NoCreditsRoom"}, Where::Screen);
        if (!ScreenState::inGame()) generalView().onInboxClick();  // missions bring coins
        return;
    }
    // The store follows 1.2 seconds after the window by itself; openStoreAtTable first checks that
    // the window still stands.
    if (isStoreOpen) time().restart(1.2, this, &WindowRequests::openStoreAtTable);
    Message message{.name = NO_CREDITS,
                    .words = {"UI_General_NoCreditsRoom"},
                    .cancel = {{.key = "UI_LeaveRoom", .answer = {&generalView(), &GeneralView::leaveRoom}}}};
    // Added only when there is a store to open. Otherwise leaving the room is the one button
    // offered.
    if (isStoreOpen) message.ok = {.key = "UI_AddCredits", .answer = {this, &WindowRequests::openStore}};
    windows().setupGeneralWindow(std::move(message));
    // onCoins compares this with the current room, so it must be set before a balance update can
    // arrive.
    _poorIn = models().game.room.roomID;
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_BALANCE_UPDATE, this, &WindowRequests::onCoins);
}

/// The player has asked for the next game and now has the coins for it. Only those that were bought here are spent
/// unasked: whoever has bought or won some with another device may be playing there.
void WindowRequests::onCoins() {
    const bool isStillThere = ScreenState::inGame() && models().game.room.roomID == _poorIn;
    // Too few coins leave the listener in place, and the next balance update is tested again.
    if (isStillThere && !models().products.canUserUseProduct(ProductsModel::PRODUCT_ID_GAME)) return;
    // From here the wait is over, whether the player can pay or has left. Unlistening before the
    // next return keeps later updates in another room from acting on this one.
    GeneralModel::instance().unlisten(GeneralModelEvent::TYPE_USER_BALANCE_UPDATE, this, &WindowRequests::onCoins);
    if (!isStillThere || models().table.isSelfInGame()) return;
    // The window goes however the coins came, since its complaint no longer holds.
    windows().closeWindow(NO_CREDITS);
    if (PurchasingManager::instance().isDuringPurchase()) generalView().answerStillInGame("YES", "JOIN_GAME");
}

void WindowRequests::problemWithConnection(const WindowInfo&) {
    windows().showToast("problemWithConnection", {"UI_CheckInternet"}, Where::Screen);
}

void WindowRequests::noConnection(const WindowInfo&) {
    generalView().sendAnalytics("noConnection");
    // Two texts are joined with a line break, and the `[note]` in them is replaced by the word for
    // a note in its own colour.
    windows().setupGeneralWindow(
        {.name = "noConnection",
         .words = {"UI_logic_noInternet2<br>UI_NoteOngoingGames", {{"[note]", text("UI_Note"), "COLOR='#FFA300'"}}},
         .ok = {{.key = "UI_Menu_reload", .answer = {this, &WindowRequests::onReconnectClick}}},
         .darkness = DARK},
        Where::Stage);
    // At the start the splash would cover it.
    if (ScreenManager::i().currentScreenName().empty()) time().restart(1, this, &WindowRequests::uncoverNoConnection);
}

// --- What the buttons do

void WindowRequests::onFollowFriend(const std::string& membershipID) {
    generalView().joinFriendRoom(membershipID);
    playSound("Click2");
}

void WindowRequests::onFriendIsOnlineCancel() {
    generalView().send(GeneralViewEvent::TYPE_UI_FRIEND_IS_ONLINE_CANCELED);
}

/// The notice is there again until the service says that it is open.
void WindowRequests::checkMobileInit() {
    // Set up before the check is sent. If the answer comes at once and empties `_notice`, the
    // timer finds nothing to show.
    time().restart(0, this, &WindowRequests::showNotice);
    generalView().send(GeneralViewEvent::TYPE_UI_CHECK_MOBILE_INIT);
}

void WindowRequests::onReconnectClick() {
    generalView().sendAnalytics("onReconnectClick");
    windows().closeGeneralWindow("noConnection");  // a check that fails at once asks anew
    generalView().send(GeneralViewEvent::TYPE_CHECK_CONNECTION);
    // With no screen yet, the overlay takes the place of the closed window. If the check fails,
    // noConnection opens the window again and takes the overlay away a second later.
    if (ScreenManager::i().currentScreenName().empty()) time().restart(0, this, &WindowRequests::showNoInternet);
}

void WindowRequests::showNoInternet() {
    ui().handleFlashElements(Overlay::NoInternet);
}

void WindowRequests::uncoverNoConnection() {
    // The player may have answered within that second. The overlay that onReconnectClick asked for
    // must then stay.
    if (openPopups().isOpen("noConnection")) ui().handleFlashElements(Overlay::Hidden);
}

void WindowRequests::openStore() {
    generalView().onBuyClick();
}

/// By itself, unless the player has answered or left the room.
void WindowRequests::openStoreAtTable() {
    // An answer closes the window, so a closed window means that the store is no longer to open
    // unasked.
    if (openPopups().isOpen(NO_CREDITS)) openStore();
}

}  // namespace tilvora
