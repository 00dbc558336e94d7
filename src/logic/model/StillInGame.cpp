/*
 * Asks an idle player whether they are still there, after a delay or at once. The delayed question
 * waits in _question, and whether it is still needed is checked when the time is up.
 */
#include "logic/model/StillInGame.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"
#include "framework/protocol/ParamName.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void StillInGame::askStillInGameWithDelay(const GameModelEvent::Question& question, int delay) {
    // Also leaves a question that is already waiting untouched.
    if (delay <= 0) return;
    _question = question;
    time().restart(delay, this, &StillInGame::askStillInGame);
}

void StillInGame::cancelAsking() {
    time().cancel(this, &StillInGame::askStillInGame);
}

void StillInGame::askStillInGame() {
    const PlayerModel* self = models().table.selfPlayer();
    // By now the player may have left, joined or begun to play, which makes the question
    // pointless.
    if (!self || self->playerInGame || self->playerIsActive || _game.isGameProgressStatus()) return;
    ask(_question);
}

void StillInGame::askWhetherAway() {
    ask({.ignoreAction = "BACK_TO_LOBBY"});
}

void StillInGame::askWhetherToPlay() {
    if (ScreenState::isBackground) return;
    // The exchange clears the flag, so the ended game is told once. The background check comes
    // first, or the news would be lost unseen.
    _game.send(GameModelEvent::STILL_IN_GAME_POPUP, {.ignoreAction = "LEAVE_TABLE",
                                                     .yesAction = "JOIN_GAME",
                                                     .visibleTime = LONGEST,
                                                     .isGameOver = std::exchange(isEndUntold, false)});
}

void StillInGame::ask(GameModelEvent::Question question) {
    const PlayerModel* self = models().table.selfPlayer();
    if (!self || !self->playerIsSitting || _game.gameStatus == GameStatus::NO_GAME || ScreenState::isBackground) return;
    // A question of 90 seconds is cut to 60.
    question.visibleTime = std::min(question.visibleTime, LONGEST);
    _game.send(GameModelEvent::STILL_IN_GAME_POPUP, question);
}

}  // namespace tilvora
