#include "base/Loose.h"
#include "base/Reachability.h"
#include "base/Time.h"
#include "framework/protocol/FrameReader.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// A router that has one answer to everything.
struct Parrot final : ConnectionHandler {
    Parrot(std::shared_ptr<Peer> itsPeer, std::string itsAnswer)
        : peer(std::move(itsPeer)), answer(std::move(itsAnswer)) {}
    void onData(std::string_view) override { peer->write(answer); }
    std::shared_ptr<Peer> peer;
    std::string answer;
};

TEST_F(GameTest, ARouterThatIsNoneIsGivenUp) {
    const struct {
        const char* name;
        std::string answer;
    } cases[] = {
        {"sends us away", frameOf("RouterError;x=1120;y=busy")},
        {"is in trouble", frameOf("RouterError;x=7;y=")},
        {"talks of other things", frameOf("220 mail service ready")},
        {"never stops", std::string(FrameReader::LIMIT + 1, 'x')},
        {"says nothing", ""},
    };
    for (const auto& c : cases) {
        int connections = 0;
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) {
            ++connections;
            return std::make_unique<Parrot>(std::move(peer), c.answer);
        });
        logic().entry.goToRoom(1);
        const std::string way = wait(120);
        EXPECT_TRUE(way.ends_with("home ")) << c.name << ": " << way;
        EXPECT_LE(connections, 6) << c.name;
        logic().home.navigateToReferencePage();
    }
    servers.gamePort.reset();
}

/// A router that agrees on a key, and has trouble with whatever comes then.
struct TroubledRouter final : Owner, localserver::ChannelListener {
    void onMessage(localserver::GameChannel&, const MethodObject&) override {
        peer->write(frameOf("RouterError;x=7;y="));
    }
    void onClosed(localserver::GameChannel&) override {}
    std::unique_ptr<ConnectionHandler> accept(std::shared_ptr<Peer> itsPeer) {
        ++connections;
        peer = std::move(itsPeer);
        return std::make_unique<localserver::GameChannel>(*this, life(), peer, localserver::routerKey());
    }
    std::shared_ptr<Peer> peer;
    int connections = 0;
};

TEST_F(GameTest, ARouterWhoseTroubleBeginsAfterTheKeyIsGivenUp) {
    const auto plays = [] {};
    const auto leaves = [] { logic().home.goingHome1(); };
    for (void (*go)() : {+plays, +leaves}) {
        ASSERT_TRUE(enterRoom());
        TroubledRouter router;
        servers.gamePort.reset();
        servers.gamePort =
            Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) { return router.accept(std::move(peer)); });
        network().breakAll();
        go();
        const std::string way = wait(200);
        EXPECT_EQ(way.find("home "), way.rfind("home ")) << way;
        EXPECT_LE(router.connections, 10);
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, servers.games.server());
    }
}

TEST_F(GameTest, MessagesComeInPiecesAndCompressed) {
    desktop.platform.network().pieceSize = 7;
    enterRoom();
    logic().protocol().setCommpressionMode();
    desktop.clock().advance(8);
    EXPECT_TRUE(logic().protocol().isCompressionMode);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, InTheClearAGameGoesOnAfterLostConnections) {
    logic().protocol().init({.logicURL = "router", .logicPort = 7700, .encryptMode = false}, &logic().recovery);
    ASSERT_TRUE(enterRoom() && beginGame());
    for (int losses = 1; losses < 4; ++losses) {
        network().breakAll();
        wait(5);
        EXPECT_TRUE(logic().protocol().isConnected() && models().game.isGameProgressStatus()) << losses;
    }
}

TEST_F(GameTest, AConnectionThatStandsIsNotReplacedByALateOne) {
    enterRoom();
    desktop.platform.network().breakAll();
    desktop.clock().advance(1);
    EXPECT_FALSE(logic().protocol().isConnected());
    logic().protocol().connect();
    EXPECT_EQ(wait(10), "game ");  // once
    desktop.platform.network().breakAll();
    desktop.clock().advance(1);
    logic().protocol().disconnect();
    desktop.clock().advance(10);
    EXPECT_FALSE(logic().protocol().isConnected());
}

/// Has two routers in each of two environments. Notes each connect by its second, after "r" or "e" for a change of the
/// router or the environment.
struct Notes : ChannelSupervisor {
    bool admitToRoom() override {
        connects += toText(static_cast<int>(time().now() - begin)) + " ";
        return true;
    }
    bool admitReconnect() override { return true; }
    bool changeServer(NextServer next) override {
        connects += next == NextServer::OtherRouter ? "r" : "e";
        return next == NextServer::OtherRouter || environments++ % 2 == 0;
    }
    void initiateReconnect() override {}
    void leaveRouter() override {}
    std::string connects;
    double begin = time().now();
    int environments = 0;
};

TEST(TCPConnectorTest, AConnectionThatFailsIsMadeAgain) {
    enum Trouble { Refuses, HangsUp, Silent, NoNetwork, Away };
    const struct {
        Way way;
        Trouble trouble;
        const char* connects;
    } cases[] = {
        {Way::ToRoom, Refuses, "0 r0 e0 r0 e2 r2 e2 r2 e7 r7 e7 r7 e12 r12 e12 r12 e15 "},
        {Way::ToRoom, Silent, "0 r5 e10 r15 e20 "},
        {Way::ToGame, Refuses, "0 r0 2 r2 7 r7 12 r12 15 "},
        {Way::ToGame, HangsUp, "0 r0 2 r2 7 r7 12 r12 15 "},
        {Way::ToGame, NoNetwork, "0 11 15 "},
        {Way::InSession, Refuses, "0 2 7 r7 12 r12 17 r17 22 r22 27 r27 30 "},
        {Way::InSession, HangsUp, "0 2 7 r7 12 r12 17 r17 22 r22 27 r27 30 "},
        {Way::InSession, NoNetwork, "0 11 16 r16 21 r21 26 r26 30 "},
        {Way::InSession, Away, "0 10 12 17 r17 22 r22 27 r27 32 r32 37 r37 40 "},
    };
    for (const auto& c : cases) {
        ScriptedPlatform platform;
        Notes notes;
        const auto port = Network::current().listen(c.trouble == Refuses ? 1 : 7700, [](std::shared_ptr<Peer> peer) {
            peer->close();
            return nullptr;
        });
        if (c.trouble == Silent) platform.network().silent = {7700};
        reachability().setNetwork(c.trouble != NoNetwork);
        TCPConnector channel;
        channel.init("router", 7700, {}, &notes);
        channel.connect(c.way);
        platform.clock().advance(0.1);
        ScreenState::isBackground = c.trouble == Away;
        platform.clock().advance(9.9);
        reachability().setNetwork(true);
        if (std::exchange(ScreenState::isBackground, false)) channel.reconnect();
        platform.clock().advance(100);
        EXPECT_EQ(notes.connects, c.connects) << static_cast<int>(c.way) << c.trouble;
    }
}

TEST(TCPConnectorTest, AFloodOfTextsLeavesTheGameItsTurn) {
    struct Reader : Owner {
        void onText() { ++texts; }
        int texts = 0;
    } reader;
    std::string flood;
    for (int i = 0; i < 2000; ++i) flood += frameOf("");
    ScriptedPlatform platform;
    Notes supervisor;
    const auto port = Network::current().listen(
        7700, [&](std::shared_ptr<Peer> peer) { return std::make_unique<Parrot>(std::move(peer), flood); });
    TCPConnector& channel = TCPConnector::instance();
    channel.listen(TCPEvent::MESSAGE_RECIEVED, &reader, &Reader::onText);
    channel.init("router", 7700, {}, &supervisor);
    channel.connect(Way::ToRoom);
    platform.clock().advance(1);
    channel.sendMessage("hello");
    int most = 0;
    for (int turn = 0; turn < 50; ++turn) {
        const int before = reader.texts;
        loop().turn();
        most = std::max(most, reader.texts - before);
    }
    EXPECT_EQ(reader.texts, 2000);
    EXPECT_LE(most, 400);
}

}  // namespace
}  // namespace tilvora
