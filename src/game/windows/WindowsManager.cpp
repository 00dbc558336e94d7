/*
 * Opens, closes and delays named windows and toasts, and builds the standard messages around a
 * game. A place is first resolved to a node by `holder`; the window is opened there, its opening
 * is reported to analytics, and the windows shown before a game are hidden or shown anew. Delayed
 * messages run through timers bound to a method, and cancelling by method decides which of them
 * are dropped. Closing therefore has two halves: the timer is cancelled, then the open window is
 * closed. Buttons lead back into the game through GeneralView.
 */
#include "game/windows/WindowsManager.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/Loose.h"
#include "base/Time.h"
#include "device/Dialogs.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "game/layers/GameManager.h"
#include "game/windows/GameWindows.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {

/// "UI_" and the name of the kind of room that is shown.
std::string roomName() {
    // No room has a type before one is chosen, so the callers get an empty name here and a price
    // of 0 below.
    const RoomType* type = AssetsManager::instance().room.type();
    return type ? text("UI_" + type->name) : "";
}

/// Coins that a game costs here; practice costs nothing.
unsigned gamePrice() {
    const RoomType* type = AssetsManager::instance().room.type();
    return type ? type->gamePrice : 0;
}

// These two lists work together in showBeforeGame: an open window of the second hides those of the
// first, except the countdown. A new window of either kind must be entered here, or it is neither
// hidden nor closed with the others.
constexpr const char* BEFORE_GAME[] = {"fullRoom", "staringGame", "WaitingForGameWindow", "WaitingForGameWindowPWF"};
constexpr const char* OVER_WAITING[] = {"roundTime", "invite_coming_soon", "friendIsOnlinePWF"};
constexpr double DARK = 0.8;

void noteOpened(const std::string& name) {
    // Names listed here are not reported on opening. The two waiting windows are among them, and
    // setupWaitingForGameWindow sends a label of its own.
    constexpr const char* UNCOUNTED[] = {
        "tooltip_from_logic", "tip",          "wrongMeld",   "WaitingForGameWindow", "WaitingForGameWindowPWF",
        "beSocialWindow",     "inviteWindow", "rateUsWindow"};
    if (std::ranges::find(UNCOUNTED, name) == std::end(UNCOUNTED))
        generalView().sendAnalytics("setupGeneralWindow_" + name);
}

}  // namespace

// Finds the node that a window or toast is added to. Game is the table's holder even when another
// screen is shown. Screen prefers the parent of an open lesson, then the current screen, and falls
// back to the stage when no screen stands on it. Stage is the root.
NodePtr WindowsManager::holder(Where where) {
    if (where == Where::Game) return GameManager::i().windowsHolder;
    // The lesson would hide what is told at home. Afterwards it goes on.
    const auto lesson = where == Where::Screen ? openPopups().find("tutorial") : nullptr;
    if (lesson) return lesson->parent();
    const NodePtr& screen = i().currentScreen;
    const bool isShown = where == Where::Screen && screen && screen->isOnStage();
    if (!isShown) return stage().root();
    // The game screen keeps its windows in a node of its own. Hence Screen and Game mean the same
    // place while the table is shown and no lesson is open, and a window opened for one can be
    // closed through the other.
    return screen == GameManager::i().holder() ? GameManager::i().windowsHolder : screen;
}

void WindowsManager::setupGeneralWindow(Message message, Where where) {
    setupGeneralWindow(makeWindow(std::move(message)), where);
}

void WindowsManager::setupGeneralWindow(const std::shared_ptr<Popup>& window, Where where) {
    if (ScreenState::isBG()) return;
    if (openPopups().open(window, holder(where))) noteOpened(window->name());
    // Called after each attempt, since the new window may cover the waiting ones, or may itself be
    // one that has to start hidden.
    showBeforeGame();
}

void WindowsManager::showToast(const std::string& name, const Label::Words& words, Where where, double seconds) {
    if (Toast::show(name, words, holder(where), Toast::Twice::No, seconds)) noteOpened(name);
}

// Differs from showToast in Twice::Yes, which lets the same words appear again, and in its fixed
// place over the table.
void WindowsManager::showNotice(const std::string& name, const Label::Words& words, double seconds) {
    if (Toast::show(name, words, holder(Where::Game), Toast::Twice::Yes, seconds)) noteOpened(name);
}

void WindowsManager::close(const std::string& name, Where where) {
    openPopups().close(name, holder(where));
}

void WindowsManager::removeAllGameWindows(const std::string& exceptName) {
    // Timers go first: a message still waiting would otherwise open after the table has been
    // cleared.
    time().cancel(this, &WindowsManager::open);
    time().cancel(this, &WindowsManager::alert);
    const NodePtr table = holder(Where::Game);
    openPopups().closeAll(exceptName, table);
    // A copy of the children, so that destroying a toast can't disturb the loop. Toasts go
    // whatever exceptName says, as it is applied to windows alone.
    const std::vector<NodePtr> left = table->children();
    for (const NodePtr& node : left) {
        if (std::dynamic_pointer_cast<Toast>(node)) node->destroy();  // else it would be read as news of the next table
    }
}

void WindowsManager::forgetPlayer() {
    // No method is named, so this also drops the purchase question, which removeAllGameWindows
    // leaves waiting.
    time().cancel(this);
    dialogs().close();
    openPopups().closeAll("noConnection");
}

void WindowsManager::closeBeforeGame() {
    // The notice of a full room may still be waiting in openLater; without this it would appear
    // over the window that comes next.
    time().cancel(this, &WindowsManager::open);
    for (const char* name : BEFORE_GAME) closeWindow(name);
}

void WindowsManager::setupOverWaiting(Message message) {
    // Copied first, because the message is moved away in the next step and the name is needed to
    // find the window.
    const std::string name = message.name;
    setupGeneralWindow(std::move(message), Where::Screen);
    // Closing the window brings the waiting ones back. In the background nothing has been opened,
    // so there may be no window to bind this to.
    if (const auto window = openPopups().find(name, holder(Where::Screen)))
        window->whenClosed({this, &WindowsManager::showBeforeGame});
}

void WindowsManager::closeOverWaiting() {
    for (const char* name : OVER_WAITING) closeWindow(name);
}

void WindowsManager::showBeforeGame() {
    const NodePtr table = holder(Where::Game);
    const PlayerModel* self = models().table.selfPlayer();
    // Without a player of their own at the table, the user counts as not joined and the countdown
    // stays hidden.
    const bool hasJoined = self && self->playerIsActive;
    const bool isUncovered = std::ranges::none_of(OVER_WAITING, [&](const char* name) {
        const auto window = openPopups().find(name, table);
        // A window that is closed but can still be found no longer covers anything; otherwise the
        // call from whenClosed could leave the waiting window hidden.
        return window && !window->isClosed();
    });
    for (const std::string_view name : BEFORE_GAME) {
        if (const auto window = openPopups().find(name, table))
            window->setVisible(name == "staringGame" ? hasJoined : isUncovered);
    }
}

// The window is opened the usual way and then added to the table again at position 0, below the
// others there.
void WindowsManager::openBehind(const Message& message) {
    setupGeneralWindow(message);
    const NodePtr table = holder(Where::Game);
    table->add(openPopups().find(message.name, table), 0);
}

void WindowsManager::openLater(double seconds, const Message& message) {
    if (seconds <= 0) return open(message);
    time().restart(seconds, this, &WindowsManager::open, message);
}

void WindowsManager::alertLater(double seconds, const Message& message) {
    // An older message of the same name goes at once, so that it doesn't stand there during the
    // delay as if it were about the new move.
    closeWindow(message.name);
    time().restart(seconds, this, &WindowsManager::alert, message);
}

void WindowsManager::alert(const Message& message) {
    // Asked when the timer fires, not when it was set: the player may have left the table
    // meanwhile.
    if (ScreenState::inGame()) setupGeneralWindow(message);
}

void WindowsManager::closeTurnNotices() {
    // Both wrong-move messages wait in this timer. Cancelling comes first, else one could still
    // open after its name was closed.
    time().cancel(this, &WindowsManager::alert);
    for (const char* name : {"selfTimeOut", "invalidSet", "invalidInitial"}) closeWindow(name);
}

void WindowsManager::closeTurnWindows() {
    closeTurnNotices();
    for (const char* name : {"stillInGame", "quitPopup"}) closeWindow(name);
}

void WindowsManager::setupWaitingForGameWindow(int minimumPlayers) {
    generalView().sendAnalytics("setupWaitingForGameWindow");
    // A running countdown is not replaced by a message about waiting. The label above has been
    // sent all the same.
    if (openPopups().isOpen("staringGame", holder(Where::Game))) return;
    closeBeforeGame();
    const Message::Button leave{.key = "UI_LeaveRoom", .answer = {&generalView(), &GeneralView::leaveRoom}};
    const bool isPlaying = models().game.isGameProgressStatus();
    const bool isFriendHere = models().table.numberOfPlayers() > 1;  // and looks at the last results
    // The private room's window is for a player who is alone or whose game is running. With a
    // friend present and no game on, the ordinary message below is used. Alone, the player gets
    // 180 seconds and a button that leaves the room.
    if (ScreenState::isPWFmode && models().game.isPrivateRoom() && (isPlaying || !isFriendHere)) {
        // During a game it only invites: there is no countdown, and closing it does not leave the room.
        if (isPlaying)
            return openBehind({.name = "WaitingForGameWindowPWF", .cancel = Message::Button{}, .stays = true});
        return openBehind({.name = "WaitingForGameWindowPWF", .cancel = leave, .seconds = 180, .stays = true});
    }
    Label::Words words{"UI_PlayerWaitingPopupMessage UI_PlayerWaitingPopupTitle",
                       {{"[players]", std::to_string(minimumPlayers), "COLOR='#FFFF00'"}}};
    // There are enough: the others still look at the last results.
    if (models().table.numberOfJoined() >= minimumPlayers) words = {"UI_PlayerWaitingPopupMessage"};
    openBehind({.name = "WaitingForGameWindow", .words = words, .cancel = leave, .stays = true});
}

void WindowsManager::setupStaringGameWindow(int seconds) {
    generalView().sendAnalytics("setupStaringGameWindow");
    closeBeforeGame();
    generalView().sendAnalytics("updateStartingGameInResults");
    // Listeners hear this even when no window follows: 5 is sent as 5, while 0 or less becomes -1,
    // and the method ends after closing what stood before the game.
    send(STARTING_GAME, seconds > 0 ? seconds : -1);
    if (seconds <= 0) return;
    closeOverWaiting();  // that would cover the price
    // Not every way here has named the price, and a friend may sit in a more expensive room than before.
    const unsigned price = gamePrice();
    openBehind({.name = "staringGame",
                .words = {price > 0 ? "UI_General_GameStarting<br>UI_General_GameCosts" : "UI_General_GameStarting",
                          {{"[amount]", price}}},
                .cancel = {{.key = "UI_LeaveRoom", .answer = {&generalView(), &GeneralView::leaveRoom}}},
                .seconds = seconds});
}

// The cast of a missing window is null as well, so both cases give 100. Callers must read it as
// "no countdown", not as time left.
int WindowsManager::getStartingGameCounterLeftTime() const {
    const auto window = std::dynamic_pointer_cast<Window>(openPopups().find("staringGame", holder(Where::Game)));
    return window ? window->timeLeft() : 100;
}

void WindowsManager::setupFullRoomWindow(const FullRoom& words) {
    generalView().sendAnalytics("setupFullRoomWindow");
    closeBeforeGame();
    // The words, with the room's name, are fixed now, even when the window opens later. The
    // category for the other room is read in playElsewhere, when the button is pressed.
    openLater(words.delayBy,
              {.name = "fullRoom",
               .words = {withTitle(words.title, words.message), {{"[room_name]", roomName(), "COLOR='#FFFF00'"}}},
               .ok = {{.key = "UI_FullRoomPlay", .answer = {this, &WindowsManager::playElsewhere}}},
               .cancel = {{.key = "UI_LeaveRoom", .answer = {&generalView(), &GeneralView::leaveRoom}}},
               .darkness = DARK});
}

// Here `ok` stays and `cancel` leaves: only the cancel button carries the callback. Lines are
// added as they apply: with a price of 0 and no rank percent just the title is shown, with both
// above 0 all three lines are.
void WindowsManager::askToQuit(const Callback<>& leave) {
    const unsigned price = gamePrice();
    std::string words = "UI_QuitAlertTitle";
    if (price > 0) words += "<br>UI_QuitAlert";
    if (models().game.account.level.rankPercent > 0) words += "<br>UI_QuitAlertLevel";
    setupGeneralWindow({.name = "quitPopup",
                        .words = {words, {{"[amount]", price}}},
                        .ok = {{.key = "UI_IdlePopupStayHere"}},
                        .cancel = {{.key = "UI_LeaveRoom", .answer = leave, .costs = true}},
                        .darkness = DARK},
                       Where::Screen);
}

void WindowsManager::setupInvalidSetWindow(Wrong wrong, const Callback<>& read) {
    generalView().sendAnalytics("setupInvalidSetWindow");
    // The tiles can be seen for a second first. Wrong::Move has no branch of its own and gets the
    // last text.
    alertLater(1, {.name = "invalidSet",
                   .words = {wrong == Wrong::Set   ? "UI_InvalidSet"
                             : wrong == Wrong::Gap ? "UI_SetsWithoutGap"
                                                   : "UI_WrongMoveTitle"},
                   .ok = {{.answer = read}},
                   .isAlert = true});
}

void WindowsManager::setupInvalidInitialWindow(LowMeld meld, const Callback<>& read) {
    generalView().sendAnalytics("setupInvalidInitialWindow");
    alertLater(0.6, {.name = "invalidInitial",
                     .words = {meld == LowMeld::Refused ? "UI_FirstMove<br>UI_YouGetExtraTiles"
                                                        : "UI_FirstMove<br>UI_TakeTilesBack"},
                     .ok = {{.answer = read}},
                     .isAlert = true});
}

void WindowsManager::setupInfoWindow(const CommunityUser& player, bool isSelf) {
    generalView().sendAnalytics("setupInfoWindow");
    const auto& joined = player.joinDate;
    // The join date may be missing and then leaves an empty place; month 3 of 2020 reads "3/2020".
    const std::string since = joined ? toText(joined->month) + "/" + toText(joined->year) : "";
    const std::string words = "[name]   Country: [country]<br>Credits: " + toText(player.userBalance) +
                              "   Skill: " + toText(player.gameSkill) + "   Rank: " + toText(player.rankPercent) +
                              "%<br>member since: " + since + "   played: " + toText(player.totalGames) +
                              "   won: " + toText(player.totalWin) + "   isFollow: false   isSelf: " + toText(isSelf) +
                              "   avatarURL: [avatar]";
    setupGeneralWindow(
        {.name = "infoWindow",
         .words = {words,
                   {{"[name]", player.displayName}, {"[country]", player.location}, {"[avatar]", player.avatarURL}}},
         .ok = Message::Button{}});
}

void WindowsManager::setupPurchaseNotCompletedWindow() {
    generalView().sendAnalytics("setupPurchaseNotCompletedWindow");
    // This timer has its own method instead of `open`, so clearing the table or the windows before
    // a game does not cancel it. forgetPlayer and dropPurchaseNotCompleted do.
    time().restart(0.6, this, &WindowsManager::openPurchaseNotCompleted);
}

void WindowsManager::openPurchaseNotCompleted() {
    setupGeneralWindow({.name = "purchaseNotCompleted",
                        .words = {"UI_General_PurchaseNotComplete"},
                        .ok = {{.answer = {this, &WindowsManager::reopenLastPurchase}}},
                        .cancel = Message::Button{},
                        .darkness = DARK,
                        .isAlert = true},
                       Where::Stage);  // the store may still be open
}

// Handles both states, still waiting or already open. It closes on the stage because the question
// was opened there.
void WindowsManager::dropPurchaseNotCompleted() {
    time().cancel(this, &WindowsManager::openPurchaseNotCompleted);
    closeGeneralWindow("purchaseNotCompleted");
}

// The loading window comes first, to cover the table while the other room is looked for. From the
// table navigatorClicked sends the wish on without its delay.
void WindowsManager::playElsewhere() {
    generalView().showGameDarkness(true);
    generalView().navigatorClicked("vip", static_cast<int>(AssetsManager::instance().room.roomCatID));
}

void WindowsManager::reopenLastPurchase() {
    generalView().send(GeneralViewEvent::TYPE_QUENLA_REOPEN_LAST_PURCHASE);
}

}  // namespace tilvora
