/*
 * Plays a client against a local server and checks seat, room and coins when somebody leaves while
 * the connection is broken, silent, slow or refused. Results are read on both sides: from the
 * client's models, and from the stored accounts and the messages that the server has heard. Tests
 * on the fixture run their cases on one client, so a case starts from what the one before has
 * left; the others build a client per case, with its own delay and rules. There a second person
 * can speak plain protocol messages, and a listener can write down the game's events in their
 * order.
 */
#include "framework/Build.h"
#include "framework/protocol/MethodName.h"
#include "logic/community/CommunityManager.h"
#include "logic/model/GameModelEvent.h"
#include "tests/localserver/RawPlayer.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// A player at a table, and what the service knows of them.
struct LeavingTest : GameTest {
    // Looks the record up again on each call. A test that compares with an earlier state has to
    // copy it first, as a kept reference may change with the record.
    const localserver::Account& account() const { return *servers.accounts.member(logic().membershipID); }
};

TEST_F(LeavingTest, WhoGoesHomeWithoutAConnectionPaysForNoGame) {
    for (const double outage : {0.0, 4.0, 20.0}) {
        ASSERT_TRUE(awaitCountdown());
        const int coins = account().balance;
        network().breakAll();
        // An outage of 0 means that the connection breaks but a new one can be made at once; 4 and
        // 20 seconds keep the network away for as long.
        network().isUnreachable = outage > 0;
        logic().home.goingHome1();
        wait(outage);
        network().isUnreachable = false;
        wait(20);
        // The last thing heard is the logout, so the client has connected once more just to say
        // it, and has closed that connection again afterwards.
        EXPECT_TRUE(servers.games.heard().back().methodName == MethodName::LOGOUT) << outage;
        EXPECT_FALSE(logic().protocol().isConnected());
        EXPECT_EQ(account().balance, coins);
        EXPECT_EQ(models().game.account.userBalance, coins);
    }
}

TEST_F(LeavingTest, WhoLeavesUnheardPaysForNoGameThatIsCountedDown) {
    // Lambdas without captures turn into plain function pointers. They can't reach the fixture, so
    // they go through the global logic() and the session manager.
    const std::pair<const char*, void (*)()> cases[] = {
        {"home", [] { logic().home.goingHome1(); }},
        {"out", [] { BasicSessionManager::instance().goToLoginScreen(); }},
        {"out, and in again", [] {
             BasicSessionManager::instance().goToLoginScreen();
             BasicSessionManager::instance().restLogin();
         }}};
    for (const auto& [name, leave] : cases) {
        ASSERT_TRUE(awaitCountdown());
        // The copy also keeps the membership ID: after "out" the player is at the login screen,
        // and the account is looked up by the ID from before.
        const localserver::Account before = account();
        network().silenceAll();
        leave();
        wait(20);
        EXPECT_EQ(servers.accounts.member(before.membershipID)->balance, before.balance) << name;
        end();
    }
}

TEST_F(LeavingTest, WhoGoesToAnotherRoomUnheardPaysForNoGameInTheOldOne) {
    const std::pair<const char*, void (*)(TestClient&)> cases[] = {
        {"silent", [](TestClient& client) { client.network().silenceAll(); }},
        {"refused", [](TestClient& client) { client.servers.games.refuseNext(MethodName::LEAVE_ROOM, 900); }},
        {"silent, then without a table", [](TestClient& client) {
             // Two mishaps in a row: the wish to leave gets no answer, and the next request for a
             // view of the table is refused.
             client.servers.games.ignoreNext(MethodName::LEAVE_ROOM);
             client.servers.games.refuseNext(MethodName::GET_TABLE_VIEW, 1402);
         }}};
    for (const auto& [name, fail] : cases) {
        ASSERT_TRUE(awaitCountdown());
        const int before = account().balance;
        const std::string room = models().game.room.roomID;
        fail(*this);
        logic().leaving.leaveRoom();
        // The first letter of the name picks the time: both cases that begin with "s" get 6
        // seconds for an answer that does not come, "refused" gets 2.5. A renamed case may change
        // its wait.
        wait(name[0] == 's' ? 6 : 2.5);
        EXPECT_EQ(account().balance, before) << name;
        // leaveRoom() moves on to another room, so the ID has to differ even though the old room
        // gave no proper answer.
        EXPECT_NE(models().game.room.roomID, room) << name;
        end();
    }
}

TEST_F(LeavingTest, ARoomOpensThatIsWishedForJustAsTheSessionIsLostOrASeatIsTaken) {
    const std::pair<const char*, void (*)(TestClient&)> cases[] = {
        {"lost",
         [](TestClient& client) {
             // The next sign of life is refused, which makes the client drop its token. Waiting
             // for the empty token puts the wish for a room at just that moment.
             client.servers.games.refuseNext(MethodName::KEEP_ALIVE, 901);
             logic().protocol().keepAlive(models().game.token);
             client.waitFor(5, [] { return models().game.token.empty(); });
         }},
        {"seat", [](TestClient& client) {
             logic().leaving.leaveTable();
             client.wait(1);
             logic().seating.joinTable(2);
             // So short that the wish for a room follows while the seat is still being taken.
             client.wait(0.05);
         }}};
    for (const auto& [name, begin] : cases) {
        ASSERT_TRUE(enterRoom());
        wait(1);
        begin(*this);
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 13});
        EXPECT_TRUE(waitFor(20, [] { return models().game.room.catID == 13 && models().table.isSelfPlayer(); }))
            << name;
        // A late answer from before the wish could still take the seat away, so it is checked
        // again after three seconds.
        wait(3);
        EXPECT_TRUE(models().table.isSelfPlayer()) << name;
        end();
    }
}

TEST_F(LeavingTest, AGameThatRunsOnIsNotLeftByALogoutAtHome) {
    ASSERT_TRUE(enterRoom() && beginGame());
    network().isUnreachable = true;
    network().breakAll();
    // Without a network the client gives up in the end and goes home, while the game runs on at
    // the server.
    ASSERT_TRUE(waitFor(120, ScreenState::atHome));
    network().isUnreachable = false;
    BasicSessionManager::instance().goToLoginScreen();
    BasicSessionManager::instance().restLogin();
    wait(5);
    EXPECT_NE(logic().probe.openSessionRoomId(), "-1") << "the login leads back";
    // A logout counts as leaving the game, as the guest's "Logout" in a later test shows, so none
    // may reach the server here.
    EXPECT_EQ(messages(MethodName::LOGOUT), 0);
}

TEST_F(LeavingTest, StandingUpWithoutASeatNeedsNoNewConnection) {
    ASSERT_TRUE(awaitCountdown());
    logic().leaving.leaveTable();
    wait(5);
    // Counted after the first time of standing up. A new connection would ask for a view of the
    // table again, so an unchanged number shows that the old one was kept.
    const int views = messages(MethodName::GET_TABLE_VIEW);
    logic().leaving.leaveTable();
    wait(10);
    EXPECT_EQ(messages(MethodName::GET_TABLE_VIEW), views);
}

TEST_F(LeavingTest, WhoseCoinsWereSpentOnAnotherDeviceIsAskedWhetherToPlay) {
    struct Asked : Owner {
        void onQuestion(GameModelEvent::Question& question) { answer = question.yesAction; }
        std::string answer;
    } asked;
    ASSERT_TRUE(awaitCountdown());
    models().game.listen(GameModelEvent::STILL_IN_GAME_POPUP, &asked, &Asked::onQuestion);
    localserver::Account poor = account();
    // Too few for a game. The change is made at the server alone, as if the coins had been spent
    // elsewhere.
    poor.balance = 4;
    servers.accounts.save(poor);
    wait(10);
    EXPECT_EQ(asked.answer, "JOIN_GAME");
    EXPECT_EQ(models().game.account.userBalance, 4);
    // The first try ends at the hint about missing coins.
    logic().seating.joinGame();
    EXPECT_NE(road.find("noCredits"), std::string::npos);
    poor.balance = 400;  // they have bought some
    servers.accounts.save(poor);
    // Makes the client read the new balance before the second try, and the half second leaves time
    // for the answer.
    CommunityManager::instance().checkBalance();
    wait(0.5);
    logic().seating.joinGame();
    wait(4);
    EXPECT_TRUE(models().table.isSelfPlayer());
}

TEST(LateLeaving, TheCoinsAreRightForWhoLeavesJustAsAGameBegins) {
    const std::pair<const char*, void (*)(TestClient&)> cases[] = {
        {"to another room", [](TestClient& client) { client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1}); }},
        {"from the chair, as the connection breaks", [](TestClient& client) {
             logic().leaving.leaveTable();
             client.wait(0.1);
             client.network().breakAll();
         }}};
    for (const auto& [name, leave] : cases) {
        TestClient client({.delay = 0.6});
        ASSERT_TRUE(client.enterRoom());
        const auto account = [&] { return client.servers.accounts.member(logic().membershipID); };
        // The test sees the stake at the server at once, while the client hears of the game 0.6
        // seconds later. The leaving falls into that gap.
        ASSERT_TRUE(client.waitFor(20, [&] { return account()->stake > 0; }));  // the player has yet to hear of it
        leave(client);
        client.wait(20);
        // Whether the stake is lost is left open; the client just has to show the same balance as
        // the service in the end.
        EXPECT_EQ(models().game.account.userBalance, account()->balance) << name;
    }
}

TEST(LateLeaving, TheCountdownOfTheOldRoomDoesNotHoldUpTheNextOne) {
    TestClient client({.delay = 0.6});
    ASSERT_TRUE(client.awaitCountdown());
    client.wait(4);
    client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    client.wait(12);
    EXPECT_TRUE(models().table.isSelfPlayer());
    EXPECT_EQ(client.messages(MethodName::LOGIN), 1);  // the connection has been kept
}

/// Each of the two answers comes in time: first whether a game has begun here meanwhile, then to the wish to leave.
TEST(LateLeaving, WhoWaitsAloneOnASlowConnectionCanTakeAnotherTable) {
    TestClient client({.delay = 1.1, .rules = {.seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    client.wait(10);
    client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    client.wait(25);
    // One seat in the old room and one in the new. A third request would mean that the client had
    // given up its first attempt and begun again.
    EXPECT_EQ(client.messages(MethodName::JOIN_TABLE), 2);
    EXPECT_TRUE(models().table.isSelfPlayer());
}

TEST(LateLeaving, WhoChangesRoomsAndLooksAwayWithoutANetworkReadsWhatTheNewOneCosts) {
    TestClient client({.delay = 0.6});
    ASSERT_TRUE(client.enterRoom());
    const int price = models().game.account.gamePrice();
    logic().entry.changeRoom(13);
    // Two waits are needed: at first roomID still names the old room, so waiting for a filled one
    // alone would succeed at once.
    ASSERT_TRUE(client.waitFor(5, [] { return models().game.room.roomID.empty(); }));
    ASSERT_TRUE(client.waitFor(5, [] { return !models().game.room.roomID.empty(); }));
    client.network().isUnreachable = true;
    client.network().breakAll();
    client.lookAway(10);
    client.wait(2);
    client.network().isUnreachable = false;
    ASSERT_TRUE(client.waitFor(30, [] { return models().table.isSelfPlayer(); }));
    // Room 13 costs twice as much as the first one, so the old price would show that the change
    // was not taken over.
    EXPECT_EQ(models().game.account.gamePrice(), 2 * price);
}

TEST(LateLeaving, WhoseWayIntoTheNextRoomBreaksForLongReadsWhatItCosts) {
    TestClient client({.delay = 0.6});
    ASSERT_TRUE(client.enterRoom() && client.beginGame());
    const int price = models().game.account.gamePrice();
    logic().entry.changeRoom(13);
    // The first JoinRoom came from enterRoom(). With the second the server has heard the wish, and
    // the network goes before its answer arrives.
    ASSERT_TRUE(client.waitFor(5, [&] { return client.messages(MethodName::JOIN_ROOM) == 2; }));
    client.network().isUnreachable = true;  // the answer gets lost
    client.network().breakAll();
    client.wait(20);
    client.network().isUnreachable = false;
    ASSERT_TRUE(client.waitFor(30, [] { return models().table.isSelfPlayer(); }));
    EXPECT_EQ(models().game.account.gamePrice(), 2 * price);
}

TEST_F(LeavingTest, WhatIsLeftWithoutAConnectionIsLeftOnTheNextOne) {
    // Pairs each way of leaving with the message that has to reach the server for it.
    const struct {
        void (Leaving::*leave)();
        std::string_view message;
    } cases[] = {{&Leaving::leaveGame, MethodName::LEAVE_GAME},
                 {&Leaving::leaveTable, MethodName::LEAVE_TABLE},
                 {&Leaving::leaveRoom, MethodName::LEAVE_ROOM}};
    for (const auto& c : cases) {
        ASSERT_TRUE(awaitCountdown());
        const std::string room = models().game.room.roomID;
        const int coins = account().balance;
        network().breakAll();
        (logic().leaving.*c.leave)();
        // Taken after the call, with the connection already broken. The message counted below is
        // therefore the one sent on the next connection, and it may come just once.
        const int before = messages(c.message);
        wait(6);
        EXPECT_EQ(messages(c.message) - before, 1) << c.message;
        // Leaving the room is judged by the new room ID. The other two keep the player where they
        // are, so they get 20 more seconds in which the announced game could take its stake.
        if (c.message == MethodName::LEAVE_ROOM) {
            EXPECT_NE(models().game.room.roomID, room);
        } else {
            wait(20);
            EXPECT_EQ(account().balance, coins) << c.message;
        }
        // Brings the client back to where the next case can enter a room again.
        ASSERT_TRUE(goHome());
    }
}

TEST_F(LeavingTest, AGameThatCouldNotBeLeftIsFoundAgain) {
    ASSERT_TRUE(enterRoom() && beginGame());
    network().isUnreachable = true;
    network().breakAll();
    // The wish to change rooms can't reach the server, so the game there goes on without the
    // player. Asking for room 1 later has to lead back into it.
    logic().entry.changeRoom(1);
    ASSERT_TRUE(waitFor(60, ScreenState::atHome));
    network().isUnreachable = false;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_TRUE(waitFor(15, [] { return ScreenState::inGame() && models().table.isSelfInGame(); }));
}

/// Another person at our table.
struct Guest : localserver::RawPlayer {
    explicit Guest(TestClient& client, int seat = 2)
        : RawPlayer(client.servers.accounts.open({.userName = seat == 2 ? "guest" : "another"}, "pw")) {
        client.wait(1);
        login();
        client.wait(1);
        say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
        client.wait(1);
        say("GetTableView");
        say("JoinTable", {{"SeatNumber", seat}});
        client.wait(1);
    }
};

/// What the server has said of the old room before it heard the wish comes between that and its answer.
TEST(AloneTest, NewsOfTheOldRoomDoesNotKeepThePlayerThere) {
    for (const bool isPlaying : {false, true}) {
        for (const std::string_view news : {"view", "end", "left"}) {
            TestClient client({.delay = 0.3, .rules = {.countdown = 20, .seed = 7}});
            ASSERT_TRUE(client.enterRoom());
            Guest guest(client);
            guest.say("JoinGame");
            // Starts the game just in the rounds with isPlaying; in the others the countdown of 20
            // seconds is still running.
            ASSERT_TRUE(!isPlaying || client.beginGame());
            const std::string room = models().game.room.roomID;
            // Asked for right before the wish, so with a delay of 0.3 seconds its answer is still
            // under way when the change of rooms begins. The two lines below do the same with the
            // guest's leaving and the player's own.
            if (news == "view") logic().getTableView();
            if (news == "end") guest.say("LeaveTable");
            if (news == "left") logic().leaving.leaveGame();
            logic().entry.changeRoom(1);
            client.wait(10);
            EXPECT_NE(models().game.room.roomID, room) << news << isPlaying;
            EXPECT_TRUE(models().table.isSelfPlayer()) << news << isPlaying;
        }
    }
}

// Writes down from its construction on what the game model announces, one word and a space per
// event. Comparing the whole text therefore checks order and number too: "left won " means one
// departure, then one victory, and nothing else.
struct Offers : Owner {
    Offers() {
        models().game.listen(GameModelEvent::PLAY_IN_OTHER_ROOM_POPUP, this, &Offers::onOtherRoom);
        models().game.listen(GameModelEvent::FORCE_LEAVE, this, &Offers::onLeft);
        models().game.listen(GameModelEvent::GAME_END, this, &Offers::onEnd);
        models().game.listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &Offers::onQuestion);
    }
    void onOtherRoom(GameModelEvent::OtherRoom& offer) { seen += offer.isLonely ? "alone " : "running "; }
    void onLeft(GameModelEvent::ForcedOut&) { seen += "left "; }
    void onEnd(GameModelEvent::Ended& end) { seen += end.selfWin ? "won " : "lost "; }
    void onQuestion(GameModelEvent::Question&) { seen += "asked "; }
    std::string seen;
};

TEST(AloneTest, WhoIsLeftBeforeAGameIsOfferedAnotherRoom) {
    TestClient client({.rules = {.countdown = 60, .seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    const Offers offers;
    Guest guest(client);
    // Forty of the 60 seconds of countdown pass with the guest seated, and no other room may be
    // offered in that time.
    client.wait(40);
    EXPECT_EQ(offers.seen, "");
    guest.say("LeaveTable");
    client.wait(40);
    EXPECT_EQ(offers.seen, "alone ");
}

/// The wish was lost, and the connection is back as the announced game is about to begin. Too few have joined that.
TEST(AloneTest, WhoComesTooLateForAGameJoinsTheNext) {
    const std::vector<Tile> winning = {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10)};
    TestClient client({.rules = {.countdown = 5,
                                 .robotPause = 0.2,
                                 .robots = 1,
                                 .toldWithResult = 1,
                                 .seed = 7,
                                 .racks = {winning, {tileOf(3, 1)}}}});
    ASSERT_TRUE(client.enterRoom());
    ASSERT_TRUE(client.waitFor(60, [] { return models().game.isSelfTurn(); }));
    client.wait(2);
    client.takeTurn();
    ASSERT_TRUE(client.waitFor(10, [] { return models().game.isResultOpen; }));
    // Just under the countdown of 5 seconds, so that the repeated wish comes when the announced
    // game is about to begin.
    client.wait(4);
    client.servers.games.ignoreNext(MethodName::JOIN_GAME);
    // Takes the place of the game screen, so that the test can send the events that a button
    // would.
    struct : EventSource {
    } screen;
    controllers().game.setView(screen);
    screen.send(GameViewEvent::STILL_IN_GAME_RESULT, {"YES", "JOIN_GAME"});
    // Long enough for the lost wish to be noticed, the missed game to pass and the next one to
    // start.
    EXPECT_TRUE(client.waitFor(40, [] { return models().table.isSelfInGame(); }));
}

/// The answer to the wish is not heard in the background.
TEST(AloneTest, WhoLooksAwayAsTheyJoinKeepsTheirSeatWhenThatGameIsCalledOff) {
    TestClient client({.rules = {.countdown = 5, .seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    client.wait(3);
    logic().leaving.leaveGame();
    Guest guest(client);
    guest.say("JoinGame");
    client.wait(1);
    logic().seating.joinGame();
    app().setActive(false);
    client.wait(1);
    // With the guest gone too few are left, and the announced game is called off. The guest's
    // second "JoinGame" starts a new countdown of 5 seconds, which the following 8 outlast.
    guest.say("LeaveGame");
    client.wait(1);
    guest.say("JoinGame");
    client.wait(8);
    app().setActive(true);
    EXPECT_TRUE(client.waitFor(3, [] { return models().table.isSelfInGame(); }));
}

/// The view of the table was made before the server heard of it.
TEST(AloneTest, WhoHasStoodUpIsNotAskedWhetherToPlay) {
    TestClient client({.delay = 0.5, .rules = {.countdown = 60, .seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    logic().leaving.leaveGame();
    client.wait(5);
    const Offers offers;
    // Shows first that a view of the table does raise the question while the player is seated
    // without a game.
    logic().getTableView();
    client.wait(3);
    EXPECT_EQ(offers.seen, "asked ");
    // The order matters: the view is asked for before the player stands up, so it still shows them
    // seated when it arrives. The text must stay at one "asked ".
    logic().getTableView();
    logic().leaving.leaveTable();
    client.wait(3);
    EXPECT_EQ(offers.seen, "asked ");
}

TEST(AloneTest, AnOpponentWhoSitsDownWithoutEndIsAskedAboutNowAndThen) {
    TestClient client;
    ASSERT_TRUE(client.enterRoom());
    Guest guest(client);
    const int before = client.callsTo("playerInfo");
    // A hundred changes at 0.05 seconds take five seconds. With five more for stragglers, at most
    // four requests for the profile may come of them.
    for (int i = 0; i < 100; ++i) {
        guest.say("LeaveTable");
        guest.say("JoinTable", {{"SeatNumber", 2}});
        client.wait(0.05);
    }
    client.wait(5);
    EXPECT_LE(client.callsTo("playerInfo") - before, 4);
    // Asking less often must not leave the opponent without a profile at the end.
    EXPECT_TRUE(models().table.getPlayerBySeat(2)->profile());
}

TEST(AloneTest, WhoWinsSinceTheLastOpponentLeftReadsIt) {
    // With two at the table, each of these ends the game for the one who stays.
    for (const char* way : {"LeaveGame", "LeaveTable", "LeaveRoom", "Logout"}) {
        TestClient client({.rules = {.countdown = 3, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        Guest guest(client);
        guest.say("JoinGame");
        ASSERT_TRUE(client.beginGame());
        const Offers offers;
        guest.say(way);
        client.wait(5);
        EXPECT_EQ(offers.seen, "left won ") << way;
    }
}

/// The service has counted that game before it is asked what the game may bring, and would tell of the next one.
TEST(AloneTest, AGameThatEndsAsItBeginsBringsNoLevelTooMuch) {
    TestClient client({.rules = {.countdown = 3, .seed = 7}});
    ASSERT_TRUE(client.enterRoom());
    localserver::Account account = *client.servers.accounts.member(logic().membershipID);
    account.rankPercent = 60;  // two wins from the next level
    // Saved before the game begins, so that the client starts from the changed level.
    client.servers.accounts.save(account);
    Guest guest(client);
    guest.say("JoinGame");
    ASSERT_TRUE(client.beginGame());
    guest.say("LeaveGame");
    client.wait(5);
    // One win is not enough for the next level. A 2 would mean that the same win had been added to
    // an account that already contained it.
    EXPECT_EQ(models().game.account.selfUser->gameSkill, 1);
}

TEST(AloneTest, AnOpponentsCoinsAreReadAgainAfterAGame) {
    const std::vector<Tile> set = {tileOf(0, 10), tileOf(0, 11), tileOf(0, 12)};
    TestClient client({.rules = {.countdown = 3, .seed = 7, .racks = {set, {tileOf(1, 1)}}}});
    ASSERT_TRUE(client.enterRoom());
    Guest guest(client);
    guest.say("JoinGame");
    ASSERT_TRUE(client.beginGame());
    localserver::Account account = *client.servers.accounts.named("guest");
    // Changed when the game is already running, so a profile read before can't contain it. Seeing
    // 1234 at the end takes a new request.
    account.balance = 1234;  // a gift that nobody at the table hears of
    client.servers.accounts.save(account);
    EXPECT_EQ(client.playTurns(1), 1);
    client.wait(5);
    EXPECT_EQ(models().table.getPlayerBySeat(2)->profile()->userBalance, 1234);
}

/// The host waits elsewhere for a friend, and reads there that the game has started.
TEST(AloneTest, AGameThatBeginsUnseenCanBeReachedAsLongAsOneThatWasLeft) {
    // Seconds between the guest's wish to play and the return, each with what the player then
    // reads: at 140 they are back in the game, at 160 they are at home and told that it is lost.
    constexpr std::pair<double, const char*> RETURNS[] = {{140, "game "},
                                                          {160, "home tooltip:UI_Notif_game_over_lose "}};
    for (const auto& [after, news] : RETURNS) {
        TestClient client({.rules = {.countdown = 3, .turnSeconds = 120, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        app().setActive(false);
        // These 140 seconds pass before there is a game. With them and the guest's four, the first
        // case is away for about 284 seconds and still gets back in, so the time counts from the
        // game's beginning.
        client.wait(140);
        Guest guest(client);
        guest.say("JoinGame");
        client.wait(after);
        app().setActive(true);
        EXPECT_EQ(client.wait(5), news);
        // The 150 merely tells the two cases apart.
        EXPECT_EQ(models().table.isSelfInGame(), after < 150);
    }
}

/// The robot ends the game with the set that it was dealt.
TEST(AloneTest, AGameThatIsLostDuringAnAbsenceLeadsIntoNoOther) {
    const std::vector<Tile> set = {tileOf(0, 10), tileOf(0, 11), tileOf(0, 12)};
    for (const char* system : {"and", "ios"}) {
        // Declared before the client, so it is in force while the client is built and is destroyed
        // after it.
        const Build::As build(system);
        TestClient client(
            {.rules = {.countdown = 5, .robotPause = 1, .robots = 1, .seed = 7, .racks = {{tileOf(1, 1)}, set}}});
        ASSERT_TRUE(client.enterRoom() && client.beginGame());
        const Offers offers;
        const int joined = client.messages(MethodName::JOIN_GAME);
        // If the player has the first turn, drawing a tile passes it on, so that the robot gets to
        // lay its set.
        if (models().game.isSelfTurn()) logic().actions.getTileFromPool();
        client.lookAway(30);
        client.wait(30);
        EXPECT_EQ(offers.seen, "lost ") << system;
        EXPECT_TRUE(models().game.isResultOpen) << system;
        // The result stays open, and no wish for a further game may have been sent during the
        // absence or after it.
        EXPECT_EQ(client.messages(MethodName::JOIN_GAME), joined);
        EXPECT_EQ(models().game.account.userBalance, client.servers.accounts.member(logic().membershipID)->balance);
    }
}

/// The server does it, after three turns without a deed. That ends the game, whoever has seen it or not.
TEST(AloneTest, WhoWasThrownOutPaysForNoOtherGame) {
    for (const bool isAway : {false, true}) {
        TestClient client(
            {.delay = 0.5, .rules = {.countdown = 5, .turnSeconds = 15, .robotPause = 1, .robots = 1, .seed = 7}});
        ASSERT_TRUE(client.enterRoom());
        client.wait(0.6);  // the server has heard that we join; its answer is on its way
        const int joined = client.messages(MethodName::JOIN_GAME);
        ASSERT_GT(joined, 0);
        // Both branches of the conditional need the type void, hence the cast. Three turns of 15
        // seconds and the robot's turns between them fit well into the 90.
        isAway ? client.lookAway(90) : (void)client.wait(90);
        // Forces a new connection, on which the client could be tempted to take its seat and join
        // again.
        client.network().breakAll();
        client.wait(30);
        EXPECT_FALSE(models().table.isSelfPlayer());
        EXPECT_EQ(client.messages(MethodName::JOIN_GAME), joined) << isAway;
    }
}

TEST_F(LeavingTest, WhoStandsUpBeforeTheSeatIsGivenJoinsNoGame) {
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    // The server has heard the wish for a seat, but the client has not yet processed the answer
    // when it stands up.
    ASSERT_TRUE(waitFor(20, [&] { return messages(MethodName::JOIN_TABLE) > 0; }));
    logic().leaving.leaveTable();
    wait(20);
    EXPECT_FALSE(models().table.isSelfPlayer());
    EXPECT_EQ(messages(MethodName::JOIN_GAME), 0);
}

TEST_F(LeavingTest, WhoStandsUpPaysForNoGameThoughTheServerRefusesOnce) {
    ASSERT_TRUE(awaitCountdown());
    const int before = account().balance;
    // A single refusal: the client has to ask again until the server agrees.
    servers.games.refuseNext(MethodName::LEAVE_TABLE, 900);
    logic().leaving.leaveTable();
    wait(20);
    EXPECT_FALSE(models().table.isSelfPlayer());
    EXPECT_EQ(account().balance, before);
}

/// They are logged out instead.
TEST_F(LeavingTest, WhoStandsUpAndLooksAwayPaysForNoGameThoughTheServerGoesOnRefusing) {
    ASSERT_TRUE(enterRoom());
    const int before = account().balance;
    // More refusals than can be used up in 50 seconds, so repeating the wish alone does not help.
    for (int i = 0; i < 99; ++i) servers.games.refuseNext(MethodName::LEAVE_TABLE, 900);
    logic().leaving.leaveTable();
    lookAway(50);
    EXPECT_EQ(account().balance, before);
}

TEST_F(LeavingTest, WhoSitsDownAgainInThePracticeRoomFindsRobots) {
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"practice"});
    ASSERT_TRUE(beginGame());
    // Gives up the seat in a running game; after sitting down again a new game must be able to
    // start, which takes opponents.
    logic().leaving.leaveTable();
    wait(5);
    logic().seating.joinTable(1);
    EXPECT_TRUE(beginGame());
}

TEST_F(LeavingTest, WhoStoodUpTakesNoSeatThatBecomesFree) {
    for (const bool hasStoodUp : {false, true}) {
        ASSERT_TRUE(enterRoom());
        logic().leaving.leaveTable();
        wait(1);
        // Set by hand, because leaveTable() came before in both rounds: the first round wishes for
        // a game again, the second does not.
        logic().seating.isGameWanted = !hasStoodUp;
        for (int seat = 1; seat <= TableModel::SEATS; ++seat) {
            const std::string stranger = "stranger" + std::to_string(seat);
            // The strangers are handed straight to the client as server events. The server knows
            // nothing of them, but for the client every seat is now taken.
            logic().handleServerEvent({.methodName = std::string(MethodName::JOIN_ROOM),
                                       .arrival = {.playerID = stranger, .membershipID = stranger, .seat = seat}});
        }
        const int asked = messages(MethodName::JOIN_TABLE);
        // Frees seat 2. The request for it is the single difference expected between the rounds:
        // one with the wish, none without.
        logic().handleServerEvent(
            {.methodName = std::string(MethodName::LEAVE_TABLE), .departure = {.fromTable = "stranger2"}});
        wait(1);
        EXPECT_EQ(messages(MethodName::JOIN_TABLE) - asked, hasStoodUp ? 0 : 1);
    }
}

TEST_F(LeavingTest, AFriendIsFollowedFromWithinARoom) {
    struct : EventSource {
    } screen;
    controllers().game.setView(screen);
    ASSERT_TRUE(enterRoom());
    // As the notice of a friend does it.
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    // Sent before the change to room 1 is complete, so the friend has to win over a wish that is
    // still being carried out.
    screen.send(GameViewEvent::JOIN_FRIEND_ROOM, {"friend"});
    wait(1);
    // Joins the friend IDs of all messages heard. The result is "friend" just if one message named
    // them; a second one would give "friendfriend".
    std::string followed;
    for (const MethodObject& message : servers.games.heard())
        followed += message.getStringParam(ParamName::FOLLOW_MEM_ID);
    EXPECT_EQ(followed, "friend");
}

/// The server has let the player in, and they have not heard it.
TEST_F(LeavingTest, ARoomThatOpensWhileTheConnectionBreaksHasItsOwnPrice) {
    ASSERT_TRUE(enterRoom());
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 13});
    // The second JoinRoom has reached the server, and the break comes before the client has its
    // answer.
    ASSERT_TRUE(waitFor(5, [&] { return messages("JoinRoom") == 2; }));
    network().breakAll();
    EXPECT_TRUE(waitFor(20, [] { return models().table.isSelfPlayer(); }));
    EXPECT_EQ(models().game.room.catID, 13u);
}

TEST_F(LeavingTest, WhoFollowsAFriendToAFullTableGetsTheSeatThatBecomesFree) {
    // Held by pointer, so the players stay at their addresses while the vector grows.
    std::vector<std::unique_ptr<localserver::RawPlayer>> others;
    for (int seat = 1; seat <= TableModel::SEATS; ++seat) {
        const localserver::Account& other = servers.accounts.open({.userName = std::to_string(seat)}, "pw");
        others.push_back(std::make_unique<localserver::RawPlayer>(other));
        wait(1);
        others.back()->login();
        wait(1);
        others.back()->say("JoinRoom", {{"CategoryID", 1}});
        others.back()->say("JoinTable", {{"SeatNumber", seat}});
    }
    struct : EventSource {
    } screen;
    controllers().game.setView(screen);
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    // Follows the player in seat 1, whose account was opened under the name "1".
    screen.send(GameViewEvent::JOIN_FRIEND_ROOM, {servers.accounts.named("1")->membershipID});
    EXPECT_TRUE(waitFor(20, [] { return models().game.seatWasTakenFlag; })) << "the player reads that it is full";
    // Cleared so that the check below proves that the flag is set a second time.
    models().game.seatWasTakenFlag = false;  // the others have played meanwhile
    screen.send(GameViewEvent::STILL_IN_GAME_RESULT, {"YES", "JOIN_GAME"});
    EXPECT_TRUE(models().game.seatWasTakenFlag) << "and also after the results of a game that they have watched";
    others.back()->say("LeaveTable");
    // The player does nothing more: the seat has to be asked for as soon as the news of the
    // departure arrives.
    EXPECT_TRUE(waitFor(5, [] { return models().table.isSelfPlayer(); }));
}

/// Their profiles need not come again after a new view of the table.
TEST_F(LeavingTest, ResultsNameWhoPlayed) {
    ASSERT_TRUE(enterRoom() && beginGame());
    wait(5);
    // Set after the five seconds in which the profiles could load. From here on requests for them
    // get no answer, so the names in the results must come from what is already known.
    servers.community.mishap("playerInfo", {.isSilent = true, .isLasting = true});
    logic().getTableView();
    wait(2);
    struct : Owner {
        void onEnd(GameModelEvent::Ended& end) { results = end.resultsArray; }
        std::vector<Standing> results;
    } screen;
    // The struct has no name, so decltype is the way to point to its member.
    models().game.listen(GameModelEvent::GAME_END, &screen, &decltype(screen)::onEnd);
    playTurns(1000);
    wait(5);
    // Without this check the loop below would pass with no results at all.
    ASSERT_FALSE(screen.results.empty());
    for (const Standing& standing : screen.results) EXPECT_NE(standing.displayName, "") << standing.id;
}

}  // namespace
}  // namespace tilvora
