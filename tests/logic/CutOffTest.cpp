/*
 * Plays a client against a game server in the same process and disturbs the network around the
 * moment when a countdown turns into a game. The tests cut, silence or slow the connection, let
 * scripted time pass, mostly restore the network, and then compare what the player sees with what
 * the server's accounts say. The state read through models(), logic() and ScreenState is global,
 * so each case builds its own client. The waits are tuned to the countdown in the rules; changing
 * one number can move the disturbance to the wrong side of the start.
 */
#include "framework/protocol/MethodName.h"
#include "logic/interface/AppEvents.h"
#include "tests/logic/GameTest.h"

/// Games that are counted down while nothing is heard of the server, or only late.
namespace tilvora {
namespace {

/// A router that takes connections, and says nothing.
struct SilentRouter final : ConnectionHandler {
    // Holding the peer keeps it alive for as long as this handler lives.
    explicit SilentRouter(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}
    void onData(std::string_view) override {}
    std::shared_ptr<Peer> peer;
};

TEST(CutOffTest, ACountdownThatLedToNoGameLeavesNobodySeated) {
    for (const bool isAccepted : {false, true}) {
        TestClient client({.rules = {.countdown = 150, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        client.network().silenceAll();  // the server does not notice
        client.network().isUnreachable = !isAccepted;
        if (isAccepted) {
            // The old listener must go first: the assignment alone would open the new one while
            // the old one still held the port.
            client.servers.gamePort.reset();
            client.servers.gamePort = Network::current().listen(
                7700, [](std::shared_ptr<Peer> peer) { return std::make_unique<SilentRouter>(std::move(peer)); });
        }
        client.wait(80);
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
        client.network().isUnreachable = false;
        client.servers.gamePort.reset();
        client.servers.gamePort = Network::current().listen(7700, client.servers.games.server());
        // The two waits make 140 s, less than the countdown of 150 s, so the seat is given up
        // before a game could begin. One LOGOUT is counted, and the balance is still 500.
        client.wait(60);
        EXPECT_EQ(client.messages(MethodName::LOGOUT), 1) << isAccepted;
        EXPECT_EQ(models().game.account.userBalance, 500);
    }
}

/// The server forgets the session some minutes after the connection has closed.
TEST(CutOffTest, WhoIsThrownOutOfAGameWhileAwayPaysForNoOther) {
    for (const double away : {60.0, 600.0}) {
        TestClient client({.rules = {.countdown = 10, .turnSeconds = 5, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        client.network().silenceAll();
        client.lookAway(away);
        client.wait(40);
        // 490 is 10 below the 500 that the test above finds when no game was played, so one game
        // was paid for and no second.
        EXPECT_EQ(client.servers.accounts.member(logic().membershipID)->balance, 490) << away;
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << away;
    }
}

TEST(CutOffTest, AfterAShortBreakThePlayerIsInTheNextGameUnasked) {
    // With robots after 1 s and a countdown of 10 s, the start falls at about 11 s: the first
    // break ends before it, the third spans it from 10.5 to 13.5 s. In the last two rows the
    // robots arrive during the break.
    const struct {
        double othersCome, begins, lasts;  // seconds
    } breaks[] = {{1, 3, 3}, {1, 8, 3}, {1, 10.5, 3}, {12, 8, 9}, {16, 12, 15}};
    for (const auto& [othersCome, begins, lasts] : breaks) {
        TestClient client(
            {.rules = {.countdown = 10, .turnSeconds = 30, .robots = 2, .robotWait = othersCome, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        client.wait(begins);
        // Set before the connections are broken, so that an immediate new attempt fails as well.
        client.network().isUnreachable = true;
        client.network().breakAll();
        client.wait(lasts);
        client.network().isUnreachable = false;
        EXPECT_TRUE(client.waitFor(50, [] { return models().table.isSelfInGame(); })) << begins << " " << lasts;
    }
}

/// The server begins without whoever has no connection just then.
TEST(CutOffTest, WhoIsBackJustBeforeAGameBeginsPlaysIt) {
    for (const double before : {2.5, 2.8, 3.1}) {  // seconds; a new connection would come 2 s after the return
        TestClient client({.delay = 0.2, .rules = {.countdown = 8, .turnSeconds = 60, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        // silence() is negative until the start, so its negation is the time left. With 8 s left
        // and before = 2.5, this waits 4.5 s; the second away leaves 2.5 s, and the last wait ends
        // 0.5 s after the start.
        client.wait(-logic().seating.silence() - before - 1);
        client.lookAway(1);
        client.wait(before + 0.5);
        EXPECT_TRUE(models().table.isSelfInGame()) << before;
    }
}

// A stake above 0 shows that the server has begun the game. The loop advances by only 0.01 s at a
// time, so that the break comes before the news has reached the client.
TEST(CutOffTest, AGameThatBeganWhileTheConnectionBrokeIsFoundByTheNextStart) {
    TestClient client;
    ASSERT_TRUE(client.awaitCountdown());
    while (client.servers.accounts.member(logic().membershipID)->stake == 0) client.desktop.clock().advance(0.01);
    client.network().breakAll();  // the news of the start gets lost
    ASSERT_TRUE(client.waitFor(10, [] { return models().table.isSelfInGame(); }));
    EXPECT_TRUE(ScreenState::wasLastInGamePresenceInTheLast());
}

/// The server has put the player out of it.
TEST(CutOffTest, AGameThatBeganAndEndedUnseenIsNotLookedForAgain) {
    TestClient client;
    ASSERT_TRUE(client.awaitCountdown());
    app().setActive(false);
    ASSERT_TRUE(client.waitFor(10, [] { return models().table.isSelfInGame(); }));
    // The event is handed straight to the logic, as a forced departure of the player's own id.
    // Seat 2 must be taken, since its player is dereferenced for the result.
    logic().handleServerEvent({.methodName = "LeaveGame",
                               .departure = {.fromGame = models().game.playerID, .isForced = true},
                               .result = {.ids = {models().table.getPlayerBySeat(2)->playerID}, .scores = {"9"}}});
    EXPECT_FALSE(ScreenState::wasLastInGamePresenceInTheLast());
}

TEST(CutOffTest, AGameThatBeganMeanwhileIsToldOfAndLeadsBack) {
    const std::pair<const char*, void (*)()> cases[] = {{"waits", [] {}},
                                                        {"goes home", [] { logic().home.goingHome1(); }},
                                                        {"changes rooms", [] { logic().entry.changeRoom(1); }}};
    for (const auto& [name, act] : cases) {
        TestClient client({.rules = {.countdown = 20, .turnSeconds = 60, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        client.network().silenceAll();
        client.network().isUnreachable = true;
        act();
        // Outlasts the countdown of 20 s, so the game begins while the client can hear nothing of
        // it.
        client.wait(60);
        client.network().isUnreachable = false;
        EXPECT_NE(client.wait(30).find("UI_GameRunsOn"), std::string::npos) << name;
        ASSERT_TRUE(client.enterRoom());
        EXPECT_TRUE(models().table.isSelfInGame()) << name;
    }
}

/// They chose the other room at home, or still at the table.
TEST(CutOffTest, WhoIsLedToThatGameInPlaceOfAnotherRoomReadsWhy) {
    for (const bool isHome : {true, false}) {
        TestClient client({.rules = {.countdown = 10, .turnSeconds = 60, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        client.wait(5);
        // By the time the silence is lifted, 15 s have passed for the player at home and 11 s for
        // the one at the table, both more than the countdown of 10 s.
        client.network().silenceAll();
        client.network().silent = {7700};
        if (isHome) {
            logic().home.goingHome1();
            client.wait(4);
        }
        client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 13});
        client.wait(6);
        client.network().silent.clear();
        EXPECT_EQ(client.wait(15), "game tooltip:UI_GameRunsOn ") << isHome;
        EXPECT_TRUE(models().table.isSelfInGame()) << isHome;
    }
}

/// In the background it rests after some tries.
TEST(CutOffTest, AGoodbyeThatReachesNobodyIsSaidNowAndThen) {
    for (const bool isAway : {false, true}) {
        // Declared before the client, because the listener's lambda refers to it and belongs to
        // the client's servers.
        int connections = 0;
        TestClient client({.rules = {.countdown = 30, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        client.servers.gamePort.reset();
        client.servers.gamePort = client.network().listen(7700, [&](const std::shared_ptr<Peer>& peer) {
            ++connections;
            peer->close();
            return nullptr;
        });
        client.network().breakAll();
        ASSERT_TRUE(client.waitFor(40, ScreenState::atHome));
        if (isAway) app().setActive(false);
        // Leaves out the attempts made before the player was home. Over the 600 s that follow, 30
        // to 50 attempts mean one every 12 to 20 s, and 6 to 12 mean one every 50 to 100 s.
        connections = 0;
        client.wait(600);
        EXPECT_GE(connections, isAway ? 6 : 30);
        EXPECT_LE(connections, isAway ? 12 : 50);
        if (isAway) app().setActive(true);
        connections = 0;
        client.wait(20);
        EXPECT_GT(connections, 0);
    }
}

/// The server's words about it come late.
TEST(CutOffTest, WhoGoesHomeBeforeTheyHearOfTheirGameDoesNotEndIt) {
    TestClient client({.rules = {.turnSeconds = 60, .robots = 2, .robotWait = 1, .seed = 7}});
    ASSERT_TRUE(client.enterRoom() && client.waitFor(5, [] { return models().table.selfPlayer()->playerIsActive; }));
    // From here on news takes 12 s, while the wait for the stake ends within 11 s. So the player
    // leaves knowing nothing of the game that the server has begun.
    client.network().latency = 12;
    const localserver::Account& player = client.servers.accounts.all().begin()->second;
    ASSERT_TRUE(client.waitFor(11, [&] { return player.stake > 0; }));
    client.network().latency = 0.05;
    logic().home.goingHome1();
    client.wait(20);
    EXPECT_GT(player.stake, 0);
}

/// It has cost them coins.
TEST(CutOffTest, WhoGoesHomeJustTooLateReadsThatTheirGameIsOver) {
    for (const double before : {1.0, 0.1}) {  // seconds; the server hears of it 0.3 s later
        TestClient client({.delay = 0.3, .rules = {.turnSeconds = 60, .robots = 2, .seed = 7}});
        ASSERT_TRUE(client.awaitCountdown());
        // Leaves 1.3 s or 0.4 s on the client's count when the player goes home. The first is in
        // time and shows just "home"; the second is too late and adds the notice of the lost game.
        client.wait(-logic().seating.silence() - 0.3 - before);
        logic().home.goingHome1();
        EXPECT_EQ(client.wait(5), before > 0.3 ? "home " : "home tooltip:UI_Notif_game_over_lose ") << before;
    }
}

TEST(CutOffTest, AGameThatBeganIsAlsoToldOfWhenTheNextRoomDidNotOpen) {
    TestClient client({.rules = {.countdown = 10, .turnSeconds = 60, .robots = 2, .seed = 7}});
    ASSERT_TRUE(client.awaitCountdown());
    client.wait(5);
    client.network().silenceAll();
    client.network().silent = {7700};
    logic().home.goingHome1();
    client.wait(5);
    client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    client.wait(2);
    app().setActive(false);
    client.wait(5);
    client.network().silent.clear();
    std::string road = client.wait(15);
    app().setActive(true);
    // The notice may come in the background or after the return, so both stretches are searched
    // together.
    road += client.wait(5);
    EXPECT_NE(road.find("UI_GameRunsOn"), std::string::npos) << road;
}

/// The connection is back, or only late, and has yet to tell of the game.
TEST(CutOffTest, NoWishToLeaveEndsAGameThatHasBegunUnseen) {
    const std::pair<const char*, void (*)()> cases[] = {{"home", [] { logic().home.goingHome1(); }},
                                                        {"another room", [] { logic().entry.changeRoom(1); }},
                                                        {"stand up", [] { logic().leaving.leaveTable(); }}};
    for (const auto& [name, leave] : cases) {
        // A new line is caught when it can send but the first view is still awaited. A late line
        // has 4 s of latency: the player leaves after 12 s, when a start at about 10 s would be
        // heard only at about 14 s.
        for (const bool isLineNew : {true, false}) {
            TestClient client({.delay = 0.2, .rules = {.countdown = 10, .turnSeconds = 60, .robots = 2, .seed = 7}});
            ASSERT_TRUE(client.awaitCountdown());
            client.wait(1);
            if (isLineNew) {
                client.network().silenceAll();
                ASSERT_TRUE(client.waitFor(
                    40, [] { return logic().entry.isFirstViewAwaited() && logic().protocol().canSend(); }));
            } else {
                client.network().latency = 4;
                client.wait(11);
            }
            leave();
            client.network().latency = 0.2;
            client.wait(15);
            // A stake still above 0 means that the wish to leave did not end the game on the
            // server.
            EXPECT_GT(client.servers.accounts.all().begin()->second.stake, 0) << name << isLineNew;
        }
    }
}

TEST(CutOffTest, WhoLogsOutBeforeAGameBeginsUnheardIsLedBackByTheNextLogin) {
    TestClient client({.rules = {.countdown = 20, .turnSeconds = 60, .robots = 2, .seed = 7}});
    ASSERT_TRUE(client.awaitCountdown());
    client.network().silenceAll();
    client.network().isUnreachable = true;
    BasicSessionManager::instance().goToLoginScreen();
    // Longer than the countdown of 20 s, so the game begins after the logout and while the network
    // is still unreachable.
    client.wait(25);
    client.network().isUnreachable = false;
    client.wait(20);
    BasicSessionManager::instance().restLogin();
    EXPECT_TRUE(client.waitFor(5, [] { return logic().probe.openSessionRoomId() != "-1"; }));
}

}  // namespace
}  // namespace tilvora
