#include <gmock/gmock.h>

#include "base/Reachability.h"
#include "logic/interface/AppEvents.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

/// The room catalogue, which names the address for a closer look, comes later.
TEST(NetworkTest, ReconnectChecksAtTheStartToo) {
    TestClient client;
    reachability().setNetwork(false);
    client.start();
    client.wait(5);
    client.road.clear();
    client.wish(GeneralViewEvent::TYPE_CHECK_CONNECTION);
    EXPECT_EQ(client.road, "noConnection:UI_logic_noInternet2 ");
}

/// The return closes the window, and home would look sound.
TEST(NetworkTest, WhoComesBackToAnOutageReadsOfItAgain) {
    TestClient client;
    ASSERT_TRUE(client.goHome());
    client.wait(5);
    reachability().setNetwork(false);
    client.network().isUnreachable = true;
    for (int i = 0; i < 2; ++i) {
        client.lookAway(30);
        EXPECT_THAT(client.wait(3), testing::HasSubstr("noConnection")) << i;
    }
}

TEST(NetworkTest, AConnectionThatIsTooSlowIsToldInTime) {
    TestClient client;
    ASSERT_TRUE(client.goHome());
    client.wait(5);
    client.network().latency = 5;  // an answer takes 20 s
    client.wish(GeneralViewEvent::TYPE_CHECK_CONNECTION);
    EXPECT_EQ(client.wait(8.5), "problemWithConnection:UI_CheckInternet ");
}

}  // namespace
}  // namespace tilvora
