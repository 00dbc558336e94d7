#include <gtest/gtest.h>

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

}  // namespace
}  // namespace tilvora
