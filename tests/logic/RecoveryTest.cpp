/*
 * Breaks, delays and silences the connection between the game client and a local server, and
 * checks that the player gets back to their seat or is led home with a reason. Most tests enter a
 * room and perhaps begin a game, set up the mishap, let simulated time pass, and then compare the
 * client's models with what the server knows. The waiting helper returns the screens and tooltips
 * that came up meanwhile as one string, so many checks are about that string and the order in it.
 * A mishap is set up before the step that should meet it, and what is left of it must be cleared
 * before the next round.
 */
#include "base/Reachability.h"
#include "device/Touches.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/Refusal.h"
#include "logic/community/CommunityManager.h"
#include "logic/controllers/GameViewEvent.h"
#include "logic/interface/AppEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "tests/localserver/RawPlayer.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

using localserver::GameServer;

// Each round arms one drop, so the step fails once and can succeed when it is tried again. Twelve
// simulated seconds have to be enough for noticing the loss, connecting anew and taking a seat.
// Going home at the end makes the next round pass through the same steps again.
TEST_F(GameTest, IsBackAfterALostConnectionAtEveryStep) {
    for (const std::string_view step : {MethodName::LOGIN, MethodName::JOIN_ROOM, MethodName::GET_TABLE_VIEW,
                                        MethodName::JOIN_TABLE, MethodName::JOIN_GAME}) {
        // Armed before entering, because the step is passed on the way into the room.
        servers.games.dropAt(step);
        enterRoom();
        desktop.clock().advance(12);
        EXPECT_TRUE(ScreenState::inGame()) << step;
        EXPECT_GT(models().table.selfSeatNumber(), 0) << step;
        logic().home.goingHome1();
        desktop.clock().advance(4);
        EXPECT_FALSE(ScreenState::inGame()) << step;
    }
}

// What the player wished for has to outlive the connection. A client that only remembered that it
// wanted some room would end up in an ordinary one after the drop.
TEST_F(GameTest, ALostConnectionOnTheWayLeadsToTheRoomThatWasWished) {
    for (const std::string_view step : {MethodName::JOIN_ROOM, MethodName::GET_TABLE_VIEW}) {
        for (const char* wished : {"practice", "pwf"}) {
            servers.games.dropAt(step);
            wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {wished});
            wait(12);
            const unsigned category = models().game.room.catID;
            // A practice room is known by its category and a private one by isOwn. Either passes,
            // whichever was wished for, while an ordinary room fails.
            EXPECT_TRUE(category == RoomTypesManager::PRACTICE_ROOM_CAT_ID || models().game.room.isOwn)
                << wished << " " << step << " " << category;
            ASSERT_TRUE(goHome());
        }
    }
}

TEST_F(GameTest, RulesThatGotLostWithTheConnectionAreAskedForAtOnce) {
    network().latency = 0.3;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    ASSERT_TRUE(waitFor(9, [&] { return messages(MethodName::JOIN_ROOM) > 0; }));
    // The slow line and the half second place the break after the room was asked for but while the
    // way to the table is still going on.
    wait(0.5);
    network().breakAll();
    EXPECT_TRUE(waitFor(10, [] { return ScreenState::inGame(); }));
}

// Nothing is entered again after the break, so four seconds must be enough for the client to
// reconnect by itself and show the same game.
TEST_F(GameTest, ARunningGameGoesOnAfterALostConnection) {
    enterRoom();
    desktop.clock().advance(8);
    ASSERT_TRUE(models().game.isGameProgressStatus());
    const size_t tiles = models().rack.matrix().tiles().size();
    desktop.platform.network().breakAll();
    desktop.clock().advance(4);
    EXPECT_TRUE(logic().protocol().isConnected());
    EXPECT_TRUE(models().game.isGameProgressStatus());
    // Not an exact match, since the game runs on and the rack may have gained tiles. What must not
    // happen is that the reconnect leaves fewer than before.
    EXPECT_GE(models().rack.matrix().tiles().size(), tiles);
}

/// The device has no network, or nobody accepts its connections.
TEST_F(GameTest, HalfAMinuteWithoutTheServerCostsNoGame) {
    ASSERT_TRUE(enterRoom() && beginGame());
    const int gameID = models().game.gameID;
    // In the first round the device knows that it has no network, in the second it believes it has
    // one but no connection is accepted. The client may learn of the two in different ways, and
    // both must survive 28 seconds.
    for (const bool hasNetwork : {false, true}) {
        reachability().setNetwork(hasNetwork);
        network().isUnreachable = true;
        network().breakAll();
        wait(28);
        reachability().setNetwork(true);
        network().isUnreachable = false;
        // With the 28 seconds before, 34 seconds pass without the table being given up. The search
        // is for the word alone, as tooltips about the reconnect may well appear.
        EXPECT_EQ(wait(6).find("home"), std::string::npos) << hasNetwork;
        EXPECT_TRUE(models().game.isGameProgressStatus() && logic().protocol().isConnected()) << hasNetwork;
        // A running game is not enough: the same number proves that the player was not put into a
        // new one.
        EXPECT_EQ(models().game.gameID, gameID);
    }
}

/// As a gate does whose game server is gone.
TEST_F(GameTest, ConnectionsThatEndAtOnceCostNoGameEither) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // The listener has to go before another one takes port 7700. The same order is kept below,
    // where the gate is reset before the real server listens again.
    servers.gamePort.reset();
    network().breakAll();
    // Connecting succeeds here and the end follows at once, unlike in the test above, where no
    // connection comes about. A client that took each accepted connection for a success would
    // misjudge its state.
    auto gate = network().listen(7700, [](const std::shared_ptr<Peer>& peer) {
        peer->close();
        return nullptr;
    });
    wait(25);
    gate.reset();
    servers.gamePort = network().listen(7700, servers.games.server());
    wait(9);
    EXPECT_TRUE(models().game.isGameProgressStatus() && logic().protocol().isConnected());
}

// The twenty quiet seconds show that ordinary play asks for no view of the table. So the one
// request after the hang can only come from the standstill, and it must be exactly one.
TEST_F(GameTest, AfterAStandstillTheTableTellsHowLongTheTurnLasts) {
    ASSERT_TRUE(enterRoom() && beginGame());
    wait(5);
    const int views = messages(MethodName::GET_TABLE_VIEW);
    wait(20);
    EXPECT_EQ(messages(MethodName::GET_TABLE_VIEW), views);
    // The clock jumps over ten seconds, as when the process was not running. The client's own
    // countdown of the turn cannot be relied on after that, so it has to ask the server.
    desktop.clock().hang(10);
    wait(1);
    EXPECT_EQ(messages(MethodName::GET_TABLE_VIEW), views + 1);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

// Ten seconds away make a reconnect necessary. At a latency of 0.05 it is over so soon that only
// the table appears; at 0.5 the tooltip comes first. The comparison with 0.1 merely tells the two
// rounds apart.
TEST_F(GameTest, AReconnectIsToldOnlyWhileItLasts) {
    ASSERT_TRUE(enterRoom() && beginGame());
    for (const double latency : {0.05, 0.5}) {
        network().latency = latency;
        lookAway(10);
        EXPECT_EQ(wait(8), latency < 0.1 ? "game " : "tooltip:UI_Reloaded game ");
    }
}

TEST_F(GameTest, WhoLooksAwayWhileTheConnectionIsMadeAnewKeepsTheirSeat) {
    network().latency = 0.5;
    ASSERT_TRUE(enterRoom());
    // With half a second of latency these delays let the player look away at different stages of
    // the reconnect. The room is entered only once, so a seat lost in one round would also be
    // missing in the next.
    for (const double after : {0.4, 1.2, 2.4}) {  // seconds
        logic().initiateReconnect();
        wait(after);
        lookAway(10);
        wait(10);
        EXPECT_TRUE(ScreenState::inGame() && models().table.isSelfPlayer()) << after;
    }
}

/// Again and again, on fast and slow lines.
TEST_F(GameTest, NeitherGlancesNorReloadsCostTheGame) {
    // Glances and reload clicks both lead to a new connection, and the pauses let the next one
    // come while the last may still be under way. Six in a row must neither give up the game nor
    // leave a connection that cannot send.
    const struct {
        double latency;
        bool looksAway;
        double pause;
    } cases[] = {{0.05, true, 1}, {1, true, 4}, {0.3, false, 0.5}, {0.9, false, 3}};
    for (const auto& [latency, looksAway, pause] : cases) {
        ASSERT_TRUE(enterRoom() && beginGame());
        controllers().game.setView(view);
        network().latency = latency;
        for (int i = 0; i < 6; ++i) {
            looksAway ? lookAway(1) : wish(GameViewEvent::RELOAD_CLICKED);
            wait(pause);
        }
        wait(12);
        EXPECT_TRUE(models().table.isSelfInGame() && logic().protocol().canSend()) << latency << looksAway;
        // Back to a fast line, so that the next round enters its room under the same conditions as
        // the first.
        network().latency = 0.05;
    }
}

TEST_F(GameTest, ASilentServerLeadsHomeWhateverThePlayerTries) {
    for (const bool looksAway : {false, true}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        // Both calls are needed: silenceAll() mutes the connections that exist, while the port in
        // silent also mutes those that are made later. With the first alone, a reconnect would
        // help.
        network().silent = {7700};
        network().silenceAll();
        controllers().game.setView(view);
        // At most twenty tries, five seconds apart, so the client has at least 100 seconds to give
        // up. The loop ends as soon as the table is left, since reloading makes no sense at home.
        for (int i = 0; i < 20 && ScreenState::inGame(); ++i) {
            looksAway ? lookAway(1) : wish(GameViewEvent::RELOAD_CLICKED);
            wait(5);
        }
        EXPECT_FALSE(ScreenState::inGame()) << looksAway;
        network().silent.clear();
    }
}

/// Each time the line breaks, and the player asks for the next game before they see the table again.
TEST(TriesTest, AreOverWhenThePlaceIsGiven) {
    TestClient client({.delay = 0.3, .rules = {.seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    // Six breaks in a row, each followed by a successful return. Tries that were used up in one
    // round must not count in the next, or the player would be sent home although the server
    // answers.
    for (int i = 0; i < 6; ++i) {
        logic().leaving.leaveGame();
        client.wait(2);
        client.network().breakAll();
        // The moment between a connection that can send again and the first view of the table.
        // Asking for a game exactly then is what the test is about.
        const auto isAwaited = [] { return logic().protocol().canSend() && logic().entry.isFirstViewAwaited(); };
        ASSERT_TRUE(client.waitFor(9, isAwaited)) << i;
        logic().seating.joinGame();
        client.wait(3);
    }
    EXPECT_TRUE(ScreenState::inGame());
}

TEST_F(GameTest, ALostAnswerIsWaitedForWithASign) {
    ASSERT_TRUE(enterRoom() && beginGame() && waitFor(30, [] { return models().game.isSelfTurn(); }));
    // The request is heard but gets no answer and the connection stays up, so the client can tell
    // the loss only by the time that passes.
    servers.games.ignoreNext(MethodName::GET_TILE_FROM_POOL);
    logic().actions.getTileFromPool();
    EXPECT_EQ(wait(5), "tooltip:UI_PleaseWait ");
}

TEST_F(GameTest, WhoEndsTheirTurnWithoutAConnectionReadsWhyItGoesOn) {
    ASSERT_TRUE(enterRoom() && beginGame() && waitFor(30, [] { return models().game.isSelfTurn(); }));
    network().breakAll();
    wait(0.1);
    logic().actions.getTileFromPool();
    // No time passes between the wish and this check, so the reason must already be on screen and
    // does not depend on an answer.
    EXPECT_EQ(road, "tooltip:UI_Reloaded ");
}

/// Whenever the test of the connection comes.
TEST_F(GameTest, AWishThatIsLostIsMadeUpForSoon) {
    // The three delays shift the lost wish against the regular test of the connection, which could
    // otherwise happen to come just in time and hide a slow recovery.
    for (const double at : {0.0, 5.0, 10.0}) {
        ASSERT_TRUE(enterRoom() && beginGame() && waitFor(60, [] { return models().game.isSelfTurn(); }));
        wait(at);
        ASSERT_TRUE(models().game.isSelfTurn());
        servers.games.ignoreNext(MethodName::GET_TILE_FROM_POOL);
        logic().actions.getTileFromPool();
        // Counted after the wish, so that only a request made because of the missing answer can
        // raise the number.
        const int views = messages(MethodName::GET_TABLE_VIEW);
        wait(9);
        EXPECT_GT(messages(MethodName::GET_TABLE_VIEW), views) << at;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, ALongReconnectIsToldAgainUntilItIsOver) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // A reconnect over such a line takes longer than the eight seconds waited for below, which is
    // why the tooltip has to come a second time.
    network().latency = 4;
    logic().initiateReconnect();
    EXPECT_EQ(wait(8), "tooltip:UI_Reloaded tooltip:UI_Reloaded ");
    network().latency = 0.05;
    wait(20);
    EXPECT_TRUE(models().game.isGameProgressStatus());
    // The empty string means that no tooltip and no change of screen came in twenty seconds: the
    // repeated notice has to stop with the reconnect.
    EXPECT_EQ(wait(20), "");
}

/// The check that began during the outage finds out late that it had no answer.
TEST_F(GameTest, NoProblemIsToldOfOverATableThatPlaysAgain) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // The existing connections and the new ones to three ports fall silent before the check
    // begins, so it is bound to run into the outage.
    network().silenceAll();
    network().silent = {7700, 7701, 7702};
    CommunityManager::instance().self.activateSelfUserProcess(true);
    wait(25);
    network().silent.clear();
    ASSERT_TRUE(waitFor(10, [] { return logic().protocol().isConnected() && logic().echoes.isInRoom(); }));
    // An exact match. A late tooltip from the old check would stand beside the table and fail the
    // test.
    EXPECT_EQ(wait(10), "game ");
}

TEST_F(GameTest, AStartThatWasMissedIsPaidForAllTheSame) {
    constexpr int THREE_GAMES = 500;
    // A reference to the server's own record, so the balance read below changes as soon as the
    // server takes the stake.
    const localserver::Account& player = servers.accounts.all().begin()->second;
    for (const bool hasPlayedBefore : {false, true}) {
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        ASSERT_TRUE(waitFor(20, [] { return models().game.isGamePendingStatus(); }));
        network().latency = 1;
        // The capture keeps the balance from before the start, and the wait ends when the server
        // has taken coins. At a latency of one second the client has not heard of it yet, so the
        // break right after it swallows the news.
        ASSERT_TRUE(waitFor(20, [&, coins = player.balance] { return player.balance < coins; }));
        network().breakAll();
        network().latency = 0.05;
        ASSERT_TRUE(beginGame());
        wait(2);
        EXPECT_EQ(models().game.account.userBalance, player.balance) << hasPlayedBefore;
        // The campaign's counter goes on over both rounds: 1 after the first game and 2 after the
        // second. A missed start must count once, neither not at all nor twice.
        EXPECT_EQ(CampaignsDataManager::instance().getCounterFromCachByCampID(THREE_GAMES),
                  std::vector{hasPlayedBefore ? 2 : 1});
        EXPECT_FALSE(models().game.account.futureSkillVector.empty());
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, AGameCountsThoughTheAnswerToJoiningItWasLost) {
    constexpr int THREE_GAMES = 500;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    ASSERT_TRUE(waitFor(20, [&] { return messages(MethodName::JOIN_GAME) > 0; }));
    // Mutes only the connection that exists. Looking away for four seconds then leads to a new
    // one, over which the game is found. It must count exactly once though the join was never
    // confirmed.
    network().silenceAll();
    lookAway(4);
    ASSERT_TRUE(beginGame());
    EXPECT_EQ(CampaignsDataManager::instance().getCounterFromCachByCampID(THREE_GAMES), std::vector{1});
}

TEST_F(GameTest, AProfileFromBeforeAGameHidesNotWhatItCosts) {
    ASSERT_TRUE(awaitCountdown());
    wait(3);  // of 5
    // The profile is asked for 3 seconds into a countdown of 5 and arrives 4 seconds later, at
    // about second 7. By then the stake is paid, so an answer with the older balance must not
    // overwrite the newer one.
    servers.community.mishap("playerInfo", {.delay = 4});
    CommunityManager::instance().self.activateSelfUserProcess(true);
    ASSERT_TRUE(beginGame());
    wait(8);
    EXPECT_EQ(models().game.account.userBalance, servers.accounts.member(logic().membershipID)->balance);
}

TEST_F(GameTest, ARefusedViewOfTheTableIsAskedForAgain) {
    enterRoom();
    desktop.clock().advance(8);
    // Refuses only one view, the first after the break. The second request must come within the
    // five seconds, without the player doing anything.
    servers.games.refuseNext(MethodName::GET_TABLE_VIEW, 9999);
    desktop.platform.network().breakAll();
    desktop.clock().advance(5);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, AGameThatWasLeftBehindIsFoundAgainWithItsRules) {
    enterRoom();
    desktop.clock().advance(8);
    const int gameID = models().game.gameID;
    // Both rounds compare with the number taken before the loop, so the same game is left and
    // found twice. In the second round a private game is wished for, but the running game wins and
    // keeps its own rules, hence isOwn is false.
    for (const char* wished : {"rooms", "pwf"}) {
        network().isUnreachable = true;
        network().breakAll();
        // After up to 40 seconds without a server the client gives up and tells that the game goes
        // on. This order, home first and then the tooltip, is part of the check.
        EXPECT_NE(wait(40).find("home tooltip:UI_GameRunsOn "), std::string::npos) << road;
        network().isUnreachable = false;
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {wished, 1});
        wait(12);
        EXPECT_TRUE(models().game.isGameProgressStatus());
        EXPECT_EQ(models().game.gameID, gameID);
        EXPECT_FALSE(models().game.room.isOwn) << wished;
    }
}

TEST_F(GameTest, OfSeveralOpenGamesTheFirstWithARoomGoesOn) {
    const std::string first = std::to_string(servers.rooms.open(1).id),
                      second = std::to_string(servers.rooms.open(1).id);
    // Tokens and rooms belong together by their position. "c" has the room -1, which is none, so
    // "b" with the first opened room is taken, and "a" is left alone though it has a room too. The
    // answers are handed in directly, without a server.
    logic().handleServerEvent(
        {.methodName = std::string(MethodName::LOGIN),
         .playerID = "7",
         .session = {.token = "new", .openTokens = {"c", "b", "a"}, .openRooms = {"-1", first, second}}});
    logic().handleServerEvent({.methodName = std::string(MethodName::GET_TABLE_VIEW),
                               .players = {.ids = {"7"}, .arePlaying = {"true"}},
                               .table = {.status = std::string(GameStatus::PROGRESS)}});
    EXPECT_EQ(models().game.token, "b");
    EXPECT_EQ(models().game.room.roomID, first);
}

/// A server may go on listing it after its end, and a game may begin there.
TEST_F(GameTest, ASessionWithoutAGameIsAskedOnceOnEachWay) {
    const std::string room = std::to_string(servers.rooms.open(1).id);
    // Plays the answer to a login that lists one open session, and tells whether the client went
    // on to ask for that session's table.
    const auto isAskedAtLogin = [&] {
        logic().handleServerEvent({.methodName = std::string(MethodName::LOGIN),
                                   .playerID = "7",
                                   .session = {.token = "new", .openTokens = {"old"}, .openRooms = {room}}});
        return logic().wayBack.isAnswerAwaited();
    };
    // goToRoom() begins a new way, on which the listed session may be asked for once. The view
    // that follows shows no game, so a second login on the same way must pass over it, while the
    // next way may ask again.
    for (int way = 0; way < 2; ++way) {
        logic().entry.goToRoom(1, 0);
        EXPECT_TRUE(isAskedAtLogin()) << way;
        logic().handleServerEvent({.methodName = std::string(MethodName::GET_TABLE_VIEW)});
        logic().goodbye.takes({.methodName = std::string(MethodName::LOGOUT)});
        EXPECT_FALSE(isAskedAtLogin()) << way;
    }
    // A refusal because another game is open is news about that session, so it is worth asking
    // again even without a new way.
    logic().recovery.handleJoinRoomError({.refusal = {.code = Refusal::OtherGameOpen}});
    EXPECT_TRUE(isAskedAtLogin());
}

TEST_F(GameTest, TheStartLeadsBackOnlyIntoAGameWithARoom) {
    // A room counts only if it is not -1 and has a token at the same position. So "512" is found
    // beside "b", but not in the last case, where there is one token for two rooms.
    const struct {
        std::vector<std::string> tokens, rooms;
        const char* found;
    } cases[] = {{{}, {}, "-1"},
                 {{"a", "b"}, {"-1", "-1"}, "-1"},
                 {{"a", "b"}, {"-1", "512"}, "512"},
                 {{"a"}, {""}, "-1"},
                 {{"a"}, {"-1", "512"}, "-1"}};
    for (const auto& c : cases) {
        logic().probe.checkOpenGamingSession();
        logic().probe.handleGamingSessionsCheck({.session = {.openTokens = c.tokens, .openRooms = c.rooms}});
        EXPECT_EQ(logic().probe.openSessionRoomId(), c.found);
        // Ends this check before the next round begins its own.
        logic().probe.cancel();
    }
}

TEST(ProbeTest, AStartThatFindsTheGameOverLogsOut) {
    TestClient client({.rules = {.countdown = 5, .turnSeconds = 10, .robots = 2, .seed = 7}});
    ASSERT_TRUE(client.enterRoom() && client.beginGame());
    // The client is shut down while the server plays on. After 150 seconds it starts again, finds
    // its old session without a running game, and has to close it: the logout must be the last
    // thing the server hears.
    client.end();
    client.wait(150);
    client.start();
    client.wait(20);
    EXPECT_EQ(client.servers.games.heard().back().methodName, MethodName::LOGOUT);
}

/// After 18 minutes the player is asked.
TEST(AbsenceTest, WhoIsNotThereAnyMoreKeepsNoSeat) {
    // 1150 seconds are 70 more than 18 minutes, so the question is already open. Left alone, the
    // player goes home within the next 100 seconds. An answer keeps the seat for the whole 220
    // seconds, whereas a mere touch only puts off the way home into the second span.
    const struct {
        void (*happens)();
        const char *soon, *later;
    } cases[] = {{[] {}, "home ", ""},
                 {[] { logic().echoes.keepAlive(); }, "", ""},  // the answer
                 {[] { touch().down({5, 5}), touch().up({5, 5}); }, "", "home "}};
    for (const auto& c : cases) {
        TestClient client({.rules = {.robots = 0, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        client.wait(1150);
        c.happens();
        EXPECT_EQ(client.wait(100), c.soon);
        EXPECT_EQ(client.wait(120), c.later);
    }
}

TEST_F(GameTest, EveryWayHomeEndsThere) {
    const auto ignored = [](GameTest& test) { test.servers.games.ignoreNext(MethodName::LOGOUT); };
    const auto refused = [](GameTest& test) { test.servers.games.refuseNext(MethodName::LOGOUT, 1); };
    const auto broken = [](GameTest& test) { test.desktop.platform.network().breakAll(); };
    const auto unknown = [](GameTest&) { models().game.token.clear(); };
    for (const auto& go : {&GoingHome::goingHome1, &GoingHome::logoutAndReset}) {
        // The plus signs turn the lambdas, which capture nothing, into plain function pointers, so
        // that they share one type in the list. Two ways of leaving and four mishaps make eight
        // rounds.
        for (void (*mishap)(GameTest&) : {+ignored, +refused, +broken, +unknown}) {
            enterRoom();
            ASSERT_TRUE(ScreenState::inGame());
            mishap(*this);
            (logic().home.*go)();
            // Home must come exactly once, even if the logout is repeated or the connection breaks
            // on the way. The flag below has to be down again, too, or the next round would begin
            // in the middle of leaving.
            EXPECT_EQ(wait(7), "home ");
            EXPECT_FALSE(logic().protocol().isConnected());
            EXPECT_FALSE(logic().home.isGoingHome);
        }
    }
}

TEST_F(GameTest, ADeadRouterGivesWayToTheNext) {
    // Spaces separate the routers of one environment. Two of the three are dead, so the client has
    // to go through the list to its end, within ten seconds.
    useRouters(*this, "one two three");
    network().deadHosts = {"one", "two"};
    logic().entry.goToRoom(1);
    EXPECT_EQ(wait(10), "game ");
    EXPECT_EQ(BasicResourceManager::instance().logicURL(), "three");
}

TEST_F(GameTest, ARouterThatDiesInAGameGivesWayToTheNext) {
    useRouters(*this, "one two");
    ASSERT_TRUE(enterRoom() && beginGame());
    const int gameID = models().game.gameID;
    // The router in use dies during the game, not before it, so the change must happen inside the
    // reconnect and keep the same game.
    network().deadHosts = {"one"};
    network().breakAll();
    EXPECT_EQ(wait(12).find("home"), std::string::npos);
    EXPECT_TRUE(logic().protocol().isConnected());
    EXPECT_TRUE(models().game.isGameProgressStatus());
    EXPECT_EQ(models().game.gameID, gameID);
}

TEST_F(GameTest, ARouterThatTheServerNamesOutlastsABreak) {
    useRouters(*this, "one two");
    ASSERT_TRUE(enterRoom() && beginGame());
    logic().recovery.handleAdminReconnect({.routerUrl = "new"});
    wait(4);
    // Both listed routers are dead from here on, so each of the five returns can succeed only over
    // the router that the server named.
    network().deadHosts = {"one", "two"};
    for (int i = 0; i < 5; ++i) {
        network().isUnreachable = true;
        network().breakAll();
        wait(4);
        network().isUnreachable = false;
        EXPECT_TRUE(waitFor(12, [] { return logic().protocol().canSend(); })) << i;
        wait(1);
    }
    EXPECT_TRUE(models().table.isSelfInGame());
}

/// They are looked up once for each wish that fails.
TEST_F(GameTest, RoutersThatHaveMovedAreFoundByTheNextWish) {
    useRouters(*this, "one two");
    network().deadHosts = {"one", "two"};
    listRouters(*this, "three");
    // The new list is known only to the lookup. One call is expected in 300 seconds: the failing
    // wish may look once but must not go on asking. The next wish then profits from what was
    // found.
    const int calls = callsTo("UDDI");
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    wait(300);
    EXPECT_EQ(callsTo("UDDI"), calls + 1);
    EXPECT_TRUE(enterRoom());
}

TEST_F(GameTest, AnEnvironmentThatDiesIsLeftByTheNextWayIntoARoom) {
    useRouters(*this, "one two, three four, five");
    // Commas separate environments. The set of dead hosts is replaced in each round, so earlier
    // ones come back to life. In the last round only "one" and "two" are left, which means that an
    // environment once given up must be tried again.
    const std::set<std::string> outages[] = {{"one", "two"}, {"three", "four"}, {"five", "three", "four"}};
    for (const std::set<std::string>& dead : outages) {
        ASSERT_TRUE(enterRoom() && goHome());
        network().deadHosts = dead;
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        EXPECT_EQ(wait(6), "game ") << *dead.begin();
    }
}

TEST_F(GameTest, ARoomThatWasTappedWithoutANetworkOpensWithOne) {
    useRouters(*this, "one, far");
    network().isUnreachable = true;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    wait(30);
    network().isUnreachable = false;
    // Without any network no environment can be blamed. If the failures had moved the client on to
    // "far" for good, it would now be stuck with a dead host.
    network().deadHosts = {"far"};
    EXPECT_TRUE(enterRoom());
    EXPECT_EQ(BasicResourceManager::instance().logicURL(), "one");
}

TEST_F(GameTest, AGameThatTheNetworkTookIsLookedForAtTheNextStart) {
    ASSERT_TRUE(enterRoom() && beginGame());
    network().isUnreachable = true;
    network().breakAll();
    EXPECT_NE(wait(40).find("home tooltip:UI_GameRunsOn "), std::string::npos) << road;
    ScreenState::retrieveLastInGamePresenceInTheLast(logic().membershipID);
    EXPECT_TRUE(ScreenState::wasLastInGamePresenceInTheLast());
}

TEST_F(GameTest, AStartThatFindsNoGameServerLeadsHomeOnce) {
    ASSERT_TRUE(enterRoom() && beginGame());
    end();
    // The server goes away while the client is not running, so the new start remembers a game that
    // it cannot ask about. Home must appear once, not a second time when the search fails.
    servers.gamePort.reset();
    start();
    EXPECT_EQ(wait(30), "user home tooltip:UI_GameRunsOn ");
}

TEST_F(GameTest, AGameThatIsWonWhileTheStartLooksForItIsToldOf) {
    ASSERT_TRUE(enterRoom() && beginGame());
    end();
    network().silent = {7700};
    start();
    wait(5);
    // A copy of the record, so the changes reach the server only through save(). Balance and
    // number of wins rise together five seconds into the search, and the client has to tell of the
    // win by itself.
    localserver::Account account = servers.accounts.all().begin()->second;
    account.balance += 25;
    ++account.gamesWon;
    servers.accounts.save(account);
    EXPECT_EQ(wait(30), "home tooltip:UI_GameRunsOn WinLastGame ");
    EXPECT_EQ(models().game.account.userBalance, account.balance);
}

TEST_F(GameTest, AGameThatIsCountedDownAsTheNetworkGoesIsComeBackToIfItHasBegun) {
    // If hasBegun is set, time moves in steps of 0.01 seconds until the server has taken a stake.
    // The steps are that small so that the break comes before the client hears of the start.
    for (const bool hasBegun : {false, true}) {
        ASSERT_TRUE(awaitCountdown());
        while (hasBegun && servers.accounts.member(logic().membershipID)->stake == 0) desktop.clock().advance(0.01);
        network().isUnreachable = true;
        network().breakAll();  // the news of the start gets lost
        EXPECT_NE(wait(40).find("home tooltip:UI_CheckInternet "), std::string::npos) << road;
        network().isUnreachable = false;
        EXPECT_TRUE(enterRoom()) << hasBegun;
        // Both rounds lead into a room, but only a game that really started on the server may be
        // found there.
        EXPECT_EQ(models().table.isSelfInGame(), hasBegun);
    }
}

TEST_F(GameTest, LeavingAGameIsAskedAboutDuringAReconnectToo) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // Without its view of the table the reconnect stays unfinished, so the question to the player
    // falls into it. Asking alone must not log out, which the count of zero shows.
    servers.games.ignoreNext(MethodName::GET_TABLE_VIEW);
    network().breakAll();
    wait(4);
    logic().home.askToLeave();
    EXPECT_EQ(wait(15).find("home"), std::string::npos);
    EXPECT_EQ(messages(MethodName::LOGOUT), 0);
}

/// The game server only: everything else goes on.
TEST_F(GameTest, AServerThatFallsSilentIsToldOf) {
    for (const bool isPlaying : {false, true}) {
        ASSERT_TRUE(enterRoom() && (!isPlaying || beginGame()));
        network().silent = {7700};
        network().breakAll();
        // Only the end is compared, as notices of the reconnect may come first. Which reason is
        // given depends on whether a game was left running.
        EXPECT_TRUE(wait(50).ends_with(isPlaying ? "home tooltip:UI_GameRunsOn " : "home tooltip:UI_CheckInternet "))
            << road;
        network().silent.clear();
    }
}

TEST_F(GameTest, HomeDuringAReconnectLeavesTheTable) {
    // The delays spread over the short time that a reconnect takes, so that leaving meets it at
    // different stages. Afterwards the player may sit at a table or see a game run, but must not
    // be playing in the one they left.
    for (const double later : {0.06, 0.12, 0.17, 0.22, 0.3}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        logic().initiateReconnect();
        wait(later);
        logic().home.goingHome1();
        ASSERT_TRUE(enterRoom());
        EXPECT_FALSE(models().game.isGameProgressStatus() && models().table.isSelfInGame()) << later;
    }
}

TEST_F(GameTest, AGameThatWasLeftUnheardIsNotGoneBackTo) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // Two logouts stay unheard, so repeating it once is not enough, and the server may still hold
    // the old seat when the next room is entered.
    for (int i = 0; i < 2; ++i) servers.games.ignoreNext(MethodName::LOGOUT);
    logic().home.goingHome1();
    ASSERT_TRUE(enterRoom());
    EXPECT_FALSE(models().game.isGameProgressStatus() && models().table.isSelfInGame());
}

TEST_F(GameTest, ARefusalThatCrossesWithLeavingARoomLeadsOn) {
    ASSERT_TRUE(enterRoom());
    // The refusal arrives while the client is already leaving the room by itself. It must neither
    // lead home nor cost the new seat.
    servers.games.refuseNext(MethodName::KEEP_ALIVE, 901);
    logic().leaving.leaveRoom();
    logic().protocol().keepAlive(models().game.token);
    const std::string way = wait(10);
    EXPECT_EQ(way.find("home"), std::string::npos) << way;
    EXPECT_TRUE(models().table.isSelfPlayer());
}

/// Another game costs coins.
TEST_F(GameTest, ASessionThatTheServerLostLeadsIntoNoOtherGame) {
    for (const bool hasEnded : {false, true}) {
        ASSERT_TRUE(enterRoom() && beginGame());
        if (hasEnded) playTurns(1000);
        const int coins = models().game.account.userBalance;
        // Shares accounts and rooms with the old server but knows none of its sessions, as after a
        // restart.
        GameServer restarted{servers.accounts, servers.rooms, {.key = localserver::routerKey()}};
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, restarted.server());
        network().breakAll();
        const std::string reason = hasEnded ? "UI_CheckInternet" : "UI_Notif_game_over_lose";
        EXPECT_TRUE(wait(20).ends_with("home tooltip:" + reason + " ")) << road;
        // A game that was cut off gives back its stake of 10, one that had ended before changes
        // nothing. Either way the player must not be put into a new game, which would lower the
        // balance.
        EXPECT_EQ(models().game.account.userBalance, coins + (hasEnded ? 0 : 10)) << "the lost game costs nothing";
        // The port refers to a server that lives only for this round, so it is given back before
        // that server is destroyed.
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, servers.games.server());
    }
}

TEST_F(GameTest, ASessionThatTheServerReplacesGoesOnInTheSameRoom) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // A second login to the same account gets the token that the logout below names as the
    // replacement.
    localserver::RawPlayer newer(*servers.accounts.member(logic().membershipID));
    wait(1);
    newer.login();
    wait(1);
    const std::string room = models().game.room.roomID;
    logic().handleServerEvent(
        {.methodName = std::string(MethodName::LOGOUT), .session = {.switchToToken = newer.token}});
    wait(5);
    // The last message the server heard must carry the new token: the client really speaks in the
    // new session and does not merely show the old table.
    EXPECT_EQ(servers.games.heard().back().getStringParam(ParamName::GAME_LOGIC_TOKEN), newer.token);
    EXPECT_EQ(models().game.room.roomID, room);
    EXPECT_TRUE(models().table.isSelfInGame());
}

TEST_F(GameTest, WhoWaitsForAGameKeepsTheRoomWithoutTheSession) {
    constexpr int ONE_ON_ONE = 13;  // a game costs more there
    ASSERT_TRUE(enterRoom(ONE_ON_ONE));
    const std::string room = models().game.room.roomID;
    servers.games.refuseNext(MethodName::KEEP_ALIVE, 901);
    logic().protocol().keepAlive(models().game.token);
    wait(10);
    EXPECT_EQ(models().game.room.roomID, room);
    EXPECT_TRUE(models().table.isSelfPlayer());
}

/// The player waited for a game there. In other rooms it may cost more.
TEST_F(GameTest, AWayBackIntoARoomThatBreaksOffBeginsAgain) {
    constexpr int ONE_ON_ONE = 13;
    ASSERT_TRUE(enterRoom(ONE_ON_ONE));
    const std::string room = models().game.room.roomID;
    servers.games.refuseNext(MethodName::KEEP_ALIVE, 901);
    // Two mishaps in a row: the refusal sends the player back into the room, and the drop breaks
    // off that very attempt. The room has to be remembered beyond the first try.
    servers.games.dropAt(MethodName::JOIN_ROOM);
    logic().protocol().keepAlive(models().game.token);
    wait(20);
    EXPECT_EQ(models().game.room.roomID, room);
}

TEST(MissedGameTest, ItsPriceIsSeenAtTheReturn) {
    TestClient client(
        {.delay = 0.4, .rules = {.countdown = 5, .turnSeconds = 1, .robotPause = 0.5, .robots = 2, .seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    const auto coins = [&] { return client.servers.accounts.member(logic().membershipID)->balance; };
    const int before = coins();
    // Waits for the server to take the stake. The answer needs 0.4 seconds to arrive, so the break
    // right after it leaves the client with the old balance.
    ASSERT_TRUE(client.waitFor(20, [&] { return coins() < before; }));
    client.network().breakAll();  // the news of the start gets lost
    client.network().isUnreachable = true;
    client.wait(6);
    client.network().isUnreachable = false;
    ASSERT_TRUE(client.waitFor(12, [] { return logic().protocol().isConnected(); }));
    // coins() is read anew each time, as the game with its one-second turns goes on and may change
    // the balance again.
    EXPECT_TRUE(client.waitFor(4.5, [&] { return models().game.account.userBalance == coins(); }));
}

TEST_F(GameTest, AnotherDeviceThatLeavesTheRoomLeavesThePlayerAtTheTable) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    // Handed to the client as if it had come from the server. It names the player's own ID though
    // this client asked to leave nothing, so the seat and the game must stay.
    LogicProtocol::instance().send(ProtocolEvent::MESSAGE_RECEIVED,
                                   {{"LeaveRoom", {{"Result", "OK"}, {"LeaveRoomPlayerID", models().game.playerID}}}});
    wait(3);
    EXPECT_TRUE(models().table.isSelfInGame());
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, WhatIsSaidDuringAReconnectBeginsNoOther) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    network().latency = 0.5;
    const int logins = messages(MethodName::LOGIN);
    models().game.token.clear();  // the server does not know it any more
    logic().initiateReconnect();
    // Chat and signs of life fall into the four seconds after the reconnect began. Sent without a
    // valid session, each could set off a login of its own, yet only one may be counted.
    for (int i = 0; i < 8; ++i) {
        wait(0.5);
        logic().echoes.publishChatMessage("word_wow", logic().membershipID);
        logic().echoes.keepAlive();
    }
    wait(10);
    EXPECT_EQ(messages(MethodName::LOGIN), logins + 1);
}

TEST_F(GameTest, ARefusalThatAsksForMoreLeadsToASeat) {
    const struct {
        std::string_view step;
        int code;
    } cases[] = {
        {MethodName::JOIN_TABLE, 1404},  // connect again
        {MethodName::JOIN_TABLE, 1403},  // two others were faster
        {MethodName::JOIN_ROOM, 1381},   // another game is open
    };
    for (const auto& c : cases) {
        // Code 1403 is refused twice in all, the others once. The player must get a seat without
        // wishing again.
        if (c.code == 1403) servers.games.refuseNext(c.step, c.code);
        servers.games.refuseNext(c.step, c.code);
        EXPECT_TRUE(enterRoom()) << c.code;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, ARouterWithAnotherKeyIsNotTrusted) {
    servers.gamePort.reset();
    GameServer stranger{servers.accounts, servers.rooms, {.key = localserver::communityKey()}};
    servers.gamePort = Network::current().listen(7700, stranger.server());
    logic().entry.goToRoom(1);
    EXPECT_EQ(wait(20), "home ");
    // The client has to break off before the server hears any message from it, and must not go on
    // trying but end at home.
    EXPECT_TRUE(stranger.heard().empty());
    servers.gamePort.reset();
}

/// Whoever has agreed to play with a friend pays for no game with others. On a slow line the way home takes longer.
TEST_F(GameTest, WhoFollowsAFriendWhoHasGoneReadsThatAtHome) {
    for (const int code : {Refusal::FriendGone, Refusal::RoomLocked}) {
        for (const char* followed : {"friend", ""}) {
            ASSERT_TRUE(goHome());
            if (*followed) servers.games.refuseNext(MethodName::JOIN_ROOM, code);
            // The logout stays unheard as well, so the way home takes longer. The reason must
            // still be shown after it, and no other game may begin meanwhile.
            if (*followed) servers.games.ignoreNext(MethodName::LOGOUT);
            models().game.nextRoom.followedMember = followed;
            wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
            EXPECT_EQ(wait(8), *followed ? "home tooltip:UI_pwf_follow2 " : "game ") << code;
        }
    }
}

/// It is paid for. The friend is announced again at home.
TEST_F(GameTest, WhoFollowsAFriendWhileTheirOwnGameRunsComesBackToIt) {
    ASSERT_TRUE(enterRoom() && beginGame() && loseTheGame());
    // The client no longer remembers the game by itself, so it can learn of it only from the
    // server. The wish to follow the friend has to give way.
    ScreenState::resetLastInGamePresence();  // as after more than three minutes
    models().game.nextRoom.followedMember = "friend";
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_EQ(wait(4), "game ");
    EXPECT_TRUE(models().table.isSelfInGame());
}

TEST_F(GameTest, WhoFollowsAFriendAfterTheirOwnGameHasEndedUnseenKnowsTheirCoins) {
    ASSERT_TRUE(enterRoom() && beginGame());
    localserver::Account account = *servers.accounts.member(logic().membershipID);
    const std::string token = models().game.token;
    ASSERT_TRUE(loseTheGame());
    wait(5);
    localserver::RawPlayer end(account);
    // Speaks with the player's old token from outside and ends the session there, which the client
    // cannot notice.
    end.token = token;
    wait(1);
    end.say("Logout");
    wait(1);
    // Read again after the logout, which may have changed the record. Saving the older copy would
    // undo that.
    account = *servers.accounts.member(logic().membershipID);
    account.balance += 35;
    servers.accounts.save(account);
    models().game.nextRoom.followedMember = "friend";
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    wait(4);
    EXPECT_FALSE(models().table.isSelfInGame());
    EXPECT_EQ(models().game.account.userBalance, account.balance);
}

TEST_F(GameTest, WhatIsAlwaysRefusedEndsAtHome) {
    const struct {
        std::string_view step;
        int code;
    } cases[] = {
        {MethodName::LOGIN, 1001},  // no other router lets us in
        {MethodName::JOIN_ROOM, 1384},
        {MethodName::JOIN_ROOM, 9999},
    };
    for (const auto& c : cases) {
        // Nine refusals are meant to outlast the client's tries. Those that were not used up are
        // cleared below, or they would hit the next case.
        for (int i = 0; i < 9; ++i) servers.games.refuseNext(c.step, c.code);
        logic().entry.goToRoom(1);
        const std::string way = wait(60);
        EXPECT_TRUE(way.ends_with("home ")) << c.step << " " << c.code << ": " << way;
        logic().home.navigateToReferencePage();
        servers.games.forgetMishaps();
    }
}

TEST_F(GameTest, AServerThatNeverAnswersIsNotWaitedForForever) {
    // More ignored logins than the client should use up in 200 seconds, so that it must give up by
    // itself and not because an answer comes after all.
    for (int i = 0; i < 40; ++i) servers.games.ignoreNext(MethodName::LOGIN);
    logic().entry.goToRoom(1);
    const std::string way = wait(200);
    EXPECT_FALSE(ScreenState::inGame());
    EXPECT_TRUE(way.ends_with("home ")) << way;
}

/// It shows the table, so that each reconnect succeeds.
TEST_F(GameTest, AServerThatGivesNoPlaceIsNotTriedForEver) {
    const auto ignores = [](GameServer& server, std::string_view step) { server.ignoreNext(step); };
    const auto refuses = [](GameServer& server, std::string_view step) { server.refuseNext(step, 901); };
    const auto hangsUp = [](GameServer& server, std::string_view step) { server.dropAt(step); };
    // Tells in a failure message which mishap was at work, as a function pointer has no readable
    // name.
    int number = 0;
    for (void (*mishap)(GameServer&, std::string_view) : {+ignores, +refuses, +hangsUp}) {
        ++number;
        for (const std::string_view step : {MethodName::JOIN_TABLE, MethodName::JOIN_GAME}) {
            // Only the seat or the game is withheld, while connecting and the view of the table
            // work. The tries must therefore be counted across successful reconnects, or they
            // would never end.
            for (int i = 0; i < 40; ++i) mishap(servers.games, step);
            wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
            const std::string way = wait(120);
            EXPECT_TRUE(way.ends_with("home tooltip:UI_CheckInternet ")) << step << number << way;
            servers.games.forgetMishaps();
        }
    }
}

TEST_F(GameTest, AServerThatBreaksEveryConnectionIsNotTriedForEver) {
    ASSERT_TRUE(enterRoom() && beginGame());
    // Here the connection breaks each time before the table is shown. The player has a running
    // game, so the way ends with the notice that it goes on.
    for (int i = 0; i < 40; ++i) servers.games.dropAt(MethodName::GET_TABLE_VIEW);
    network().breakAll();
    const std::string way = wait(60);
    EXPECT_TRUE(way.starts_with("tooltip:UI_Reloaded ")) << way;
    EXPECT_TRUE(way.ends_with("home tooltip:UI_GameRunsOn ")) << way;
}

TEST_F(GameTest, AWishThatGetsLostAmongOtherNewsIsRepeated) {
    for (const std::string_view step : {MethodName::JOIN_TABLE, MethodName::JOIN_GAME}) {
        servers.games.ignoreNext(step);
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        ASSERT_TRUE(waitFor(20, [] { return ScreenState::inGame(); }));
        for (int second = 0; second < 40; ++second) {
            // The steady news shows that the connection is alive. It must not be taken for the
            // answer to the lost wish, which has to be repeated all the same.
            logic().echoes.publishChatMessage("word_wow", logic().membershipID);  // it comes back to us, too
            wait(1);
        }
        EXPECT_TRUE(models().table.isSelfInGame()) << step;
        EXPECT_TRUE(goHome());
    }
}

/// The table promises a game that nobody can join.
TEST_F(GameTest, AGameThatIsRefusedIsNotAskedForWithoutPause) {
    for (int i = 0; i < 99; ++i) servers.games.refuseNext(MethodName::JOIN_GAME, 1361);
    enterRoom();
    const int before = messages(MethodName::JOIN_GAME);
    wait(30);
    // Twelve in 30 seconds is one request every 2.5 seconds on average. The client should keep
    // trying but not answer each refusal with a new request at once.
    EXPECT_LE(messages(MethodName::JOIN_GAME) - before, 12);
    servers.games.forgetMishaps();
    // With the refusals gone, a game has to begin without entering the room again, so the client
    // must not have stopped asking.
    EXPECT_TRUE(beginGame());
}

}  // namespace
}  // namespace tilvora
