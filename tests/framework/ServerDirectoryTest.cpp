/*
 * Checks how ServerDirectory picks a starting environment, moves on to others and takes turns
 * among the routers of each. A helper writes the directory's XML from a short text, and the tests
 * then call the switching methods again and again, collecting the addresses into one string or
 * set. Each call moves the directory on, so the order of calls is part of what is tested.
 */
#include "base/Xml.h"
#include "framework/resources/ServerDirectory.h"

#include <gtest/gtest.h>

#include <set>

#include "base/TextTools.h"

namespace tilvora {
namespace {

/// "1 production" is an environment with routers r1 and s1; "-" before it: not active, "*": for VIPs.
Xml directory(const std::string& environments) {
    Xml xml("x");
    for (std::string words : split(environments, "; ")) {
        // The mark is cut off before the words are split, so that it does not become part of the
        // id.
        const bool isOff = words[0] == '-', isVip = words[0] == '*';
        if (isOff || isVip) words.erase(0, 1);
        const std::vector<std::string> parts = split(words, " ");
        Xml env = xml.add("Env");
        env.set("id", parts[0]).set("name", parts[1]).set("active", isOff ? "no" : "yes").set("vip", toText(isVip));
        Xml servers = env.add("Servers");
        // For id 1 this gives r1 with port 71. The second router has no port, and the third has no
        // address and must not turn up in any rotation.
        servers.add("Server").set("name", "Router").set("address", "r" + parts[0]).set("port", "7" + parts[0]);
        servers.add("Server").set("name", "Router2").set("address", "s" + parts[0]);
        servers.add("Server").set("name", "Router3");
        servers.add("Server").set("name", "WebSite").set("address", "w" + parts[0]);
    }
    return xml;
}

// In the first case only environment 2 follows 1: "Production_B" counts as production, while the
// VIP, the staging and the inactive environments are left out. A start among the VIPs is followed
// by VIPs only, as 3 by 7.
TEST(ServerDirectoryTest, ChoosesEnvironmentsOfOneKind) {
    const struct {
        const char *environments, *start, *road;  // the start's addresses, then the environments in order
    } cases[] = {
        {"1 production; 2 Production_B; *3 production; 4 staging; -6 production", "1", "r1:71 w1 2"},
        {"1 production; *3 production; *7 production", "3", "r3:73 w3 7"},
        {"5 a; *19 b; 1 production; 9 c", "5", "r5:75 w5 19 1"},
        {"-1 production; 2 production", "1", ":0  2"},  // without the start, the others still stand by
    };
    for (const auto& c : cases) {
        ServerDirectory servers;
        servers.parse(directory(c.environments), c.start, 2);
        // The start's addresses are read first, because the loop below switches away from them. If
        // the start is inactive they are empty and the port is 0.
        std::string road = servers.logicURL() + ":" + std::to_string(servers.logicPort()) + " " + servers.restURL();
        // "-1" says that no further environment is left.
        for (std::string next = servers.switchToOtherEnv(); next != "-1"; next = servers.switchToOtherEnv()) {
            road += " " + next;
        }
        EXPECT_EQ(road, c.road) << c.environments;
    }
}

/// Also in the rounds that follow when no environment has worked: each goes on with its next router.
TEST(ServerDirectoryTest, RoutersComeInTurn) {
    ServerDirectory servers;
    servers.parse(directory("1 production; 2 production"), "1", 2);
    std::string road = servers.logicURL();
    for (int failure = 1; failure < 8; ++failure) {
        // Every third failure changes the environment before the router. After "-1" the directory
        // is back at environment 1 and goes on with s1, because r1 was the last one used there.
        if (failure % 3 == 0) road += " " + servers.switchToOtherEnv() + ":";
        servers.switchToOtherRouter();
        road += " " + servers.logicURL();
    }
    // s2 is written as r2 because the test leaves open which router of environment 2 comes first;
    // those of environment 1 must come in strict turn.
    EXPECT_EQ(replaceAll(road, "s2", "r2"), "r1 s1 r1 2: r2 r2 r2 -1: s1 r1");
    EXPECT_EQ(servers.logicPort(), 71);
}

/// Also when the directory is read anew, which may know it or not.
TEST(ServerDirectoryTest, WhatTheServerNamesStaysKnown) {
    ServerDirectory servers;
    servers.parse(directory("1 production; 2 production"), "1", 2);
    servers.setRouter("named");
    const auto round = [&] {
        std::set<std::string> routers;
        // Four switches are enough to pass all routers, of which there are three at most. The set
        // sorts them, so a round tells which ones take part and not their order.
        for (int i = 0; i < 4; ++i) servers.switchToOtherRouter(), routers.insert(servers.logicURL());
        return join({routers.begin(), routers.end()}, " ");
    };
    EXPECT_EQ(round(), "named r1 s1");
    Xml moved("x");
    Xml env = moved.add("Env").set("id", "1").set("name", "production").set("active", "yes");
    env.add("Servers").add("Server").set("name", "Router").set("address", "moved").set("port", "99");
    // The new directory replaces r1 and s1 by moved, while the router named by setRouter() stays
    // in the rotation.
    servers.renewRouters(moved, 2);
    EXPECT_TRUE(servers.logicURL() == "moved" || servers.logicURL() == "named") << servers.logicURL();
    EXPECT_EQ(round(), "moved named");
    // Port 99 is expected whichever of the two routers is current.
    EXPECT_EQ(servers.logicPort(), 99);
}

}  // namespace
}  // namespace tilvora
