#include "localserver/OpenGames.h"

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Loop.h"
#include "base/Platform.h"
#include "base/Socket.h"

namespace tilvora::localserver {
namespace {

TEST(OpenGamesTest, TheServersStayUntilTheLastGameHasEnded) {
    const ScriptedPlatform platform;
    OpenGames games(7703);
    games.leaveWithTheLast();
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

}  // namespace
}  // namespace tilvora::localserver
