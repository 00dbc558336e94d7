#include <cstdio>
#include <cstdlib>

#include "benchmarks/Figure.h"
#include "tests/TestClient.h"

using namespace tilvora;

namespace {

/// A player who enters a room, by which they have said that they want to play.
class Player : public TestClient {
public:
    Player() : TestClient({.rules = {.countdown = 10, .turnSeconds = 30, .robots = 2, .seed = 7}}) {
        goHome();
        models().game.listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &Player::onQuestion);
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    }
    void loseConnection(double seconds) {
        network().isUnreachable = true;
        network().breakAll();
        wait(seconds);
        network().isUnreachable = false;
    }
    bool playsUnasked() {
        constexpr double PATIENCE = 60;  // seconds
        return waitFor(PATIENCE, [] { return models().table.isSelfInGame(); }) && !_isAsked;
    }

private:
    void onQuestion(GameModelEvent::Question& question) { _isAsked |= question.yesAction == "JOIN_GAME"; }

    bool _isAsked = false;
};

}  // namespace

/// How many are in a game after one break of 0 to 15 s on the way there or soon after its start, without being asked
/// whether they want to play. With TELL=1 the others are named.
FIGURE(play_after_break_percent, "%") {
    int players = 0, playing = 0;
    for (double moment = 0.5; moment < 22; moment += 0.5) {
        for (const int length : {0, 1, 2, 3, 4, 6, 8, 10, 12, 15}) {
            Player player;
            player.wait(moment);
            player.loseConnection(length);
            const bool plays = player.playsUnasked();
            ++players;
            playing += plays;
            if (!plays && std::getenv("TELL"))
                std::fprintf(stderr, "No game after a break of %d s, %g s after the tap on the room\n", length, moment);
        }
    }
    return 100.0 * playing / players;
}
