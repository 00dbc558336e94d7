/*
 * Adds a listener to the test framework that prints the running client's state after a failed
 * check. It reads TestClient::running, so it stays silent when no client has started or the last
 * one has ended.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <ranges>

#include "tests/TestClient.h"

namespace tilvora {
namespace {

/// Says below each failure where the player is, and what led there.
class StuckPlayer final : public testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {
        const TestClient* client = TestClient::running;
        if (!result.failed() || !client) return;
        std::string heard;
        // Walks back from the newest message but inserts each in front, so the last eight read
        // oldest first.
        for (const MethodObject& message : client->servers.games.heard() | std::views::reverse | std::views::take(8))
            heard.insert(0, " " + message.methodName);
        std::fprintf(stderr, "The player is at \"%s\", %s, %s, game \"%s\".\nSeen: %s\nThe game server heard:%s\n",
                     ScreenState::currentScreen().c_str(), models().table.isSelfPlayer() ? "seated" : "without a seat",
                     logic().protocol().canSend() ? "connected" : "not connected", models().game.gameStatus.c_str(),
                     client->road.c_str(), heard.c_str());
    }
};

// Initialising this constant registers the listener before main runs; the framework then owns it
// and deletes it.
const bool IS_LISTENING = (testing::UnitTest::GetInstance()->listeners().Append(new StuckPlayer), true);

}  // namespace
}  // namespace tilvora
