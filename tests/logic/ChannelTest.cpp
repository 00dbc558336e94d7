/*
 * Tests how the client's connection to the game server survives routers that refuse, hang up, stay
 * silent, talk nonsense or lose messages. The tests swap the listener on port 7700 for one that
 * misbehaves, break the lines, move the simulated clock on, and then look at the screens passed
 * and at whether the game still runs. Later tests drive TCPConnector alone and fix the second of
 * every attempt. A listener often refers to objects of its test, so it has to be taken down before
 * they go.
 */
#include <gmock/gmock.h>

#include "base/Loose.h"
#include "base/Reachability.h"
#include "base/Time.h"
#include "framework/protocol/FrameReader.h"
#include "tests/localserver/RawPlayer.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// A router that has one answer to everything.
struct Parrot final : ConnectionHandler {
    Parrot(std::shared_ptr<Peer> itsPeer, std::string itsAnswer)
        : peer(std::move(itsPeer)), answer(std::move(itsAnswer)) {}
    // The same bytes go out each time anything arrives, whatever it was. An empty answer makes a
    // router that accepts and then says nothing.
    void onData(std::string_view) override { peer->write(answer); }
    std::shared_ptr<Peer> peer;
    std::string answer;
};

TEST_F(GameTest, ARouterThatIsNoneIsGivenUp) {
    // Three answers are proper frames. The one that never stops is a single byte longer than the
    // reader's limit and has no frame around it, so the reader can't wait for an end that never
    // comes.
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
        // The old listener has to go first: assigning directly would create the new one while the
        // old still holds the port.
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) {
            ++connections;
            return std::make_unique<Parrot>(std::move(peer), c.answer);
        });
        logic().entry.goToRoom(1);
        const std::string way = wait(120);
        // Each kind of trouble must lead back home within 120 seconds, after at most 6
        // connections, so the client neither hangs nor tries forever.
        EXPECT_TRUE(way.ends_with("home ")) << c.name << ": " << way;
        EXPECT_LE(connections, 6) << c.name;
        logic().home.navigateToReferencePage();
    }
    servers.gamePort.reset();
}

TEST_F(GameTest, ARouterThatTakesNoKeyForAWhileCostsNoGame) {
    ASSERT_TRUE(enterRoom() && beginGame());
    for (const char* answer : {"RouterError;x=1120;y=busy", "RouterError;x=7;y=", "220 mail service ready"}) {
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) {
            return std::make_unique<Parrot>(std::move(peer), frameOf(answer));
        });
        // Ten seconds of a useless router, then 9 with the real server. That must suffice to be
        // back in the same game, so the client may neither give up early nor pause too long
        // between its tries.
        wait(10);
        servers.gamePort.reset();
        servers.gamePort = network().listen(7700, servers.games.server());
        wait(9);
        EXPECT_TRUE(models().game.isGameProgressStatus() && logic().protocol().isConnected()) << answer;
    }
}

/// A router that agrees on a key, and has trouble with whatever comes then.
struct TroubledRouter final : Owner, localserver::ChannelListener {
    // Goes straight to the peer, past the channel, so the bytes arrive as they stand even though a
    // key has been agreed on.
    void onMessage(localserver::GameChannel&, const MethodObject&) override { peer->write(answer); }
    void onClosed(localserver::GameChannel&) override {}
    std::unique_ptr<ConnectionHandler> accept(std::shared_ptr<Peer> itsPeer) {
        // Keeps only the latest peer, so an answer goes to the newest connection. The real
        // GameChannel agrees on the key and reports what follows to onMessage().
        ++connections;
        peer = std::move(itsPeer);
        return std::make_unique<localserver::GameChannel>(*this, life(), peer, localserver::routerKey());
    }
    std::string answer = frameOf("RouterError;x=7;y=");
    std::shared_ptr<Peer> peer;
    int connections = 0;
};

TEST_F(GameTest, ARouterWhoseTroubleBeginsAfterTheKeyIsGivenUp) {
    const auto plays = [] {};
    const auto leaves = [] { logic().home.goingHome1(); };
    // The plus turns each lambda into a plain function pointer; two lambdas have different types
    // and could not share the list otherwise.
    for (void (*go)() : {+plays, +leaves}) {
        ASSERT_TRUE(enterRoom());
        TroubledRouter router;
        servers.gamePort.reset();
        servers.gamePort =
            Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) { return router.accept(std::move(peer)); });
        network().breakAll();
        go();
        const std::string way = wait(200);
        // The first and the last "home " are the same, so the player is sent home at most once and
        // not again by a late attempt.
        EXPECT_EQ(way.find("home "), way.rfind("home ")) << way;
        EXPECT_LE(router.connections, 20);
        // The listener refers to `router`, which ends with this round.
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, servers.games.server());
    }
}

TEST_F(GameTest, ARouterThatAgreesOnAKeyAndServesNobodyGivesWayToTheNext) {
    useRouters(*this, "one two");
    std::string troubled = "one";
    TroubledRouter router;
    servers.gamePort.reset();
    servers.gamePort = network().listen(7700, [&, serve = servers.games.server()](std::shared_ptr<Peer> peer) {
        // One listener plays both routers. Which of them is being called shows only in the address
        // that the client uses at this moment.
        const bool isTroubled = BasicResourceManager::instance().logicURL() == troubled;
        return isTroubled ? router.accept(std::move(peer)) : serve(std::move(peer));
    });
    ASSERT_TRUE(enterRoom() && beginGame());
    for (const char* answer : {"", "RouterError;x=7;y="}) {
        // An empty answer must stay without a frame: frameOf("") would send a message with no
        // text, which is not silence.
        router.answer = *answer ? frameOf(answer) : "";
        // Whichever router carries the game becomes the troubled one, and the other is freed in
        // the same step. If the game runs over "two", "one" has to take it over, and in the next
        // round it goes back.
        troubled = BasicResourceManager::instance().logicURL();
        network().breakAll();
        EXPECT_EQ(wait(15).find("home"), std::string::npos);  // one answer is waited for
        EXPECT_TRUE(models().game.isGameProgressStatus() && logic().protocol().isConnected()) << answer;
    }
    // The listener refers to locals of this test, but the servers belong to the fixture and
    // outlive them.
    servers.gamePort.reset();
}

TEST_F(GameTest, ARouterThatRefusesAPlayerGivesWayAtOnce) {
    useRouters(*this, "one two");
    ASSERT_TRUE(enterRoom() && beginGame());
    const std::string busy = BasicResourceManager::instance().logicURL();
    servers.gamePort.reset();
    servers.gamePort = network().listen(
        7700,
        [&busy, serve = servers.games.server()](std::shared_ptr<Peer> peer) -> std::unique_ptr<ConnectionHandler> {
            if (BasicResourceManager::instance().logicURL() != busy) return serve(std::move(peer));
            // This pointer has another type than what `serve` returns, so the lambda states its
            // return type to let both convert.
            return std::make_unique<Parrot>(std::move(peer), frameOf("RouterError;x=1120;y=busy"));
        });
    logic().initiateReconnect();
    // One second leaves no room for a pause: a refusal has to send the client to the other router
    // immediately.
    wait(1);
    EXPECT_TRUE(logic().protocol().canSend());
    servers.gamePort.reset();
}

TEST_F(GameTest, ANewEnvironmentHasAllItsTries) {
    // With "one" always dead, whichever of "two" and "three" is dead too, the remaining one must
    // be reached within 4 seconds. The failure at "one" may not use up the tries of the others.
    for (const char* dead : {"two", "three"}) {
        useRouters(*this, "one, two three");
        network().deadHosts = {"one", dead};
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        EXPECT_TRUE(waitFor(4, [] { return ScreenState::inGame(); })) << dead;
        ASSERT_TRUE(goHome());
    }
}

/// A busy server has time to open a room, and a lost request costs nobody the room.
TEST_F(GameTest, ARoomThatDoesNotOpenIsAskedForAgainInTime) {
    servers.games.ignoreNext(MethodName::JOIN_ROOM);
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    // Shortly before 15 seconds there is still just one login, so a slow server isn't bothered too
    // early. By 20.5 seconds the client has asked again and is in the room.
    wait(14.5);
    EXPECT_EQ(messages(MethodName::LOGIN), 1);
    EXPECT_TRUE(waitFor(6, ScreenState::inGame));
}

TEST_F(GameTest, ARoomWhoseRulesComeFromTheSecondServerOpens) {
    // The first two requests for the rules get no answer. The room still has to open within 25
    // seconds, with a slow network on top.
    for (int i = 0; i < 2; ++i) servers.community.mishap("rooms.ashx/rooms/", {.isSilent = true});
    network().latency = 0.2;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_TRUE(waitFor(25, [] { return ScreenState::inGame(); }));
}

/// The first line of its client carries only what that says, from some moment on.
struct DeafClient : TestClient {
    explicit DeafClient(const localserver::HouseRules& rules) : TestClient({.rules = rules}) {
        servers.gamePort.reset();
        servers.gamePort = network().listen(7700, [this](std::shared_ptr<Peer> peer) {
            // Only the first line looks at `isDeaf`; later ones get `isGood`, which stays false.
            // The client can therefore always recover by connecting anew.
            return serve(std::make_shared<Line>(std::move(peer), lines++ == 0 ? isDeaf : isGood));
        });
    }
    // The listener captures this object but lives in the base class, which is destroyed after the
    // members declared here. Without the reset it could reach `lines` and `serve` when they are
    // gone.
    ~DeafClient() { servers.gamePort.reset(); }
    /// Somebody sits down beside the player.
    void sitDown(localserver::RawPlayer& guest) {
        wait(0.2);
        guest.login();
        wait(0.2);
        // By following the player the guest gets to the same table, so the player has to be in a
        // room already.
        guest.say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
        guest.say("JoinTable", {{"SeatNumber", 3}});
    }

    struct Line final : Peer {
        Line(std::shared_ptr<Peer> itsPeer, const bool& itIsDead) : peer(std::move(itsPeer)), isDead(itIsDead) {}
        void write(std::string_view bytes) override {
            // Drops what the server writes. What the client sends doesn't pass through here, so
            // the server goes on hearing it and sees nothing wrong with the connection.
            if (!isDead) peer->write(bytes);
        }
        void close() override { peer->close(); }
        std::shared_ptr<Peer> peer;
        // A reference, so setting `isDeaf` in the middle of a test silences a line that is already
        // open.
        const bool& isDead;
    };
    bool isDeaf = false;
    const bool isGood = false;
    int lines = 0;
    Server serve = servers.games.server();
};

/// However long they have waited, alone or beside somebody who has yet to join the next game.
TEST(DeafTest, WhoHearsNothingWhileAGameBeginsStillComesToPlayIt) {
    // Robots come one second after the line goes deaf, for example at 46 seconds after a wait of
    // 45, so the game begins unheard. In the third case there are no robots, and the guest's own
    // joining starts it.
    for (const auto& [waited, isAlone] : {std::pair{0.0, true}, {45.0, true}, {5.0, false}}) {
        DeafClient client({.countdown = 5,
                           .turnSeconds = 60,
                           .robotPause = 1,
                           .robots = isAlone ? 2 : 0,
                           .robotWait = waited + 1,
                           .seed = 7});
        ASSERT_TRUE(client.enterRoom());
        localserver::RawPlayer guest(client.servers.accounts.open({.userName = "guest"}, "pw"));
        if (!isAlone) client.sitDown(guest);
        client.wait(waited);
        client.isDeaf = true;
        if (!isAlone) guest.say("JoinGame");
        EXPECT_TRUE(client.waitFor(60, [] { return models().table.isSelfInGame(); })) << waited;
    }
}

/// Also when they haven't heard that they had joined.
TEST(DeafTest, WhoMissesAWholeGameIsAskedBeforeTheyPayForTheNext) {
    for (const bool isSure : {true, false}) {
        DeafClient client({.countdown = 5, .turnSeconds = 60, .seed = 7});
        ASSERT_TRUE(client.enterRoom());
        const auto account = [&] { return client.servers.accounts.member(logic().membershipID); };
        localserver::RawPlayer guest(client.servers.accounts.open({.userName = "guest"}, "pw"));
        client.sitDown(guest);
        // Leaves the game here and joins again once the line is deaf, so the client never hears
        // whether its joining was accepted.
        if (!isSure) logic().leaving.leaveGame();
        client.wait(2);
        client.isDeaf = true;
        if (!isSure) logic().seating.joinGame();
        guest.say("JoinGame");
        // A stake at the service proves that the first game has begun. The guest then leaves,
        // which makes the player the winner, and joins again for another game. In the end the
        // stake must be 0: nothing was paid for a second game before the player was asked.
        ASSERT_TRUE(client.waitFor(20, [&] { return account()->stake > 0; }));
        guest.say("LeaveGame");
        client.wait(1);
        guest.say("JoinGame");
        client.network().isUnreachable = true;  // else the dead connection is noticed too soon for a whole game
        client.wait(35);
        client.network().isUnreachable = false;
        client.wait(24);
        EXPECT_EQ(account()->stake, 0) << isSure;
        EXPECT_THAT(client.road, testing::HasSubstr("UI_game_over_win_last_game")) << isSure;
    }
}

TEST_F(GameTest, MessagesComeInPiecesAndCompressed) {
    // At 7 bytes a piece messages are torn at arbitrary places, and the reader has to put them
    // together. Compression is switched on only after the room is entered, so both kinds pass
    // through one session.
    desktop.platform.network().pieceSize = 7;
    enterRoom();
    logic().protocol().setCommpressionMode();
    desktop.clock().advance(8);
    EXPECT_TRUE(logic().protocol().isCompressionMode);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, InTheClearAGameGoesOnAfterLostConnections) {
    // Replaces the settings before the first connection. Three losses in a row then show that
    // resuming a game doesn't depend on an agreed key.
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
    // The client's own attempt is still due when this one is made by hand. Only one may win, so
    // the game is entered once.
    logic().protocol().connect();
    EXPECT_EQ(wait(10), "game ");  // once
    desktop.platform.network().breakAll();
    desktop.clock().advance(1);
    // Has to cancel the attempt that the break has already planned, or the connection would be
    // back within the 10 seconds.
    logic().protocol().disconnect();
    desktop.clock().advance(10);
    EXPECT_FALSE(logic().protocol().isConnected());
}

/// Has the routers a and b in one environment, c and d in another. Notes each connect with its second.
struct Notes : ChannelSupervisor {
    bool admitToRoom() override {
        // Writes the router and the whole seconds since the start, such as "b5 " for 5.0 to 5.9.
        connects += router + toText(static_cast<int>(time().now() - begin)) + " ";
        return true;
    }
    bool admitReconnect() override { return true; }
    void changeServer(NextServer next) override {
        const bool isFirst = router < "c", stays = next == NextServer::OtherRouter;
        // The first pair is chosen when the client is in it and stays, or is in the other and
        // leaves. From a, another router is b and another environment is c; from d, leaving leads
        // to a.
        router = isFirst == stays ? (router == "a" ? "b" : "a") : (router == "c" ? "d" : "c");
        TCPConnector::instance().changeRouter(router, 7700);
    }
    void initiateReconnect() override {}
    void leaveRouter() override {}
    std::string connects, router = "a";
    // Read when the object is made, so a ScriptedPlatform with its clock must exist before it.
    double begin = time().now();
};

TEST(TCPConnectorTest, AConnectionThatFailsIsMadeAgain) {
    enum Trouble { Refuses, HangsUp, Silent, NoNetwork, Away };
    // On the way to a room a refusal leads through all four routers in the same second, then again
    // after pauses of 2, 5 and 5 seconds, with a last try at 15. In a session the tries go on
    // until 30, and a goodbye gets one try per router. A silent router is left after 5 seconds on
    // the way to a room. After an absence the time counts from the return at 10, so the last try
    // is at 40.
    const struct {
        Way way;
        Trouble trouble;
        const char* connects;
    } cases[] = {
        {Way::ToRoom, Refuses, "a0 b0 c0 d0 a2 b2 c2 d2 a7 b7 c7 d7 a12 b12 c12 d12 a15 "},
        {Way::ToRoom, Silent, "a0 b5 c10 d15 a20 "},
        {Way::ToGame, Refuses, "a0 b0 a2 b2 a7 b7 a12 b12 a15 "},
        {Way::ToGame, HangsUp, "a0 b0 a2 b2 a7 b7 a12 b12 a15 "},
        {Way::ToGame, NoNetwork, "a0 a11 b11 a15 "},
        {Way::ForGoodbye, Refuses, "a0 b0 "},
        {Way::ForGoodbye, Silent, "a0 b5 "},
        {Way::InSession, Refuses, "a0 a2 b2 a7 b7 a12 b12 a17 b17 a22 b22 a27 b27 a30 "},
        {Way::InSession, HangsUp, "a0 a2 b2 a7 b7 a12 b12 a17 b17 a22 b22 a27 b27 a30 "},
        {Way::InSession, Silent, "a0 a10 b18 a31 b39 "},
        {Way::InSession, NoNetwork, "a0 a11 b11 a16 b16 a21 b21 a26 b26 a30 "},
        {Way::InSession, Away, "a0 a10 a12 b12 a17 b17 a22 b22 a27 b27 a32 b32 a37 b37 a40 "},
    };
    for (const auto& c : cases) {
        ScriptedPlatform platform;
        Notes notes;
        // To refuse, it listens on another port, so nobody answers at 7700. Otherwise it accepts
        // and closes at once, unless the port is silenced below.
        const auto port = Network::current().listen(c.trouble == Refuses ? 1 : 7700, [](std::shared_ptr<Peer> peer) {
            peer->close();
            return nullptr;
        });
        if (c.trouble == Silent) platform.network().silent = {7700};
        reachability().setNetwork(c.trouble != NoNetwork);
        TCPConnector channel;
        channel.init("a", 7700, {}, &notes);
        channel.connect(c.way);
        platform.clock().advance(0.1);
        // The first attempt is made in the foreground, and the absence begins a tenth of a second
        // later. With the next 9.9 seconds the trouble ends at exactly 10.
        ScreenState::isBackground = c.trouble == Away;
        platform.clock().advance(9.9);
        reachability().setNetwork(true);
        // Clears the shared flag so that the next case doesn't start in the background, and
        // reconnects only if it was set.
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
    // All 2000 messages go out in a single write, so they are waiting together when the client
    // reads.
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
    // The router answers whatever it hears, so this one message sets off the flood.
    channel.sendMessage("hello");
    int most = 0;
    for (int turn = 0; turn < 50; ++turn) {
        const int before = reader.texts;
        loop().turn();
        most = std::max(most, reader.texts - before);
    }
    EXPECT_EQ(reader.texts, 2000);
    // At 400 a turn the 2000 texts need at least 5 turns, and the loop gets to other work in
    // between.
    EXPECT_LE(most, 400);
}

}  // namespace
}  // namespace tilvora
