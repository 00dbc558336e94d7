/*
 * Takes one client through a table of moments, such as a look away or a home screen left open, and
 * checks which of four kinds of request each moment sets off. The rows share that client and run
 * in the order of the table, so a row starts from what the ones before it have left, and moving a
 * row changes what it tests.
 */
#include <gtest/gtest.h>

#include "logic/community/CommunityManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

/// Prices and coins that others may change are asked for where they matter, and once for moments that come together.
TEST(RenewalTest, AsksWhenItsTableSays) {
    const struct {
        const char* when;
        void (*happens)(TestClient&);
        const char* asked;
    } moments[] = {
        {"home is seen again", [](TestClient& client) { client.lookAway(20); }, "packages coins "},
        {"and at once again", [](TestClient& client) { client.lookAway(3); }, "coins "},
        {"home stays open", [](TestClient& client) { client.wait(300); }, "coins "},
        {"after ten minutes", [](TestClient& client) { client.lookAway(400); }, "packages rooms coins "},
        {"home has just been seen", [](TestClient& client) { client.wait(10); }, ""},
        {"a room and its countdown", [](TestClient& client) { EXPECT_TRUE(client.awaitCountdown()); }, "rooms things "},
    };
    TestClient client;
    ASSERT_TRUE(client.goHome());
    client.wait(12);
    const std::string profile = "playerInfo/" + CommunityManager::instance().userID;
    const std::pair<const char*, std::string> kept[] = {
        {"packages ", "Products/"}, {"rooms ", "roomTypes"}, {"things ", "ashx/products"}, {"coins ", profile}};
    for (const auto& moment : moments) {
        std::vector<int> before;
        for (const auto& [name, call] : kept) before.push_back(client.callsTo(call));
        moment.happens(client);
        client.wait(2);
        std::string asked;
        for (size_t i = 0; i < std::size(kept); ++i) {
            // Adds a word per call, in the order of kept and not of sending. Two calls for rooms
            // and one for coins would give "rooms rooms coins ", so a request that is sent twice
            // fails as well.
            for (int calls = client.callsTo(kept[i].second) - before[i]; calls > 0; --calls) asked += kept[i].first;
        }
        EXPECT_EQ(asked, moment.asked) << moment.when;
    }
}

}  // namespace
}  // namespace tilvora
