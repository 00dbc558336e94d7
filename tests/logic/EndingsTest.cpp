/*
 * Plays a whole client against local servers on a scripted clock and breaks things off halfway: by
 * a logout, a lost line, a look away, a refusal or a new start. wish() sends what a view would
 * send, and wait() lets seconds pass and gives back a text that names screens and messages in
 * their order. Comparing the whole text also catches what comes twice or too late, and an empty
 * one means that the player noticed nothing. Mishaps are laid on a call before the step that leads
 * to it. The LastTurnTest cases run once with a win and once with a loss.
 */
#include <gmock/gmock.h>

#include "base/Reachability.h"
#include "base/ScriptedServices.h"
#include "framework/Build.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/MethodName.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/ProfileLoads.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/AppEvents.h"
#include "logic/store/PurchasingManager.h"
#include "tests/localserver/RawPlayer.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

// What is begun for a player, a room or a game ends with it.

using localserver::Mishap;
using testing::HasSubstr;
using testing::Not;

constexpr const char* LOGOUT = "logout_and_delete";

TEST_F(GameTest, NothingOfAPlayerGoesOnAfterTheLogout) {
    // Profile, coins and skill are asked for, and nobody answers.
    servers.first.reset();
    // Both servers go before the requests are made, so whatever repeats a request finds nobody and
    // would still be trying when the logout comes.
    servers.second.reset();
    SelfUser& self = CommunityManager::instance().self;
    self.activateSelfUserProcess(true);
    self.activateUserBalanceProcess(true);
    self.activateSelfUserInfoProcess(true);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
    desktop.clock().advance(45);
    EXPECT_EQ(wait(300), "");
}

TEST_F(GameTest, WhyAPlayerHadToGoHomeIsNotToldToTheNextOne) {
    // Two ways home leave a reason behind: being thrown out, and choosing the lobby when asked
    // about a running game. The logout follows half a second later, while the reason may still
    // wait to be told.
    for (const bool isThrownOut : {true, false}) {
        ASSERT_TRUE(enterRoom());
        if (isThrownOut) {
            logic().leaving.throwOut();
        } else {
            controllers().game.setView(view);
            wish(GameViewEvent::STILL_IN_GAME_RESULT, {"IGNORE", "BACK_TO_LOBBY"});
        }
        desktop.clock().advance(0.5);
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
        EXPECT_EQ(wait(20), "");
        // Ends the round, so that the second way home is tried by a newly begun client.
        end();
    }
}

TEST_F(GameTest, NobodyIsAskedToWaitAfterALogoutAtTheTable) {
    ASSERT_TRUE(enterRoom());
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
    EXPECT_EQ(wait(20), "");
}

TEST_F(GameTest, WhatAPlayerHasWonOrLostConcernsNoOther) {
    // Both leftovers are planted by hand, the win before the look away and the lost game's banner
    // after it. The guest who logs in next must see no more than the login and home, and no
    // gameLost call may go out.
    logic().hasWonWhileAway = true;
    lookAway(5);
    desktop.clock().advance(1.5);
    RoomTypesManager::instance().needToShowGameLostBanner = true;  // home offers coins then
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    EXPECT_EQ(wait(20), "user home ");
    EXPECT_EQ(callsTo("gameLost"), 0);
}

TEST_F(GameTest, CoinsThatComeAfterAPlayerHasLeftAreNoPrize) {
    ASSERT_TRUE(enterRoom() && beginGame() && goHome());
    wait(10);
    // This is a copy of the first account. The service knows the new balance only after save().
    localserver::Account account = servers.accounts.all().begin()->second;
    // The balance grows by exactly what getRoomWinCredits gives for a win, so the sum alone cannot
    // tell these coins from a prize. That the player has left the room has to decide it.
    account.balance += static_cast<int>(RoomTypesManager::instance().getRoomWinCredits(1, false));
    servers.accounts.save(account);
    CommunityManager::instance().self.activateSelfUserProcess(true);
    EXPECT_EQ(wait(5), "");
}

/// The player lays a whole rack, or the robot does.
struct LastTurnTest : testing::TestWithParam<bool>, TestClient {
    // The winning rack holds 1 to 7 in two colours, 14 tiles that can be laid in one turn; the
    // poor one holds a single tile. Our rack comes first in the list and the robot's second, so
    // isOurs decides who ends the game.
    static Options withRacks(bool isOurs) {
        std::vector<Tile> winning, poor = {tileOf(3, 1)};
        for (int number = 1; number <= 7; ++number)
            winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
        return {.rules = {.countdown = 5,
                          .robotPause = 0.2,
                          .robots = 1,
                          .seed = 7,
                          .racks = {isOurs ? winning : poor, isOurs ? poor : winning}}};
    }
    // gtest sets the parameter before it builds the fixture, so GetParam() can already choose the
    // racks here.
    LastTurnTest() : TestClient(withRacks(GetParam())) {}
    // Answers whether our turn came within 60 seconds. The two seconds after it pass in either
    // case, so callers have to check the answer before they take the turn.
    bool reachLastTurn() {
        const bool isThere = enterRoom() && waitFor(60, [] { return models().game.isSelfTurn(); });
        wait(2);
        return isThere;
    }
    // Reads the account as the service holds it, to compare with what the client shows. The
    // pointer is followed unchecked, so the player must be logged in.
    const localserver::Account& account() const { return *servers.accounts.member(logic().membershipID); }
};
INSTANTIATE_TEST_SUITE_P(Won, LastTurnTest, testing::Bool());

TEST_P(LastTurnTest, AWinDuringAnOutageIsToldOnceWhateverTheServiceTellsFirst) {
    // What may reach the client before the result does: nothing, a profile, a purchase, or the
    // loss of the connection. The lambdas capture nothing, for only then do they turn into plain
    // function pointers.
    void (*const meanwhile[])() = {
        [] {}, [] { CommunityManager::instance().self.activateSelfUserProcess(true); },
        [] {
            ScriptedStore& store = ScriptedServices().store;
            PurchasingManager::instance().storePurchases.confirmMobilePurchase(store.pay("Package_003"));
        },
        [] { logic().home.loseConnection(); }};
    for (const auto happens : meanwhile) {
        ASSERT_TRUE(reachLastTurn() && takeTurn());
        wait(0.08);  // the answer is on its way
        // The silence is set before the connections break. The other way round, a reconnect could
        // slip through and bring the result at once.
        network().silent = {7700};
        network().breakAll();
        wait(3);
        happens();
        // The news is gathered in two parts, 3 seconds while the line is still silent and 20 after
        // it speaks again, because the win may be told in either.
        std::string news = wait(3);
        network().silent.clear();
        news += wait(20);
        // A win has two texts, one at the table and one for later. Their sum must be 1 for a win,
        // so both together fail as well as neither, and 0 for a loss.
        EXPECT_EQ(contains(news, "UI_game_over_win_last_game") + contains(news, "WinLastGame"), GetParam()) << news;
        EXPECT_EQ(models().game.account.userBalance, account().balance);
    }
}

TEST_P(LastTurnTest, AProfileThatComesBeforeTheResultOrTooLateChangesNoCoins) {
    // Three requests whose answers carry figures of the player. They may be older or newer than
    // the result of the game, and neither may count a win twice or take it back.
    const auto profile = [] { CommunityManager::instance().self.activateSelfUserProcess(true); };
    const auto skill = [] { CommunityManager::instance().self.activateSelfUserInfoProcess(true); };  // 8 s later
    const auto seat = [] { ProfileLoads::instance().load(logic().membershipID); };
    const struct {
        void (*ask)();
        double askedAt, delay;  // seconds after the last turn, and until the answer
    } cases[] = {{profile, 1, 0}, {profile, -0.5, 4}, {skill, -7, 0}, {seat, 1, 0}};
    // The sign of askedAt sets the order. With -0.5 and a delay of 4 the profile is asked for,
    // half a second passes, the turn is taken, and the answer comes 3.5 seconds after it. With 1
    // the turn comes first and the question a second later. The skill asked for at -7 is answered
    // 8 seconds later, so about one second after the turn.
    for (const auto& [ask, askedAt, delay] : cases) {
        ASSERT_TRUE(reachLastTurn());
        servers.community.mishap("playerInfo", {.delay = delay});
        if (askedAt < 0) ask();
        wait(std::max(0.0, -askedAt));
        takeTurn();
        wait(std::max(0.0, askedAt));
        if (askedAt > 0) ask();
        wait(10);
        EXPECT_EQ(models().game.account.userBalance, account().balance) << askedAt;
        EXPECT_EQ(models().game.account.selfUser->totalWin, account().gamesWon) << askedAt;
    }
}

TEST_P(LastTurnTest, WhoLooksAwayAfterItComesBackToTheResults) {
    const struct {
        double delay, after;  // seconds; the result shows after 2.8
    } cases[] = {{0.05, 0.2}, {0.05, 2.7}, {0.9, 1}};
    // The player looks away soon after the turn, just before the result would show at 2.8, and on
    // a slow line while the turn's outcome may still be under way.
    for (const auto& [delay, after] : cases) {
        // After 10 seconds the table is still there and shows the results. After 200 the player is
        // at home and reads the outcome there. The 150 below only tells these two apart.
        for (const double away : {10, 200}) {
            network().latency = delay;
            ASSERT_TRUE(reachLastTurn() && takeTurn());
            wait(after);
            lookAway(away);
            const std::string news = wait(10);
            EXPECT_EQ(models().game.isResultOpen, away < 150) << news;
            if (away > 150) {
                EXPECT_EQ(news, GetParam() ? "home WinLastGame " : "home tooltip:UI_Notif_game_over_lose ");
            }
            EXPECT_EQ(models().game.account.userBalance, account().balance);
        }
    }
}

/// They have the table again, so no new connection is made: it would not hear of the end.
TEST_P(LastTurnTest, WhoIsJustBackWhenTheGameEndsSeesTheResults) {
    for (const auto& [delay, after] : {std::pair{0.05, 1.5}, {0.05, 2.0}, {0.3, 2.0}}) {  // seconds
        network().latency = delay;
        ASSERT_TRUE(reachLastTurn());
        // The game is still running during this look away. It ends only with the turn taken
        // shortly after the return.
        lookAway(10);
        wait(after);
        takeTurn();
        wait(8);
        EXPECT_TRUE(models().game.isResultOpen) << delay << " " << after;
    }
}

TEST_P(LastTurnTest, TheResultsThatWaitForTheReturnNeedNoConnection) {
    ASSERT_TRUE(reachLastTurn() && takeTurn());
    app().setActive(false);
    wait(5);
    // The line dies after the 5 seconds, so the result has already arrived in the background. It
    // is made unreachable before it breaks, so that no new connection can help.
    network().isUnreachable = true;
    network().breakAll();
    app().setActive(true);
    wait(2);
    EXPECT_TRUE(models().game.isResultOpen);
}

TEST_F(GameTest, TheUnseenEndOfAGameIsNotToldInTheNextRoom) {
    ASSERT_TRUE(enterRoom());
    // Planted by hand, as if a game had ended unseen in this room. Changing the room has to take
    // it back, or the next room would tell of it.
    game().stillInGame.isEndUntold = true;
    logic().entry.changeRoom(1);
    wait(5);
    EXPECT_FALSE(game().stillInGame.isEndUntold);
}

TEST_F(GameTest, ALateAnswerIsNotForTheNextPlayer) {
    models().game.account.selfUser->gameSkill = 50;
    // The answer comes 4 seconds after the question and so after the logout. The 10 seconds below
    // let it arrive, and it must still not count as the profile or the balance of whoever comes
    // next.
    servers.community.mishap("playerInfo", {.delay = 4});
    CommunityManager::instance().self.activateSelfUserProcess(true);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
    desktop.clock().advance(10);
    EXPECT_FALSE(models().game.account.wasSelfUserLoaded());
    EXPECT_FALSE(models().game.account.wasUserBalanceLoaded());
}

TEST_F(GameTest, AWayIntoARoomThatTakesTooLongEndsAtHome) {
    // The action is what the player wishes for, the call is the one that goes wrong on the way.
    // With "practice" that is the naming of the room, with the others its rules.
    const struct {
        const char *action, *call;
        Mishap mishap;
    } cases[] = {
        {"rooms", "rooms/", {.delay = 26}},  // the rules come when the player has given up
        {"rooms", "rooms/", {.isSilent = true}},
        {"my_room", "rooms/", {.isSilent = true}},
        {"practice", "CreateDefaultRoom", {.isSilent = true}},
        {"practice", "CreateDefaultRoom", {.cutAt = 0}},
        {"practice", "CreateDefaultRoom", {.delay = 26}},
        {"pwf", "rooms/", {.isSilent = true}},
        {"pwf", "rooms/", {.delay = 26}},
        {"pwf", "rooms/", {.body = "<Error><Message>no</Message></Error>"}},
    };
    for (const auto& c : cases) {
        // A mishap that is not lasting is used up by one call. Three of them also spoil the
        // repeated attempts, so that the way cannot succeed on the second try.
        for (int i = 0; i < 3; ++i) servers.community.mishap(c.call, c.mishap);
        const int balance = models().game.account.userBalance;
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {c.action, 1});
        // Only an answer with a body comes from a service that says no. Silence, a cut and a delay
        // all look like a bad connection and are told as one.
        const std::string reason = c.mishap.body ? "UI_RoomNotOpened" : "UI_CheckInternet";
        EXPECT_EQ(wait(100), "tooltip:" + reason + " home ") << c.action << ' ' << c.call << ' ' << c.mishap.delay;
        // Mishaps that were not used up would otherwise spoil the ordinary room that is entered
        // below.
        servers.community.endMishaps();
        EXPECT_FALSE(logic().protocol().isConnected());
        // The price of a room may not be kept when the room never opened.
        EXPECT_EQ(models().game.account.userBalance, balance);
        EXPECT_FALSE(ScreenState::isPWFmode);
        // The next room is an ordinary one.
        end();
        ASSERT_TRUE(enterRoom()) << c.action;
        EXPECT_FALSE(ScreenState::isPWFmode);
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, AnOwnRoomOpensThoughTheServiceIsSlowToNameIt) {
    for (const auto& [action, call] : {std::pair("practice", "CreateDefaultRoom"), std::pair("pwf", "rooms/")}) {
        // For "practice" the name takes 12 seconds and the rules 8, together 20. That is slow, but
        // each answer comes well before the 26 seconds at which the test above sees the player
        // give up.
        servers.community.mishap(call, {.delay = 12});
        servers.community.mishap("rooms/", {.delay = 8});
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {action});
        EXPECT_TRUE(waitFor(40, [] { return ScreenState::inGame(); })) << action;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, APlayerWithoutARoomForFriendsGetsOne) {
    // With a room number of 0 the player has no room yet, so the wish has to have one made before
    // it can be entered.
    models().game.account.selfUser->roomId = 0;
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"pwf"});
    EXPECT_TRUE(waitFor(20, ScreenState::inGame));
    EXPECT_TRUE(ScreenState::isPWFmode);
}

TEST_F(GameTest, ARoomForFriendsThatTheServiceDoesNotNameIsNotEntered) {
    // An empty list, one without numbers, a first number of 0, and a first entry that would lead
    // elsewhere if it became part of an address. The good 12 behind the last two does not help,
    // and no rules may be asked for.
    for (const char* ids : {"", ",", "0,12", "../rooms,12"}) {
        models().game.account.selfUser->roomId = 0;
        servers.community.mishap("CreateDefaultRoom",
                                 {.body = std::string("<RoomIDs><Values>") + ids + "</Values></RoomIDs>"});
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"pwf"});
        EXPECT_EQ(wait(5), "tooltip:UI_RoomNotOpened home ") << ids;
        EXPECT_EQ(callsTo("api/rooms"), 0) << ids;
    }
}

TEST_F(GameTest, AWayIntoARoomThatLosesTheInternetEndsAtHomeToo) {
    // The silence is lasting, so only the news of the lost network, two seconds on the way,
    // changes anything. The player reads the same as after a long wait.
    servers.community.mishap("rooms/", {.isSilent = true, .isLasting = true});
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    desktop.clock().advance(2);
    reachability().setNetwork(false);
    EXPECT_EQ(wait(25), "tooltip:UI_CheckInternet home ");
}

TEST_F(GameTest, ARoomThatIsRefusedLeadsHomeOnce) {
    // Here the rules arrive and the game server refuses the room. The text then begins with home
    // and the reason follows, and each may stand there only once.
    servers.games.refuseNext(MethodName::JOIN_ROOM, 9999);
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    EXPECT_EQ(wait(40), "home tooltip:UI_RoomNotOpened ");
}

/// By the service, or by whoever stands where it was.
TEST_F(GameTest, ARoomWhoseRulesAreRefusedIsGivenUpAtOnce) {
    for (const bool isDown : {false, true}) {
        if (!isDown) servers.community.mishap("rooms/", Mishap::refusal());
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        if (isDown) {
            ASSERT_TRUE(waitFor(5, [&] { return messages(MethodName::JOIN_ROOM) > 0; }));
            servers.first.reset();
            servers.second.reset();
        }
        // A refusal is an answer, so there is nothing to wait for: 4 seconds have to do, where the
        // silent cases above are given up to 100. The reason still tells a service that says no
        // from one that is gone.
        EXPECT_EQ(wait(4), isDown ? "tooltip:UI_CheckInternet home " : "tooltip:UI_RoomNotOpened home ");
    }
}

TEST_F(GameTest, ANextRoomThatDoesNotOpenEndsAtHomeToo) {
    ASSERT_TRUE(enterRoom());
    // Laid on the call only after the first room is open, so that they meet the room that follows
    // when this one is left.
    for (int i = 0; i < 3; ++i) servers.community.mishap("rooms/", {.isSilent = true});
    logic().leaving.leaveRoom();
    EXPECT_EQ(wait(60), "tooltip:UI_CheckInternet home ");
}

TEST_F(GameTest, RulesThatDoNotComeDoNotBlameAnAddressThatHasGivenSome) {
    ASSERT_TRUE(enterRoom() && goHome());
    // The address has already given the rules of one room. Were the three silences counted against
    // it, the client would move on to another address and the names would differ.
    const std::string address = rest().serverName();
    for (int i = 0; i < 3; ++i) servers.community.mishap("rooms/", {.isSilent = true});
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    desktop.clock().advance(60);
    EXPECT_EQ(rest().serverName(), address);
}

TEST_F(GameTest, WhoLeavesAfterALookAwayStaysAtHome) {
    ASSERT_TRUE(enterRoom());
    lookAway(1);
    desktop.clock().advance(Build::isIos() ? 0.5 : 1.5);  // the game would reconnect in half a second
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"home"});
    // The 30 seconds are far longer than the pause before a reconnect, so one that was not called
    // off would show in the text or in the open connection.
    EXPECT_EQ(wait(30), "home ");
    EXPECT_FALSE(logic().protocol().isConnected());
}

/// The game may have begun meanwhile, and leaving it costs its price.
TEST_F(GameTest, WhoComesBackKnowsTheTableBeforeTheGameReconnects) {
    ASSERT_TRUE(enterRoom());
    lookAway(10);
    desktop.clock().advance(Build::isIos() ? 0.5 : 1.5);
    EXPECT_TRUE(models().table.isSelfInGame());
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"home"});
    wait(5);
    EXPECT_TRUE(ScreenState::inGame());  // they are asked
}

TEST_F(GameTest, AWayIntoARoomEndsWhenThePlayerLooksAway) {
    for (const char* action : {"rooms", "practice", "pwf"}) {
        // Each moment lies before the game shows, so the way is broken off at three different
        // stages. The player chose to look away, so home comes without a reason.
        for (const double after : {0.2, 0.6, 1.5}) {  // seconds; the game shows after 2.5
            wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {action, 1});
            desktop.clock().advance(after);
            lookAway(1);
            EXPECT_EQ(wait(30), "home ") << action << ' ' << after;
            EXPECT_FALSE(logic().protocol().isConnected()) << action << ' ' << after;
            EXPECT_FALSE(ScreenState::isPWFmode);
        }
    }
}

TEST_F(GameTest, WhoWaitsAtHomeForTheLineReadsAgainThatTheirGameRunsOn) {
    for (const bool isWon : {true, false}) {
        // In the second round the player may find a game running right after entering. Then none
        // needs to be begun.
        ASSERT_TRUE(enterRoom() && (models().table.isSelfInGame() || beginGame()));
        network().isUnreachable = true;
        network().breakAll();
        ASSERT_TRUE(waitFor(60, ScreenState::atHome));
        wait(20);
        // The account is changed at the service while the client cannot reach it, as if the game
        // had ended meanwhile. A win adds 25 coins and one game won; otherwise nothing changes and
        // the game counts as running.
        localserver::Account account = *servers.accounts.member(logic().membershipID);
        account.balance += isWon ? 25 : 0;
        account.gamesWon += isWon;
        servers.accounts.save(account);
        network().isUnreachable = false;
        EXPECT_EQ(wait(40), isWon ? "WinLastGame " : "tooltip:UI_GameRunsOn ");
    }
    // One lost balance call is no outage, so the player hears nothing of it and the news above is
    // not repeated.
    servers.community.mishap("playerInfo", {.cutAt = 0});  // a single call is lost
    CommunityManager::instance().checkBalance();
    EXPECT_EQ(wait(10), "");
}

TEST_F(GameTest, WhoLooksAwayOnTheWayBackToAGameReadsThatItRunsOn) {
    ASSERT_TRUE(enterRoom() && beginGame() && loseTheGame());
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    wait(0.2);
    lookAway(5);
    // Read without another wait: the text must already be complete when the look away ends.
    EXPECT_EQ(road, "home tooltip:UI_GameRunsOn ");
    wait(2);
    EXPECT_TRUE(enterRoom() && models().table.isSelfInGame());
}

TEST_F(GameTest, ALookAwayOnTheWayHomeEndsThere) {
    // Pointers to members let both ways home run through the same steps. With 0.0 the player looks
    // away in the very moment the way begins.
    for (const auto& go : {&GoingHome::goingHome1, &GoingHome::logoutAndReset}) {
        for (const double after : {0.0, 0.2, 0.7}) {
            ASSERT_TRUE(enterRoom());
            (logic().home.*go)();
            desktop.clock().advance(after);
            lookAway(0.5);
            EXPECT_EQ(wait(30), "home ") << after;
            EXPECT_FALSE(logic().protocol().isConnected());
        }
    }
}

TEST_F(GameTest, ACriticalErrorLeadsHomeOnce) {
    ASSERT_TRUE(enterRoom());
    // Drops what entering the room has told, so that only the consequences of the error are
    // compared.
    road.clear();
    logic().protocol().send(ProtocolEvent::CRITICAL_ERROR, {});
    desktop.clock().advance(10);
    EXPECT_EQ(road, "home tooltip:UI_CheckInternet ");
}

TEST_F(GameTest, ASeatThatIsRefusedIsNotAskedForWithoutEnd) {
    for (const int code : {1403, 1406, 1407}) {
        // More refusals than could be used up in 12 seconds. If the questions stop, it is the
        // client that has stopped them.
        for (int i = 0; i < 50; ++i) servers.games.refuseNext(MethodName::JOIN_TABLE, code);
        const int before = messages(MethodName::JOIN_TABLE);
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        desktop.clock().advance(12);
        EXPECT_TRUE(ScreenState::inGame()) << "the player watches";
        // messages() counts from the beginning, so the earlier number is taken off. A table
        // without a seat (1403) is asked three times, while a wrong age or skill (1406, 1407) is
        // final after one.
        EXPECT_EQ(messages(MethodName::JOIN_TABLE) - before, code == 1403 ? 3 : 1) << code;
        // Otherwise the 47 or 49 refusals that are left would also meet the player in the next
        // room.
        servers.games.forgetMishaps();

        // In another room the player gets a seat; the one that was left is asked for none.
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
        EXPECT_TRUE(waitFor(15, [] { return models().table.isSelfPlayer(); }));
        EXPECT_EQ(messages(MethodName::JOIN_TABLE) - before, code == 1403 ? 4 : 2) << code;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(GameTest, ARefusalThatAsksForANewConnectionEndsTheWishForASeat) {
    // This code makes the client connect anew. If it asked for a seat after each new connection,
    // it would be refused and go round until the 50 were used up.
    for (int i = 0; i < 50; ++i) servers.games.refuseNext(MethodName::JOIN_TABLE, 1404);
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"practice"});
    desktop.clock().advance(30);
    EXPECT_LE(messages(MethodName::JOIN_TABLE), 3);
}

TEST_F(GameTest, ADeletionIsOverWhenTheServiceHasAnswered) {
    constexpr const char* FAILED = "tooltip:UI_Settings_delete_account_failed ";
    // A clear refusal is told as a failure, and so is a line that stays cut. One silence, one cut
    // or a page that is not the service's own is tried again and leaves nothing to tell, even if
    // the game is closed in between.
    const struct {
        Mishap mishap;
        bool endsAtOnce;  // the player closes the game
        const char* told;
    } cases[] = {
        {{}, false, ""},
        {{}, true, ""},
        {{.body = "<Error><Message>no</Message></Error>"}, false, FAILED},
        {{.status = 404}, false, FAILED},
        {{.body = "<!DOCTYPE html><html>Please log in</html>"}, false, ""},  // the network of a hotel
        {{.isSilent = true}, false, ""},
        {{.cutAt = 0}, true, ""},
        {{.cutAt = 0, .isLasting = true}, false, FAILED},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome());
        // Kept before the logout, since the account is looked up afterwards, when another player
        // may be logged in.
        const std::string player = CommunityManager::instance().userID;
        servers.community.mishap("deleteuser", c.mishap);
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
        if (c.endsAtOnce) {
            desktop.clock().advance(0.2);
            end();
            start();
        }
        EXPECT_EQ(wait(45), c.endsAtOnce ? std::string(c.told) + "user home " : c.told);
        // Where no failure was told, the account has to be gone. Where one was told, it may still
        // exist.
        EXPECT_FALSE(!*c.told && servers.accounts.withID(toInt(player)));
        EXPECT_LE(callsTo("deleteuser/" + player), 8);
        servers.community.endMishaps();
        end();
    }
}

TEST_F(GameTest, WhoLooksAwayReadsOfAFailedDeletionAtTheReturn) {
    servers.community.mishap("deleteuser", {.isSilent = true, .isLasting = true});
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {LOGOUT});
    // The attempts are given up during these 45 seconds, while nobody is looking. The message has
    // to wait for the return instead of being lost.
    lookAway(45);
    EXPECT_EQ(wait(5), "tooltip:UI_Settings_delete_account_failed ");
}

TEST_F(GameTest, ANewStartAsksForNothingOfTheOldOne) {
    CommunityManager::instance().self.activateUserBalanceProcess(true);
    servers.first.reset();
    servers.second.reset();
    // The question for the balance is still open when the new start begins. With both servers
    // gone, neither it nor the start may fill the following minutes with messages.
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    desktop.clock().advance(60);
    EXPECT_EQ(wait(300), "");
}

TEST_F(GameTest, ANewStartWaitsForNoAnswerToTheOldOne) {
    servers.community.mishap("collectdailybonus", {.isSilent = true});
    // This call never gets an answer. The new start may not wait behind it and has to reach home
    // within 10 seconds.
    CommunityManager::instance().bonuses.collectDailybonus();
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    EXPECT_EQ(wait(10), "user home ");
}

TEST_F(GameTest, ANewStartForgetsTheWayIntoARoom) {
    wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", 1});
    // One second is too short to reach the room. If the wish outlived the new start, a room would
    // open within the 40 seconds and the text would go on after home.
    desktop.clock().advance(1);
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    EXPECT_EQ(wait(40), "user home ");
}

TEST_F(GameTest, ALookAwayDuringANewStartLeadsHomeOnceTheServiceAnswers) {
    ASSERT_TRUE(enterRoom());
    // Only one login meets silence, so the next attempt is answered. The look away falls between
    // the two, and the room from before must not be entered again.
    servers.community.mishap("login/tl", {.isSilent = true});
    wish(GeneralViewEvent::TYPE_NET_RECONNECT);
    desktop.clock().advance(0.1);
    lookAway(2);
    EXPECT_EQ(wait(60), "init1 user home ");
    EXPECT_FALSE(logic().protocol().isConnected());
}

// The guest is a bare connection that sends the protocol's messages by hand, so it can leave in
// the middle of the countdown.
TEST(CountdownTest, EndsWithTheOpponentWhoGoes) {
    TestClient client({.rules = {.countdown = 5, .seed = 7}});
    ASSERT_TRUE(client.enterRoom(13));
    localserver::RawPlayer guest(client.servers.accounts.open({.userName = "guest"}, "pw"));
    client.wait(1);
    guest.login();
    client.wait(1);
    // By following our membership ID the guest comes into the same room without knowing its
    // number.
    guest.say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
    guest.say("JoinTable", {{"SeatNumber", 2}});
    guest.say("JoinGame");
    // Two of the five seconds of the countdown pass, so the game is announced but not yet begun
    // when the guest leaves.
    client.wait(2);
    EXPECT_TRUE(models().game.isGamePendingStatus());
    guest.say("LeaveTable");
    EXPECT_EQ(client.wait(20), "");  // no game is missed, so the connection is not renewed
    EXPECT_FALSE(models().game.isGamePendingStatus());
}

}  // namespace
}  // namespace tilvora
