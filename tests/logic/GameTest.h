#pragma once

#include <gtest/gtest.h>

#include "base/TextTools.h"
#include "tests/TestClient.h"

namespace tilvora {

/// A client at home. Tests of what happens in rooms and games begin here.
struct GameTest : testing::Test, TestClient {
    GameTest() { goHome(); }
};

/// What the server directory says when it is read next: "one two, three" are two environments, of which the first has
/// two routers.
inline void listRouters(TestClient& client, const std::string& environments) {
    std::string directory;
    int id = 0;
    for (const std::string& routers : split(environments, ", ")) {
        directory += "<Env id='" + std::to_string(++id) + "' name='production' active='true'><Servers>";
        int router = 0;
        for (const std::string& address : split(routers, " ")) {
            const std::string name = ++router == 1 ? "Router" : "Router" + std::to_string(router);
            directory += "<Server name='" + name + "' address='" + address + "' port='7700'/>";
        }
        directory += "</Servers></Env>";
    }
    client.servers.community.mishap("UDDI", {.body = "<x>" + directory + "</x>"});
}
inline void useRouters(TestClient& client, const std::string& environments) {
    listRouters(client, environments);
    BasicResourceManager::instance().init();
    client.desktop.clock().advance(1);
}

}  // namespace tilvora
