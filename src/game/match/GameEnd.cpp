#include "game/match/GameEnd.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "game/layers/GameManager.h"
#include "game/match/ResultsWindow.h"
#include "game/match/WinnerWindow.h"
#include "game/seats/Seats.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

GameEnd::GameEnd() : Single("GameEnd") {
    WindowsManager::i().listen(WindowsManager::STARTING_GAME, this, &GameEnd::updateStartingGameInResults);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &GameEnd::onAppActivate);
    generalView().listen(GeneralViewEvent::TYPE_UI_NAVIGATE, this, &GameEnd::onWayChosen);
    models().game.listen(GameModelEvent::PLAY_IN_OTHER_ROOM_POPUP, this, &GameEnd::onOtherRoomOffered);
}

void GameEnd::show(const GameModelEvent::Ended& end) {
    cancel();
    _end = end;
    if (!end.selfWin) return time().after(0, this, &GameEnd::showResultWindow);
    track("showWinnerWindow", LabelFrom::Ui);
    const auto celebration = std::make_shared<WinnerWindow>(end);
    celebration->whenClosed({this, &GameEnd::onCelebrated});
    openPopups().open(celebration, GameManager::i().holder());
}

void GameEnd::cancel() {
    endCelebration();
    time().cancel(this);  // nothing of it is heard behind home, or over the next game
    models().game.account.skillBefore = 0;
    closeResultWindow();
}

void GameEnd::endCelebration() {
    openPopups().close("WinnerWindow");
}

void GameEnd::onCelebrated() {
    constexpr double ARRIVE = 0.7, COUNTED = 0.3;  // seconds; then the results cover the seat
    takeLevel();
    Seats::i().landCoins(ARRIVE, COUNTED);
    time().restart(1.1, this, &GameEnd::coinsHaveLanded);
    time().restart(1, this, &GameEnd::showResultWindow);
}

void GameEnd::coinsHaveLanded() {
    models().game.account.flyingCoins = 0;
    Seats::i().locatePlayers();
    if (_end.totalBonus > 0) playSound("CreditsUp");
}

void GameEnd::showResultWindow() {
    track("showResultWindow", LabelFrom::Ui);
    WindowsManager::i().closeTurnWindows();
    const auto results = std::make_shared<ResultsWindow>(
        _end, ResultsWindow::Wishes{.goOn = {this, &GameEnd::onContinue},
                                    .leave = {&generalView(), &GeneralView::leaveRoom}});
    openPopups().open(results, GameManager::i().holder());
    awaitAnswer();
    if (_end.skill_1 != _end.skill_2) {
        constexpr double TOLD = 7.5;  // seconds until the results have come to the new level
        takeLevel();
        time().restart(TOLD, this, &GameEnd::showLevel);
    }
}

void GameEnd::awaitAnswer() {
    time().restart(UNANSWERED, this, &GameEnd::leaveAlone);
    _homeAt = time().now() + UNANSWERED;
    const GameModel& game = models().game;
    // After a celebration the countdown has been running for a while.
    updateStartingGameInResults(
        game.isGamePendingStatus() ? std::min(game.leftTime, WindowsManager::i().getStartingGameCounterLeftTime()) : 0);
}

void GameEnd::takeLevel() {
    Wallet& wallet = models().game.account;
    wallet.level = {_end.skill_2, _end.rank_2};
    wallet.skillBefore = _end.skill_1 != _end.skill_2 ? _end.skill_1 : 0;
}

void GameEnd::showLevel() {
    models().game.account.skillBefore = 0;
    Seats::i().locatePlayers();
}

void GameEnd::closeResultWindow() {
    openPopups().close("resultsWindow");
}

void GameEnd::updateStartingGameInResults(int seconds) {
    const int untilHome = std::max(1, static_cast<int>(std::lround(_homeAt - time().now())));
    if (const auto results = std::dynamic_pointer_cast<ResultsWindow>(openPopups().find("resultsWindow")))
        results->setStartingGameCountdown(seconds > 0 ? std::min(seconds, untilHome) : untilHome);
    constexpr int TIME_TO_JOIN = 6;  // seconds; a winner reads the results first
    if (seconds > 0 && openPopups().isOpen("WinnerWindow"))
        time().restart(std::max(0, seconds - TIME_TO_JOIN), this, &GameEnd::endCelebration);
}

void GameEnd::onContinue() {
    time().cancel(this, &GameEnd::leaveAlone);
    generalView().answerStillInGame("YES", "JOIN_GAME");
}

/// The server may take its time to let the player go to another table.
void GameEnd::onWayChosen() {
    time().cancel(this, &GameEnd::leaveAlone);
}

/// The others play on without a player who has not answered yet: that offer takes its time, too.
void GameEnd::onOtherRoomOffered() {
    if (time().isArmed(this, &GameEnd::leaveAlone)) time().restart(UNANSWERED, this, &GameEnd::leaveAlone);
}

/// Whoever comes back has time to read and answer.
void GameEnd::onAppActivate() {
    if (openPopups().isOpen("resultsWindow")) awaitAnswer();
}

void GameEnd::leaveAlone() {
    const PlayerModel* self = models().table.selfPlayer();
    if (!ScreenState::inGame() || (self && self->playerInGame)) return;
    // In the background the results stay open, and only the seat is given up: others may wait for it.
    if (ScreenState::isBG() && openPopups().isOpen("resultsWindow"))
        return generalView().answerStillInGame("IGNORE", "LEAVE_TABLE");
    closeResultWindow();
    track("Result_AutoLeave", LabelFrom::Ui);
    generalView().send(GeneralViewEvent::LOGOUT_AND_RESET);
}

}  // namespace tilvora
