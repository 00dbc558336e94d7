/*
 * Checks when the server program may quit, by opening and closing connections on the port that
 * stands for running games. The loop should quit only when the last connection is gone and the
 * function given to leaveWithTheLast says that nobody is playing. Time comes from a scripted
 * clock, so minutes of waiting pass at once, and moving the clock also lets the loop do its work.
 */
#include "localserver/OpenGames.h"

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Loop.h"
#include "base/Platform.h"
#include "base/Socket.h"
#include "localserver/Servers.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora::localserver {
namespace {

TEST(OpenGamesTest, TheServersStayUntilTheLastGameHasEnded) {
    const ScriptedPlatform platform;
    OpenGames games(7703);
    // Nobody is ever playing here, so the connections alone decide.
    games.leaveWithTheLast([] { return false; });
    const auto stay = [&platform] {
        platform.clock().advance(5);
        return !loop().isQuitting();
    };
    struct Player : Owner {
    } ann, bob;
    Socket first(&ann, {}), second(&bob, {});
    for (Socket* game : {&first, &second}) game->connect("localhost", 7703);
    EXPECT_TRUE(stay());
    first.close();
    EXPECT_TRUE(stay());
    second.close();
    EXPECT_FALSE(stay());
}

/// Closing the game is no way out of one that is about to be lost, and no end of one that is about to be won.
TEST(OpenGamesTest, WhoClosesARunningGameFindsItForMinutesAndHasLeftItThen) {
    const ScriptedPlatform platform;
    Servers servers;
    OpenGames games(7703);
    games.leaveWithTheLast([&] { return servers.games.isAnybodyPlaying(); });
    const int id = servers.accounts.open({.userName = "ann"}, "pw").id;
    // Looks the account up again at each use, so that the checks see the stake and balance of that
    // moment.
    const auto account = [&] { return *servers.accounts.withID(id); };
    RawPlayer ann(account());
    Socket line(&ann, {});
    line.connect("localhost", 7703);
    // Each step builds on the one before, from room to table to game, so they are sent in this
    // order with a little time between them.
    const std::pair<const char*, std::vector<MethodParam>> steps[] = {
        {"JoinRoom", {{"CategoryID", 1}}}, {"JoinTable", {{"SeatNumber", 1}}}, {"JoinGame", {}}};
    platform.clock().advance(1);
    ann.login();
    for (const auto& [name, params] : steps) {
        platform.clock().advance(0.1);
        ann.say(name, params);
    }
    platform.clock().advance(10);
    // A stake shows that the game is really running; without it the rest would prove nothing.
    ASSERT_EQ(account().stake, 10);
    // Both connections go: the one that marks an open game and the player's own to the server.
    line.close();
    ann.disconnect();
    platform.clock().advance(120);
    // Two minutes later the game still counts as running, and four minutes after closing it must
    // be over and its stake settled.
    EXPECT_FALSE(loop().isQuitting());
    platform.clock().advance(120);
    EXPECT_TRUE(loop().isQuitting());
    EXPECT_EQ(account().stake, 0);
    EXPECT_EQ(account().balance, 490);
}

}  // namespace
}  // namespace tilvora::localserver
