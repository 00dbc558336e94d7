/*
 * Holds the table that leads from a window's name to the function that opens it and to the
 * examples for its pictures. openWindowWith finds the row and passes on the data in a std::any,
 * which the row casts back to its own type, so a caller must hand over exactly that type.
 * Depending on the row, a popup is made from the data, a method of WindowRequests is called, or an
 * offer is first asked whether it makes sense. The table is built on first use and only read
 * afterwards.
 */
#include "game/requests/WindowTable.h"

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>

#include "base/Errors.h"
#include "game/friends/BeSocialWindow.h"
#include "game/friends/InviteWindow.h"
#include "game/inbox/InboxExamples.h"
#include "game/inbox/InboxWindow.h"
#include "game/profile/GiftListWindow.h"
#include "game/profile/ProfileWindow.h"
#include "game/profile/SettingsWindow.h"
#include "game/store/OfferWindow.h"
#include "game/store/PaymentsWindow.h"
#include "game/store/RewardWindow.h"
#include "game/store/StoreExamples.h"
#include "game/tutorial/DragTip.h"
#include "game/tutorial/Tutorial.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/PlayerModelEvent.h"

namespace tilvora {

namespace {

using Where = WindowsManager::Where;

/// What waits behind an offer at home, like the daily bonus, has its turn.
void passOver() {
    // Ready and closed are sent in this order, as though the offer had been opened and closed at
    // once. Without them, the logic would not hear that this offer is done with.
    generalView().send(GeneralViewEvent::TYPE_UI_OFFER_READY);
    generalView().send(GeneralViewEvent::TYPE_UI_OFFER_CLOSED);
}

// Moves the constructor's arguments into template arguments. An instance such as
// `make<BeSocialWindow, BeSocialWindow::RateUs>` is then a plain function without parameters,
// which fits the pointer that `offer` takes.
template <class Kind, auto... VALUES>
std::shared_ptr<Popup> make() {
    return std::make_shared<Kind>(VALUES...);
}

/// An offer at home that opens only where it leads somewhere. Its picture shows it anywhere.
WindowRow offer(std::string_view name, bool (*isPossible)(), std::shared_ptr<Popup> (*make)()) {
    // `make` is the parameter here and hides the template of that name. It runs at each opening,
    // so every opening gets a new popup and none is made while the table is built.
    const auto show = [make] { WindowsManager::i().setupGeneralWindow(make(), Where::Screen); };
    // `isPossible` is asked at the moment of opening, as the answer can change while the app runs.
    // The captures are copies, because the row outlives this call. The data is ignored, since an
    // offer is made without any.
    const auto open = [=](const std::any&) { isPossible() ? show() : passOver(); };
    return {name, open, {{name, show}}};
}

/// The table becomes larger under a finger that drags a tile.
void showBigTableDragging(const WindowInfo&) {
    // The WindowInfo stays unused; it is in the signature because makeRow calls its opener with
    // the row's data.
    WindowsManager::i().setupGeneralWindow(std::make_shared<BigTableDraggingTip>(Message{.name = "bigTableDraggingTip",
                                                                                         .words = {"UI_TipTitle"},
                                                                                         .ok = Message::Button{},
                                                                                         .darkness = 0.8,
                                                                                         .isAlert = true}));
}

void showInfo(const CommunityUser& player) {
    // Lets the table open the player's card through WindowsManager, which makes the window itself,
    // so this row needs no popup class.
    WindowsManager::i().setupInfoWindow(player, false);
}
// Sample data for the picture of "infoWindow". Designated initializers must follow the order in
// which CommunityUser declares its fields, so a new one cannot go just anywhere.
CommunityUser somePlayer() {
    return {.rankPercent = 40,
            .gameSkill = 12,
            .userBalance = 480,
            .displayName = "Oksana",
            .joinDate = Date{.year = 2015, .month = 12},
            .avatarURL = "http://127.0.0.1:7701/faces/3.png",
            .location = "Kyiv",
            .totalGames = 214,
            .totalWin = 61};
}

/// To add a window, write it as a `Popup` in files of its own, and give it a row here:
///
///     window<RewardWindow, Reward>("reward", Where::Screen, {{"reward", [] { return Reward{.coins = 3}; }},
///                                                            {"rewardOfFive", [] { return Reward{.coins = 5}; }}}),
///
/// `openWindow("reward", reward)` then makes a `RewardWindow(reward)` over the screen that is shown. The examples are
/// its pictures (`--open rewardOfFive`), and the words in them are looked after in all languages. A window without data
/// needs less: `window<SettingsWindow>("settings")`. The logic opens those without data, or with a `WindowInfo`, by
/// `GeneralModel::showWindow`.
const std::vector<WindowRow>& rows() {
    using Requests = WindowRequests;
    // Built at the first call, which the language makes safe even when several threads arrive
    // together. Rows keep their names as string_view, so a name must be a literal or otherwise
    // outlive the table. A picture may be named differently from its row: "toast" opens the row
    // "tooltip" with a sample text, and "friendIsOnline" opens "friendIsOnlinePWF". Names of rows
    // must be unique, because the search stops at the first match and a second row of that name
    // would never open.
    static const std::vector<WindowRow> ROWS = {
        window<SettingsWindow>("settings"),
        window<ProfileWindow, PlayerModelEvent::Info>(
            "profile", Where::Screen, {{"profile", [] { return PlayerModelEvent::Info{.isSelf = true}; }}}),
        window<GiftListWindow>("giftList"),
        window<InboxWindow, GeneralModelEvent::InboxUpdate>(
            "inbox", Where::Screen,
            {{"inbox", fullInbox}, {"inboxGifts", giftsOnly}, {"inboxOne", oneLetter}, {"inboxEmpty", emptyInbox}}),
        window<RewardWindow, Reward>(
            "reward", Where::Screen,
            {{"reward", [] { return Reward(); }},
             {"rewarded", [] { return Reward{.state = Reward::Rewarded, .isReady = false}; }},
             {"rewardNone", [] { return Reward{.state = Reward::NoMoreVideos, .isReady = false}; }}}),
        window<PaymentsWindow, CoinStore>("paymentsWindow", Where::Stage,
                                          {{"paymentsWindow", fullStore}, {"paymentsWindowSmall", smallStore}}),
        makeRow<WindowInfo>("tutorial", Tutorial::open, {}),
        window<OfferWindow, GeneralModelEvent::OfferUpdate>("offer", Where::Stage,
                                                            {{"offer", weekendOffer},
                                                             {"offerMonday", mondayOffer},
                                                             {"offerHappyHour", happyHourOffer},
                                                             {"offerGameLost1", firstConsolation},
                                                             {"offerGameLost2", secondConsolation},
                                                             {"offerHoliday", holidayOffer},
                                                             {"offerBundle", bundleOffer},
                                                             {"offerAfterCancel", betterOffer}}),
        offer("inviteWindow", InviteWindow::canInvite, make<InviteWindow>),
        offer("beSocialWindow", GeneralView::canConnect, make<BeSocialWindow, BeSocialWindow::BeSocial>),
        offer("rateUsWindow", BeSocialWindow::canRate, make<BeSocialWindow, BeSocialWindow::RateUs>),

        makeRow<WindowInfo>("bigTableDraggingTip", showBigTableDragging, {}),
        makeRow<CommunityUser>("infoWindow", showInfo, {{"infoWindow", somePlayer}}),

        request("dailyBonus", &Requests::dailyBonus,
                {{"dailyBonus", [] { return WindowInfo{}; }},
                 {"dailyBonusOfANewPlayer", [] { return WindowInfo{.amount = 50}; }}}),
        request("fbConnectBonus", &Requests::connectBonus),
        request("selfFollowMe", &Requests::selfFollowMe),
        request("friendIsOnlinePWF", &Requests::friendIsOnline,
                {{"friendIsOnline", [] { return WindowInfo{.displayName = "Oksana", .memID = "1"}; }}}),
        request("WinLastGame", &Requests::winLastGame),
        request("informUserWithReasonMessage", &Requests::explainAway),
        request("informUserWithReasonMessage2", &Requests::explainThrownOut),
        request("mobileInitText", &Requests::mobileInitText,
                {{"mobileInitText", [] { return WindowInfo{.text = "The service rests until 12:00."}; }}}),
        request("noConnection", &Requests::noConnection),
        request("problemWithConnection", &Requests::problemWithConnection),
        request("noCredits", &Requests::noCredits, {{"noCredits", [] { return WindowInfo{.text = "game"}; }}}),
        request("tooltip", &Requests::tooltip, {{"toast", [] { return WindowInfo{.text = "UI_PoolLastTile"}; }}}),
        request("collectDailyBonusFail", &Requests::tooltip,
                {{"collectDailyBonusFail", [] { return WindowInfo{.text = "UI_CheckInternet"}; }}}),
        request("data", &Requests::error, {{"data", [] { return WindowInfo{.text = "an error"}; }}}),
        {"netReconnect", [](const std::any&) {}, {}},  // only the statistics hear of it
    };
    // Handing out a reference is fine because the vector is static and const: it lives on after
    // the call, and its rows never move.
    return ROWS;
}

const WindowRow& rowOf(std::string_view name) {
    // Compares the `name` of each row in turn, by content and with regard to case, so "Settings"
    // does not find "settings".
    const auto found = std::ranges::find(rows(), name, &WindowRow::name);
    // Checked before the iterator is used, since the end of the table must not be dereferenced.
    if (found == rows().end()) throw std::invalid_argument("no window is named " + std::string(name));
    return *found;
}

}  // namespace

std::span<const WindowRow> windowTable() {
    // The span only points into the static table; nothing is copied, and callers cannot change the
    // rows.
    return rows();
}

void openWindowWith(std::string_view name, const std::any& data) {
    // The search and the opening both run inside `guarded`, so errors from either arrive there:
    // std::invalid_argument for an unknown name, std::bad_any_cast for data of the wrong type.
    // "inbox", for example, expects an InboxUpdate, and a WindowInfo in its place makes the cast
    // throw before any popup is made.
    guarded([&] { rowOf(name).open(data); });
}

}  // namespace tilvora
