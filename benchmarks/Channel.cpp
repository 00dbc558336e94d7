#include "base/Clock.h"
#include "base/Platform.h"
#include "base/Xml.h"
#include "benchmarks/Figure.h"
#include "framework/protocol/CryptoSymetricProvider.h"
#include "framework/protocol/FrameReader.h"
#include "framework/protocol/MessageParser.h"
#include "localserver/Accounts.h"
#include "localserver/LocalKeys.h"
#include "localserver/Rooms.h"
#include "localserver/game/GameServer.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"

using namespace tilvora;

namespace {

/// A view of a full table, as it comes from the server.
MethodObject largeMessage() {
    std::string tiles;
    for (int i = 0; i < 100; ++i) {
        tiles += std::to_string(i % 52 + 1) + ",1," + std::to_string(i % 22) + "/" + std::to_string(i / 22) + ";";
    }
    return {"GetTableView", {{"Result", "OK"}, {"TableSets", tiles}, {"Tiles", tiles}, {"PlayerIDs", "1,2,3,4,"}}};
}

}  // namespace

/// From received bytes to a typed message, beside what the cipher and the XML reader alone need.
FIGURE(message_ratio, "x") {
    const ScriptedPlatform platform;
    const CryptoSymetricProvider cipher;
    const std::string hex = cipher.encrypt(MessageParser::getReply(largeMessage()));
    const std::string frame = frameOf(hex);
    const double least = nanosecondsFor([&] { (void)parseXml(std::string_view(cipher.decrypt(hex)->c_str())); });
    const double whole = nanosecondsFor([&] {
        FrameReader frames;
        frames.add(frame);
        (void)MessageParser::parseMessage(*cipher.decrypt(*frames.next()));
    });
    return whole / least;
}

/// A connection with its key exchange, after the one before was lost; both sides of it.
FIGURE(reconnect_ms, "ms") {
    ScriptedPlatform platform;
    localserver::Accounts accounts;
    localserver::Rooms rooms;
    localserver::GameServer games(accounts, rooms, {.key = localserver::routerKey()});
    const auto port = Network::current().listen(7700, games.server());
    LogicManager& logic = LogicManager::instance();
    logic.init();
    logic.protocol().init({.logicURL = "127.0.0.1", .logicPort = 7700, .routerKeys = std::vector<std::string>{}},
                          &logic.recovery);
    const double seconds = medianSeconds(
        21, [&] { logic.protocol().disconnect(); },
        [&] {
            logic.protocol().connect();
            platform.clock().advance(0.1);
            if (!logic.protocol().isConnected()) throw std::runtime_error("There is no connection");
        });
    Singles::takeDown();
    return seconds * 1000;
}
