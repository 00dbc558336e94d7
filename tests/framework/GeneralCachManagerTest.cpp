/*
 * Checks the local store of keyed values, and the memory of a player's last game that ScreenState
 * keeps in it. Time comes from a scripted platform, so days pass at once and ages are exact.
 * Singles::takeDown() plays the end of the program: the next call of cache() makes a new instance,
 * which knows only what was stored. ScreenState has static state of its own and needs its own
 * reset() beside it.
 */
#include "framework/GeneralCachManager.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/Files.h"
#include "base/Platform.h"
#include "framework/ScreenState.h"

namespace tilvora {
namespace {

// In milliseconds, while the clock's advance() takes seconds; hence the division by 1000.0 in the
// tests.
constexpr int64_t HOUR = 3'600'000;

struct CacheTest : testing::Test {
    // The body runs before the members go, so the singles still have the platform while they are
    // taken down.
    ~CacheTest() override {
        Singles::takeDown();
        ScreenState::reset();
    }
    // Asks for the instance each time, because a reference kept over takeDown() would point to the
    // old one.
    static GeneralCachManager& cache() { return GeneralCachManager::instance(); }

    ScriptedPlatform platform;
};

TEST_F(CacheTest, TheDayIsTheLocalOne) {
    // Two hours ahead, in minutes: 23:30 becomes 1:30 on the 1st of February. Months count from 0,
    // so February is 1.
    platform.clock().setZone(120);
    platform.clock().setWall(1'769'902'200'000);  // the 31st of January 2026, 23:30 universal time
    EXPECT_EQ(GeneralCachManager::getNowDateObj(), (Value::Record{{"day", 1}, {"month", 1}, {"year", 2026}}));

    const struct {
        // The difference counts 30 days to a month and 360 to a year: from the 31st of January it
        // is 30 + 1 - 31 = 0, from the 30th it is 1. A day in the future would give -1 and counts
        // as 0.
        int day, month, year, days;
    } cases[] = {{1, 1, 2026, 0},  {31, 0, 2026, 0},  {30, 0, 2026, 1},
                 {1, 0, 2026, 30}, {1, 1, 2025, 360}, {2, 1, 2026, 0}};
    for (const auto& c : cases) {
        const Value then = Value::Record{{"day", c.day}, {"month", c.month}, {"year", c.year}};
        EXPECT_EQ(GeneralCachManager::calcDayDiff(then), c.days) << c.day << "." << c.month;
    }
    EXPECT_EQ(GeneralCachManager::calcDayDiff("unreadable"), 0);
}

TEST_F(CacheTest, EntriesKnowTheirAge) {
    // An entry without a value is still an entry.
    cache().setValue({}, "nothing");
    EXPECT_TRUE(cache().valueExists("nothing"));
    cache().setValue("false", "text");
    // A text is true when it is not empty, whatever it says.
    EXPECT_TRUE(cache().getBooleanValueByKey("text"));
    EXPECT_EQ(cache().getDateValueByKey("text"), std::nullopt);
    platform.clock().advance(23 * HOUR / 1000.0);
    EXPECT_TRUE(cache().isValid(1, "text"));
    platform.clock().advance(2 * HOUR / 1000.0);
    EXPECT_FALSE(cache().isValid(1, "text"));
    // An age limit of 0 days means no limit; the entry is 25 hours old here.
    EXPECT_TRUE(cache().isValid(0, "text"));
}

TEST_F(CacheTest, WhatAFullDiskRefusesCountsForThisRun) {
    const std::string obstacle = files().storageDirectory() + "/localInfo1.store.new";
    // A directory in the place of the file to be written makes each attempt to store fail.
    std::filesystem::create_directories(obstacle);
    for (const char* key : {"first", "later"}) {
        cache().setValue(1, key);
        platform.clock().advance(0);
        EXPECT_TRUE(cache().valueExists(key)) << key;
    }
    EXPECT_FALSE(cache().isSound());
    std::filesystem::remove(obstacle);
    // No time passes before takeDown(), so this entry must not depend on a later clock step. The
    // two refused before have to reach the disk along with it.
    cache().setValue(1, "last");
    Singles::takeDown();
    for (const char* key : {"first", "later", "last"}) EXPECT_TRUE(cache().valueExists(key)) << key;
}

TEST_F(CacheTest, UserIdsAreComparedWhole) {
    cache().saveUserId("1234");
    // "12" is the beginning of "1234", so a plain search in the joined list would wrongly find it.
    EXPECT_EQ(cache().saveUserId("12"), "1234,12");
    EXPECT_EQ(cache().saveUserId("1234"), "1234,12");
}

TEST_F(CacheTest, EachPlayersLastGameSurvivesARestartAndIsForgottenAfterADay) {
    // Stands for a restart of the program followed by the login of a player.
    const auto log = [](const char* player) {
        Singles::takeDown();
        ScreenState::reset();
        ScreenState::retrieveLastInGamePresenceInTheLast(player);
    };
    log("ann");
    ScreenState::markLastInGamePresence();
    ScreenState::noteMeld(5);
    platform.clock().advance(100);
    log("bob");
    EXPECT_FALSE(ScreenState::wasLastInGamePresenceInTheLast());
    ScreenState::markLastInGamePresence();
    // Clears bob's entry only; ann's must outlive it.
    ScreenState::resetLastInGamePresence();
    log("ann");
    // Exactly 100 s have passed since ann's mark, and the limit itself still counts.
    EXPECT_TRUE(ScreenState::wasLastInGamePresenceInTheLast(100));
    EXPECT_FALSE(ScreenState::wasLastInGamePresenceInTheLast(99));
    EXPECT_EQ(ScreenState::meldedIn(), 5);
    platform.clock().advance(25 * 60 * 60);
    log("bob");
    ScreenState::markLastInGamePresence();
    // Only bob's entry is left: ann's is older than a day and was dropped on the way.
    EXPECT_EQ(cache().getValueByKey("lastInGame").get<Value::Record>()->size(), 1u);
}

/// The program was updated in the middle of a game.
TEST_F(CacheTest, TheLastGameOfAnOlderVersionIsThatOfTheNextPlayer) {
    // A bare moment in place of a record by player. The first player to ask takes it over, and
    // after the reset it must not come back.
    cache().setValue(Moment{wallClock()}, "lastInGame");
    ScreenState::retrieveLastInGamePresenceInTheLast("ann");
    EXPECT_TRUE(ScreenState::wasLastInGamePresenceInTheLast());
    ScreenState::resetLastInGamePresence();
    ScreenState::retrieveLastInGamePresenceInTheLast("ann");
    EXPECT_FALSE(ScreenState::wasLastInGamePresenceInTheLast());
}

}  // namespace
}  // namespace tilvora
