#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

namespace GameModelEvent {

/// Asks the player whether they are still there. The actions are what each answer does.
struct Question {
    std::string ignoreAction, yesAction;
    int visibleTime = 9;      // seconds
    bool isGameOver = false;  // a game of theirs that ended unseen, which they are told first
};
inline constexpr EventType<Question> STILL_IN_GAME_POPUP{"gameStillInGamePopup"};
/// The player moved tiles, ended their turn or wants the next game, which answers the question.
inline constexpr EventType<> PLAYER_IS_THERE{"gamePlayerIsThere"};

}  // namespace GameModelEvent

class GameModel;

/// Asks a player who sits at the table but does nothing whether they are still there.
class StillInGame : public Owner {
public:
    static constexpr int LONGEST = 60;  // seconds that a question is shown; then others may have the seat

    explicit StillInGame(GameModel& game) : _game(game) {}

    /// Later, unless the player joins the game meanwhile. 0 seconds is never.
    void askStillInGameWithDelay(const GameModelEvent::Question& question, int delay);
    void cancelAsking();
    /// The player lost two turns in a row to the clock: asks at once, also in a running game.
    void askWhetherAway();
    /// The player sits there, but has not asked for the next game: asks at once.
    void askWhetherToPlay();
    /// Their game has ended without them, and they have yet to read that: at the table, or at home.
    bool isEndUntold = false;

private:
    void askStillInGame();
    void ask(GameModelEvent::Question question);

    GameModel& _game;
    GameModelEvent::Question _question;
};

}  // namespace tilvora
