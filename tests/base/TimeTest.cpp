/*
 * Drives timers, frame ticks, sleep detection and calendar arithmetic on a scripted platform whose
 * clock the tests move by hand, so that no test waits for real time. Waiter writes a word for each
 * callback into its log, and one expected string then checks both the order and the number of
 * calls. Arming a call does not run it: the clock has to be advanced or the loop turned
 * afterwards. SingleTest uses no platform and checks how single objects are made and taken down.
 */
#include "base/Time.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "base/App.h"
#include "base/Calendar.h"
#include "base/Frames.h"
#include "base/Platform.h"
#include "base/Single.h"

namespace tilvora {
namespace {

struct Waiter : Owner {
    std::string log;
    void say(const std::string& word) { log += word + " "; }
    void sayAway() { say("away"); }
    void sayBack() { say("back"); }
    // The scripted clock starts at 1000, so a call due after 7 seconds reads 1007 and logs 7.
    void sayTime() { log += std::to_string(static_cast<int>(time().now() - 1000)) + " "; }
    void again() {
        log += "again ";
        // Each word adds 6 characters: 6 and 12 are below 15 and arm another call, 18 is not, so
        // it runs three times.
        if (log.size() < 15) time().after(0, this, &Waiter::again);
    }
    void cancelAll() {
        log += "cancel ";
        time().cancel(&Waiter::say);
        time().cancel(&Waiter::cancelAll);
    }
};

struct TimeTest : testing::Test {
    ScriptedPlatform platform;
    TestClock& clock = platform.clock();
};

TEST_F(TimeTest, CallsComeInOrderOfDueTimeThenOfArming) {
    Waiter w;
    time().after(3, &w, &Waiter::say, "c");
    time().after(1, &w, &Waiter::say, "a");
    time().after(1, &w, &Waiter::say, "b");
    time().after(0, &w, &Waiter::say, "now");
    EXPECT_EQ(w.log, "");
    clock.advance(0);
    EXPECT_EQ(w.log, "now ");
    clock.advance(21);
    EXPECT_EQ(w.log, "now a b c ");
}

TEST_F(TimeTest, EachCallRunsAtItsOwnInstant) {
    Waiter w;
    for (const double seconds : {7, 2, 150}) time().after(seconds, &w, &Waiter::sayTime);
    clock.advance(200);
    EXPECT_EQ(w.log, "2 7 150 ");
}

TEST_F(TimeTest, ZeroSecondsIsTheNextTurn) {
    Waiter w;
    time().after(0, &w, &Waiter::again);
    // One turn runs one call; what that call arms for zero seconds waits for a later turn, and
    // advance(0) goes on until nothing is due.
    loop().turn();
    EXPECT_EQ(w.log, "again ");
    clock.advance(0);
    EXPECT_EQ(w.log, "again again again ");
}

TEST_F(TimeTest, AnybodyWhoKnowsTheOperationTakesItBack) {
    Waiter a, b;
    time().after(1, &a, &Waiter::say, "a");
    time().after(1, &b, &Waiter::cancelAll);
    time().after(1, &b, &Waiter::say, "b");  // due in the same turn
    // cancelAll names two other operations, so this call stays and logs 2.
    time().after(2, &b, &Waiter::sayTime);
    clock.advance(3);
    EXPECT_EQ(a.log + b.log, "a cancel 2 ");

    time().after(1, &a, &Waiter::say, "first");
    time().after(1, &a, &Waiter::say, "second");
    // Takes the place of both pending calls of this operation on a, so one word is left.
    time().restart(1, &a, &Waiter::say, "third");
    time().after(1, &b, &Waiter::say, "mine");
    time().cancel(&b);
    a.log.clear();
    b.log.clear();
    clock.advance(1);
    EXPECT_EQ(a.log + b.log, "third ");
}

TEST_F(TimeTest, CallsEndWithTheirOwner) {
    auto w = std::make_unique<Waiter>();
    time().after(1, w.get(), &Waiter::say, "a");
    // The call was armed with a bare pointer, so it has to go with its owner, or advancing would
    // reach a dead object.
    w.reset();
    clock.advance(2);
}

TEST_F(TimeTest, AQuitBeforeTheLoopRunsEndsIt) {
    app().quit(3);
    EXPECT_EQ(loop().run(), 3);
}

TEST_F(TimeTest, FramesTick24TimesASecondWhileShown) {
    struct Counter : Owner {
        int ticks = 0;
        bool isCalled = false;
        void tick() { ++ticks; }
        void call() { isCalled = true; }
    } counter;
    frames().listen(&counter, &Counter::tick);
    clock.advance(1);
    EXPECT_EQ(counter.ticks, 24);
    // Waits in frame time: the 10 seconds after stop() do not count, 0.5 is too early, and 1.1 is
    // past its second.
    frames().after(1, &counter, &Counter::call);
    frames().stop();
    clock.advance(10);
    EXPECT_EQ(counter.ticks, 24);
    frames().start();
    clock.advance(0.5);
    EXPECT_EQ(counter.ticks, 36);
    EXPECT_FALSE(counter.isCalled);
    clock.advance(0.6);
    EXPECT_TRUE(counter.isCalled);
}

TEST_F(TimeTest, Calendar) {
    constexpr int64_t MARCH_7 = 1'709'805'600'000;  // 2024-03-07 10:00
    const Date date = universalDate(MARCH_7);
    EXPECT_EQ(std::to_string(date.year) + "-" + std::to_string(date.month) + "-" + std::to_string(date.day),
              "2024-3-7");
    EXPECT_EQ(fromUniversal(date), MARCH_7);
    // Fields out of range carry over: month 15 is March of the next year, and hour -14 of day 7 is
    // 10 o'clock on day 6.
    EXPECT_EQ(fromUniversal({.year = 2024, .month = 15, .day = 7, .hour = -14}),
              fromUniversal({.year = 2025, .month = 3, .day = 6, .hour = 10}));
    EXPECT_EQ(fromUniversal({.year = 2024, .month = 1, .day = 32}),
              fromUniversal({.year = 2024, .month = 2, .day = 1}));
    clock.setZone(-210);
    EXPECT_EQ(zoneOffset(MARCH_7), "-0330");
    EXPECT_EQ(localDate(MARCH_7).hour, 6);
    EXPECT_EQ(fromLocal(localDate(MARCH_7)), MARCH_7);
    // 47 hours reach the second date after this one but hold only one full span of 24 hours.
    EXPECT_EQ(daysBetween(MARCH_7, MARCH_7 + 47 * 3'600'000), 1);
}

struct Manager : Single<Manager> {
    Manager() : Single("LogicManager") {}
    virtual ~Manager() { ended += "base "; }
    static inline std::string ended;
};
struct GameManager : Manager {
    ~GameManager() override { ended += "game "; }
};
struct Later : Single<Later> {
    Later() : Single("Later") {}
    ~Later() { Manager::ended += "later "; }
};

TEST(SingleTest, ExistsOnceAndIsTakenDownInReverse) {
    Manager::ended.clear();
    GameManager& made = Manager::make<GameManager>();
    EXPECT_EQ(&Manager::instance(), &made);
    Later::instance();
    try {
        Manager second;
        ADD_FAILURE();
    } catch (const std::logic_error& error) {
        EXPECT_STREQ(error.what(), "LogicManager already created");
    }
    Manager::ended.clear();
    // Later was made last and goes first; then the derived destructor runs before its base.
    Singles::takeDown();
    EXPECT_EQ(Manager::ended, "later game base ");
    EXPECT_FALSE(Manager::exists());
}

/// A closed laptop is an absence, though its window was shown all the time.
TEST_F(TimeTest, AMachineThatHasSleptComesBack) {
    Waiter w;
    app().setActive(true);
    app().listen(DEACTIVATED, &w, &Waiter::sayAway);
    app().listen(ACTIVATED, &w, &Waiter::sayBack);
    // Three seconds are too short to count as an absence, 600 are not.
    clock.sleep(3);
    clock.advance(1);
    EXPECT_EQ(w.log, "");
    clock.sleep(600);
    clock.advance(1);
    EXPECT_EQ(w.log, "away back ");
    app().setActive(false);
    clock.sleep(600);
    clock.advance(1);
    EXPECT_EQ(w.log, "away back away ") << "it was minimised before";
}

}  // namespace
}  // namespace tilvora
