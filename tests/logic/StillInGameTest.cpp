/*
 * Tests when a player who has not joined the coming game is asked whether they still play. A
 * question is scheduled, something happens just before it is due, and `asked` then holds the
 * question or nothing. Time is moved by hand, and taken() empties `asked` between the steps.
 */
#include "logic/model/StillInGame.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

/// A player who sits at the table and has not joined the game that is about to start.
struct StillInGameTest : ModelTest {
    StillInGameTest() {
        seat(1).updateAllProperties({.playerID = "7", .membershipID = "ann"});
        game().gameStatus = GameStatus::PENDING;
        game().listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &StillInGameTest::onQuestion);
    }
    void onQuestion(GameModelEvent::Question& question) {
        asked += question.yesAction + " or " + question.ignoreAction;
        shown = question.visibleTime;
    }
    static void schedule(const char* yes, int delay = 25) {
        game().stillInGame.askStillInGameWithDelay({.ignoreAction = "leave", .yesAction = yes, .visibleTime = 10'000},
                                                   delay);
    }

    int shown = 0;  // seconds
};

TEST_F(StillInGameTest, OnlyWhoLetsTheGameBeginWithoutThemIsAsked) {
    const struct {
        const char* meanwhile;
        void (*happens)();
        const char* asked;
    } cases[] = {
        {"nothing", [] {}, "join or leave"},
        {"the player joins", [] { seat(1).updateJoinGame(true); }, ""},
        {"the game begins without them", [] { game().gameStatus = GameStatus::PROGRESS; }, ""},
        {"no game comes", [] { game().gameStatus = GameStatus::NO_GAME; }, ""},
        {"the player wishes something else", [] { game().stillInGame.cancelAsking(); }, ""},
        {"the player looks away", [] { ScreenState::isBackground = true; }, ""},
        {"another question takes its place", [] { schedule("later"); }, ""},
        {"a delay of nothing asks nothing", [] { schedule("never", 0); }, "join or leave"},
    };
    for (const auto& c : cases) {
        seat(1).updateAllProperties({.playerID = "7", .membershipID = "ann"});
        game().gameStatus = GameStatus::PENDING;
        ScreenState::isBackground = false;
        schedule("join");
        // The question is due at 25 seconds: things happen at 24, and the look comes at 26. A
        // question scheduled at 24 is due at 49, too late to be seen here, while one with a delay
        // of 0 leaves the first in place.
        platform.clock().advance(24);
        taken();
        c.happens();
        platform.clock().advance(2);
        EXPECT_EQ(taken(), c.asked) << c.meanwhile;
    }
    // schedule wishes for 10'000, but the question arrives with 60.
    EXPECT_EQ(shown, 60);
}

}  // namespace
}  // namespace tilvora
