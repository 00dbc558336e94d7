/*
 * Ties the events of the game model to what the player sees and hears: countdown windows, sounds,
 * questions, refusals and the end of a game. setMVC binds the handlers, which read models(), open
 * or close windows by name and send the player's choices back as GameViewEvents. Open windows
 * serve as state, too: several handlers ask openPopups() for a name before they act. Some steps
 * run on timers that belong to this object, so whatever ends such a step must cancel its timer as
 * well as close its window.
 */
#include "game/match/Game.h"

#include "base/Time.h"
#include "device/Touches.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "framework/protocol/Refusal.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/match/GameEnd.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/TableModelEvent.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double DARK = 0.8;
constexpr double RESULT_SOUND = 0.5;  // seconds after the end

WindowsManager& windows() {
    return WindowsManager::i();
}

// Waiting for others is told by one of two windows, so both names count.
bool isWaitingTold() {
    return openPopups().isOpen("WaitingForGameWindow") || openPopups().isOpen("WaitingForGameWindowPWF");
}

/// At the second level, and once more later, a player is asked whether turns shall be shorter or longer. The store
/// notes each time.
std::string roundTimeNote(int skill) {
    // Without a user the note ends in the underscore, and all such sessions share it.
    const std::string user = models().game.account.selfUser ? models().game.account.selfUser->userName : "";
    // Level 2 has a note of its own, and every other level shares the second one: levels 3 and 7
    // give the same text.
    return (skill == 2 ? "roundTimePopup_showed_skill_2_" : "roundTimePopup_showed_") + user;
}

/// A player who is buying coins must see questions, too.
WindowsManager::Where whereSeen() {
    using Where = WindowsManager::Where;
    // Where a window already lies on the stage, the question goes there as well; otherwise it
    // stays within the game.
    return openPopups().isAnyOpen(WindowsManager::holder(Where::Stage)) ? Where::Stage : Where::Game;
}

bool needToShowRoundTimePopup() {
    const GeneralCachManager& store = GeneralCachManager::instance();
    // Here 3 stands for any level but 2, as they share one note. A player asked at level 2 is
    // asked again at level 3, because the shared note is still missing. Once that one exists, the
    // answer is no at every level, and below level 2 it is no anyway.
    const int skill = models().game.account.playerSkill(), later = 3;
    return skill >= 2 && !store.valueExists(roundTimeNote(later)) && !store.valueExists(roundTimeNote(skill));
}

}  // namespace

// The base class is set up first, then the listeners are added. A new game event needs its line
// here, or its handler is not called.
void Game::setMVC() {
    GameView::setMVC();
    GameModel& game = models().game;
    game.listen(GameModelEvent::UPDATE_ALL, this, &Game::updateAllProperties);
    game.listen(GameModelEvent::PREPARE_GAME, this, &Game::prepareGame);
    game.listen(GameModelEvent::START_GAME, this, &Game::startGame);
    game.listen(GameModelEvent::PASS_TURN, this, &Game::updatePassTurn);
    game.listen(GameModelEvent::GAME_OVER, this, &Game::gameOver);
    game.listen(GameModelEvent::GAME_END, this, &Game::gameEnd);
    game.listen(GameModelEvent::RESET_GAME, this, &Game::resetGame);

    game.listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &Game::stillInGamePopup);
    game.listen(GameModelEvent::PLAYER_IS_THERE, this, &Game::endQuestion);
    game.listen(GameModelEvent::IDLE_TIME_END, this, &Game::idleTimeEnd);
    game.listen(GameModelEvent::QUIT_POPUP, this, &Game::updateQuitPopup);
    game.listen(GameModelEvent::JOIN_TABLE_POPUP, this, &Game::joinTablePopup);
    game.listen(GameModelEvent::PLAY_IN_OTHER_ROOM_POPUP, this, &Game::showPlayOtherRoomPopup);
    game.listen(GameModelEvent::FORCE_LEAVE, this, &Game::forceLeavePopup);
    models().table.listen(TableModelEvent::JOIN_PLAYER, this, &Game::onCompany);
    // Taken by reference, so that the listener is added to the model's own player and not to a
    // copy.
    for (PlayerModel& player : models().table.players())
        player.listen(PlayerModelEvent::JOIN_GAME, this, &Game::showRoundTimePopup);
    AssetsManager& assets = AssetsManager::instance();
    // Here the listener is the general view and not this object: a new tile style reloads the
    // whole view.
    assets.theme.listen(RoomTheme::TILE_STYLE, &generalView(), &GeneralView::reload);
    assets.promotion.listen(HolidayPromotion::CLIP, this, &Game::addHolidayClip);
}

// --- The game's course

void Game::updateAllProperties() {
    // The player may have no seat, so self can be null. Waiting means seated and active while no
    // game is on.
    const GameModel& game = models().game;
    AssetsManager::instance().minimumPlayers = game.minimumPlayersForGame;
    const PlayerModel* self = models().table.selfPlayer();
    const bool isNoGame = game.gameStatus == GameStatus::NO_GAME;
    const bool isWaiting = self && self->playerIsActive && isNoGame;
    // Read before any window is set up below, so both conditions judge by the same state. A
    // waiting window that is already open is left as it is.
    const bool isTold = isWaitingTold();
    // A player whose seat was taken and who reads the offer of another room is not disturbed by
    // the countdown window.
    const bool isSentElsewhere = !self && isNoGame && game.seatWasTakenFlag && openPopups().isOpen("fullRoom");
    if (!isSentElsewhere && !(isWaiting && isTold))
        windows().setupStaringGameWindow(game.isGamePendingStatus() ? game.leftTime : 0);
    if (isWaiting && !isTold) windows().setupWaitingForGameWindow(game.minimumPlayersForGame);
    generalView().showGameDarkness(false);  // another room was looked for
}

/// When the last friend goes, others can be invited again.
void Game::onCompany() {
    // One player at the table means that nobody else is left. The window is set up anew only if it
    // is open already.
    const bool isAlone = ScreenState::isPWFmode && models().table.numberOfPlayers() == 1;
    if (isAlone && openPopups().isOpen("WaitingForGameWindow"))
        windows().setupWaitingForGameWindow(models().game.minimumPlayersForGame);
}

void Game::prepareGame() {
    windows().setupStaringGameWindow(models().game.leftTime);
}

void Game::startGame() {
    // Sent before the window is closed, so that the label tells how many seconds the countdown had
    // left.
    track(" coffee_ui_start_game_counter_leftTime_" + std::to_string(windows().getStartingGameCounterLeftTime()),
          LabelFrom::Ui);
    windows().closeWindow("staringGame");
    windows().closeOverWaiting();
    endQuestion();  // those who have not joined are offered another room
    const PlayerModel* self = models().table.selfPlayer();
    // The idle question is answered on the player's behalf. One who sits at the table without
    // being in this game still has to answer it.
    if (self && self->playerInGame && openPopups().isOpen("idlePopup")) {
        openPopups().close("idlePopup");
        stay();  // whoever has joined a game is there
    }
    // Three cases: no seat, seated and in the game, or seated but not in it.
    track(!self                ? " coffee_ui_starting_viewer"
          : self->playerInGame ? " coffee_ui_starting_playing"
                               : " coffee_ui_starting_inactive",
          LabelFrom::Ui);
    playSound("StartingGame");
}

void Game::updatePassTurn() {
    playSound(models().game.isSelfTurn() ? "SelfTurn" : "OtherTurn");
}

void Game::gameOver() {
    // Clears away the question and the windows the player may have opened during play. The results
    // themselves come with gameEnd.
    endQuestion();
    windows().closeTurnWindows();
    generalView().closePaymentsWindow();
    for (const char* window : {"profile", "settings", "delete_account_areSure", "inviteWindow"})
        openPopups().close(window);
    TilesContainer::i().bigTable.makeTableBiggerSoon(false);
}

void Game::gameEnd(GameModelEvent::Ended& end) {
    GameEnd::i().show(end);
    // This timer belongs to Game, so GameEnd::cancel does not reach it, and resetGame has to
    // cancel it itself.
    time().restart(RESULT_SOUND, this, &Game::playResult, end.selfWin);
}

void Game::playResult(bool hasWon) {
    playSound(hasWon ? "WonGame" : "LostGame");
}

void Game::resetGame() {
    // The timers go before the sounds are stopped: a reset within half a second of the end would
    // otherwise still be followed by the result's sound.
    endQuestion();
    openPopups().close("idlePopup");
    time().cancel(this, &Game::playResult);
    GameEnd::i().cancel();
    windows().removeAllGameWindows("loadingRoom");
    SoundManager::instance().stopAll();
}

/// In the lower corner of the table on its side, behind the tiles.
void Game::addHolidayClip(HolidayPromotion::Clip& clip) {
    constexpr double DRAWN_FOR = 640;  // the height of the screen
    const SizeManager& sizes = SizeManager::i();
    const Rect& table = sizes.table;
    // The scale is set first, since the place below is worked out from the node's width and
    // height. On a stage 1280 high the clip is drawn at twice its size.
    clip.node->setScale(sizes.stageHeight / DRAWN_FOR);
    const double x = clip.isLeft ? table.x : table.right() - clip.node->width();
    clip.node->setPosition({x, table.bottom() - clip.node->height()});
    GameManager::i().backHolder->add(clip.node, 1);
}

// --- Questions and notices

void Game::answer(const std::string& result, const std::string& action) {
    // Button, touch and the end of the time all pass through here. The timer is cancelled before
    // anything is sent, so one question does not get a second answer from it.
    endQuestion();
    stillInGamePopupResult({result, action});
}

void Game::stillInGamePopupResult(const GameViewEvent::Answer& answer) {
    send(GameViewEvent::STILL_IN_GAME_RESULT, GameViewEvent::Answer(answer));
}

void Game::closeTurnNotices() {
    windows().closeTurnNotices();
}

void Game::stillInGamePopup(GameModelEvent::Question& question) {
    closeTurnNotices();
    time().restart(0, this, &Game::closeTurnNotices);  // the lost turn is told after it
    // The question's time runs also when its window was closed by its name, but only where it can be seen. One that is
    // open keeps its countdown.
    if (ScreenState::isBG() || openPopups().isOpen("stillInGame")) return;
    const std::string yes = question.yesAction, ignore = question.ignoreAction;
    const auto where = whereSeen();
    // The timer has the same length as the window's countdown but is separate from it. Closing the
    // window by name leaves it running, while endQuestion stops both.
    time().restart(question.visibleTime, this, &Game::onStillInGameOver, question);
    // The yes action decides what kind of question this is. If it is empty, the player is just
    // asked whether they are there, and a touch is enough. With an action such as "JOIN_GAME", the
    // yes button is marked as costing something and a mere touch answers nothing.
    windows().setupGeneralWindow(
        {.name = "stillInGame",
         .words = {question.isGameOver ? "UI_Notif_game_over_lose<br>UI_Notif_game_over_play_again"
                                       : "UI_StillInGamePopupStillIn<br>UI_StillInGamePopupKeepPlaying"},
         .ok = {{.answer = {this, &Game::answer, std::string("YES"), yes}, .costs = !yes.empty()}},
         .cancel = {{.key = "UI_LeaveRoom", .answer = {this, &Game::answer, std::string("IGNORE"), ignore}}},
         .seconds = question.visibleTime,
         // Whoever touches it is there, but has not asked for another game yet.
         .tapped = yes.empty() ? Callback<>(this, &Game::answer, std::string("YES"), yes) : Callback<>(),
         .darkness = where == WindowsManager::Where::Stage ? DARK : 0},
        where);
}

/// Whoever has sorted their tiles since, holds one, or has said something is there.
void Game::onStillInGameOver(const GameModelEvent::Question& question) {
    // Outside the game screen nothing is sent.
    if (!ScreenState::inGame()) return;
    // With a visible time of 20 that runs out at 100, a touch after 80 counts as being there. A
    // question with a yes action needs a real yes, so touches do not help it.
    const bool isThere = question.yesAction.empty() && touch().lastTouch() > time().now() - question.visibleTime;
    isThere ? answer("YES", "") : answer("IGNORE", question.ignoreAction);
}

void Game::endQuestion() {
    // Both halves are needed, as the timer would otherwise answer for a question that is gone. It
    // is called without asking first whether a question is open.
    time().cancel(this, &Game::onStillInGameOver);
    openPopups().close("stillInGame");
}

void Game::idleTimeEnd() {
    // No time limit is given here. Besides its two buttons, startGame closes it for a player who
    // is in the game, and resetGame closes it for everybody.
    windows().setupGeneralWindow({.name = "idlePopup",
                                  .words = {"UI_IdlePopupTitle<br>UI_IdlePopupMessage"},
                                  .ok = {{.key = "UI_IdlePopupStayHere", .answer = {this, &Game::stay}}},
                                  .cancel = {{.key = "UI_LeaveRoom", .answer = {this, &Game::leave}}},
                                  .darkness = DARK},
                                 whereSeen());
}

void Game::updateQuitPopup(const Callback<>& agreed) {
    // The callback is handed on and runs only if the player agrees to quit.
    windows().askToQuit({this, &Game::leaveAsAgreed, agreed});
}

void Game::joinTablePopup(GameModelEvent::JoinTableRefused& refusal) {
    const RoomContext& room = AssetsManager::instance().room;
    // Builds the plain notices, which differ in name, reason and place. The refusal is held by
    // reference, which is fine as long as this is called within the handler.
    const auto say = [&](const char* name, const char* reason, WindowsManager::Where where) {
        windows().setupGeneralWindow({.name = name,
                                      .words = {withTitle("UI_JoinTableErrorTitle", reason)},
                                      .ok = Message::Button{},
                                      .seconds = refusal.popup.visibleTime},
                                     where);
    };
    // The order of the cases matters: a wrong skill is first checked for a room without a type,
    // then for the special rooms, and the last case takes the rest. A code not named here shows
    // nothing.
    if (refusal.code == Refusal::NoSeat) {
        windows().setupFullRoomWindow({"UI_FullRoomTitle", "UI_FullRoomPopupMessage"});
    } else if (refusal.code == Refusal::WrongAge) {
        say("joinTableAgeError", "UI_JoinTableAgeError", WindowsManager::Where::Game);
    } else if (refusal.code == Refusal::WrongSkill && !room.type()) {
        // Without a room type the refusal may lack a minimum, and 5 is shown instead: 0 gives 5,
        // while 12 stays 12.
        showNoSkillForVipPopup(refusal.minSkill > 0 ? refusal.minSkill : 5);
    } else if (refusal.code == Refusal::WrongSkill && (room.isVIPDisplayed() || room.isOneOnOneRoom())) {
        showNoSkillForVipPopup(refusal.minSkill);
    } else if (refusal.code == Refusal::WrongSkill) {
        say("joinTableSkillError", "UI_JoinTableSkillError", WindowsManager::Where::Screen);
    }
}

void Game::showNoSkillForVipPopup(int skill) {
    windows().setupGeneralWindow({.name = "noSkillForVip",
                                  .words = {"UI_NoSkillforVip", {{"[skill]", std::to_string(skill)}}},
                                  .ok = {{.key = "UI_General_PlayNowInAnotherRoom", .answer = {this, &Game::playNow}}},
                                  .cancel = Message::Button{}},
                                 WindowsManager::Where::Screen);
}

void Game::showPlayOtherRoomPopup(GameModelEvent::OtherRoom& offer) {
    // The third value goes with this offer alone; the lonely one below leaves it out.
    if (!offer.isLonely) {
        return windows().setupFullRoomWindow({"UI_PlayOtherRoomTitle", "UI_PlayOtherRoomMessage", 0.5});
    }
    track("coffee_ui_otherPopup_lonely", LabelFrom::Ui);
    // The label above is sent in either mode, but in PWF mode no window follows.
    if (!ScreenState::isPWFmode) windows().setupFullRoomWindow({"UI_LonelyPopupTitle", "UI_FullRoomPopupMessage"});
}

void Game::forceLeavePopup() {
    showNoteText("UI_PlayerLeft");
}

void Game::showNoteText(const std::string& words) {
    windows().showNotice("note", {words});
}

/// Asked while the player waits for others, since over a countdown the question would cover the price. Where others
/// come at once, it would only flash up before each game.
void Game::showRoundTimePopup(PlayerModelEvent::Joined& joined) {
    constexpr double WAITED = 1.5;  // seconds
    // Joining again starts the wait anew. Whether the question still fits is not decided here but
    // when the time is up.
    if (joined.showWaitingPopup) time().restart(WAITED, this, &Game::askForRoundTime);
}

void Game::askForRoundTime() {
    constexpr double READ = 3;  // seconds
    // The wait may be over by now, or the question may have been noted already, so both are
    // checked at the last moment.
    if (!isWaitingTold() || !needToShowRoundTimePopup()) return;
    windows().setupOverWaiting({.name = "roundTime",
                                .words = {"UI_RoundTimePopupMessage"},
                                .ok = {{.key = "UI_RoundTimePopupSetText", .answer = {this, &Game::settings}}},
                                .cancel = {{.answer = {this, &Game::noteRoundTime}}}});
    // After three seconds on screen it counts as read, even if no button was pressed.
    time().restart(READ, this, &Game::noteRoundTime);
}

/// Unless the countdown has closed it before it could be read: then it comes again.
void Game::noteRoundTime() {
    // Only the presence of the note is looked up later, not its value. The level is read now and
    // picks the note.
    if (openPopups().isOpen("roundTime"))
        GeneralCachManager::instance().setValue("true", roundTimeNote(models().game.account.playerSkill()));
}

void Game::settings() {
    // Noted first, while the question is still open, because noteRoundTime writes nothing once it
    // is closed.
    noteRoundTime();
    send(GameViewEvent::SETTINGS_CLICKED);
    generalView().showSettings();
}

void Game::joinFriendRoom(const std::string& membershipID) {
    send(GameViewEvent::JOIN_FRIEND_ROOM, {membershipID});
}

void Game::leave() {
    send(GameViewEvent::BACK_TO_LOBBY_CLICKED);
}

void Game::leaveAsAgreed(const Callback<>& agreed) {
    // The caller's part runs before the lobby event is sent, so it still finds the player in the
    // room.
    agreed();
    leave();
}

void Game::stay() {
    send(GameViewEvent::STAY_IN_ROOM);
}

void Game::playNow() {
    // The button can also be pressed where no game is on screen; then the player is taken to the
    // rooms instead of sending the game's event.
    if (!ScreenState::inGame()) return generalView().navigatorClicked("rooms", 1);
    send(GameViewEvent::PLAY_NOW);
}

}  // namespace tilvora
