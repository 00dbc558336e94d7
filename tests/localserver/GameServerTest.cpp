/*
 * Tests the game server from outside: raw clients send it messages over an in-memory network, and
 * the answers, the stored accounts and rooms and the console text are checked. A test calls start,
 * then lets players log in, enter a room and sit, since each of these steps builds on the one
 * before. Time passes by advancing the platform's clock, so a message is followed by a wait before
 * its answer is looked for, and the waits are measured against the countdowns and turn times in
 * the rules. Accounts and rooms belong to the fixture and outlive a restart of the server. Some
 * tests use the accounts or the ledger directly, with no server at all.
 */
#include "localserver/game/GameServer.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

#include "base/Clock.h"
#include "base/MemoryNetwork.h"
#include "base/Platform.h"
#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/Rooms.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora::localserver {
namespace {

using testing::HasSubstr;

// Shared ground of the tests. The order of the members matters: they are built from top to bottom
// and destroyed from bottom to top, so the port goes before the server, and the server before the
// accounts and rooms it was given.
struct GameServerTest : testing::Test {
    // Small against the 0.5 that wait passes by default, so one such wait is enough for a message
    // and its answer.
    GameServerTest() { platform.network().latency = 0.05; }

    // May be called again within a test to play a restart: the old server goes, while accounts and
    // rooms stay as they are. Clients of the old server have to connect anew.
    void start(const HouseRules& rules) {
        // The port was opened with the old server's own server(), so it has to close before
        // emplace destroys that one.
        port.reset();
        // On an optional that is already filled, emplace destroys the old value first and builds
        // the new one afterwards, so two servers do not share the accounts at any moment.
        server.emplace(accounts, rooms,
                       GameSettings{.rules = rules,
                                    .robots = houseRobots(),
                                    .console = [this](const std::string& line) { console += line + "\n"; }});
        port = Network::current().listen(7700, server->server());
    }
    // The default is for one message and its answer. Whatever hangs on a countdown, a robot or a
    // turn needs a longer wait, chosen from the rules given to start.
    void wait(double seconds = 0.5) { platform.clock().advance(seconds); }

    // Logs in over a new connection. An account that exists already is taken as it is and the
    // skill is then ignored, so a test that needs boosters or a certain skill opens the account
    // beforehand. A second call with the same name gives a second connection to the same account.
    std::unique_ptr<RawPlayer> player(const std::string& name, int skill = 1) {
        if (!accounts.named(name)) accounts.open({.userName = name, .displayName = name, .skill = skill}, "pw");
        auto player = std::make_unique<RawPlayer>(*accounts.named(name));
        wait();
        player->login();
        accounts.noteHere(account(name).id, 2);
        wait();
        return player;
    }
    // Goes by category, so the server chooses the room. The table view is asked for as well
    // because sit reads the free seats from it; whoever joins a room by another message has to ask
    // for the view too.
    void enter(RawPlayer& player, int category) {
        player.say("JoinRoom", {{"CategoryID", category}});
        wait();
        player.say("GetTableView");
        wait();
    }
    /// At the first free seat, ready to play.
    void sit(RawPlayer& player) {
        // Taken from the last view this player heard, not from the table as it is now. If it names
        // seat 1 but not seat 2, the loop below stops at 2. Somebody who sat down after that view
        // goes unnoticed.
        const std::string taken = player.last("GetTableView").getStringParam("PlayerSeatNumbers");
        int seat = 1;
        while (contains(taken, std::to_string(seat))) ++seat;
        player.say("JoinTable", {{"SeatNumber", seat}});
        wait();
        // Having a seat is not yet wanting to play: JoinTable takes the chair, JoinGame says yes
        // to the next game. Some tests stop between the two on purpose.
        player.say("JoinGame");
        wait();
    }
    /// All of them at one table, in a running game.
    std::vector<std::unique_ptr<RawPlayer>> game(const std::vector<std::string>& names, int category = 1) {
        // The result keeps the order of the names, so players[0] is the first name given, and that
        // one also sits down first.
        std::vector<std::unique_ptr<RawPlayer>> players;
        for (const std::string& name : names) {
            players.push_back(player(name));
            enter(*players.back(), category);
            sit(*players.back());
        }
        // Outlasts a countdown of 2 seconds, which most rules here have. With a longer one the
        // caller has to wait on, as the test with a countdown of 4 does.
        wait(3);
        return players;
    }
    // Gives a copy: changes to it count for nothing until accounts.save is called with it. The
    // name has to exist, as the result of the lookup is not checked.
    Account account(const std::string& name) const { return *accounts.named(name); }

    ScriptedPlatform platform;
    Accounts accounts;
    Rooms rooms;
    // Empty until start is called, because the rules differ from test to test.
    std::optional<GameServer> server;
    std::unique_ptr<Network::Listening> port;
    // Gathers the console lines, each closed by a line break, so a search text that ends in one
    // matches up to the end of a line.
    std::string console;
};

// Does not set the number of robots, which leaves it at its default. The countdown of 2 fits the
// wait at the end of game().
constexpr HouseRules NO_ROBOTS{.countdown = 2, .seed = 7};

TEST_F(GameServerTest, TwoPeoplePlayOneOnOneAgainstEachOther) {
    start({.countdown = 6, .robotPause = 1, .robots = 2, .robotWait = 1, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    enter(*ann, 13);
    sit(*ann);
    // Longer than the robot's wait of 1 and shorter than the countdown of 6, so the robot sits
    // already but no game has begun.
    wait(3);
    EXPECT_EQ(ann->last("JoinTable").getStringParam("JoinPlayerID"), "robot0");
    enter(*bob, 13);  // the robot makes room, and no game begins before he sits
    EXPECT_EQ(ann->last("LeaveTable").getStringParam("LeaveTablePlayerID"), "robot0");
    // The whole countdown would have run out by now. The one StartNewGame that Ann has heard is an
    // error, which is how a countdown that was called off is told; count includes such messages,
    // so a start has to be checked with isOk or by its players.
    wait(6);
    EXPECT_EQ(ann->count("StartNewGame"), 1);
    EXPECT_TRUE(ann->last("StartNewGame").isError());
    sit(*bob);
    wait(6);
    ASSERT_EQ(ann->last("StartNewGame").getStringParam("PlayerIDs"), ann->id + "," + bob->id + ",");
    // Both just draw, turn by turn, until the answer to a draw carries the result. The limit of
    // 100 turns keeps a game that does not end from hanging the test.
    for (int turns = 0; !ann->last("GetTileFromPool").has("ResScore"); ++turns) {
        ASSERT_LT(turns, 100);
        (ann->turn() == ann->id ? *ann : *bob).say("GetTileFromPool");
        wait(0.2);
    }
    // Who wins is left open. Both began with 500: the loser is down by the stake of 20, the winner
    // up by 18, so 2 of the 40 paid in go to neither.
    const bool hasAnnWon = ann->last("GetTileFromPool").getStringParam("GameWinBonus") == ann->id;
    EXPECT_EQ(account("ann").balance, hasAnnWon ? 518 : 480);
    EXPECT_EQ(account("bob").balance, hasAnnWon ? 480 : 518);
    EXPECT_THAT(console, HasSubstr("room 1: bob draws a tile\n"));
}

TEST_F(GameServerTest, WhoHasClosedTheGameKeepsNobodyWaitingOneOnOne) {
    start({.countdown = 2, .robots = 1, .robotWait = 3, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    enter(*ann, ONE_ON_ONE_ROOMS);
    sit(*ann);
    ann->disconnect();
    wait();
    enter(*bob, ONE_ON_ONE_ROOMS);
    sit(*bob);
    // Enough for the robot's wait of 3 and the countdown of 2 one after the other. The check asks
    // just for Bob among the players and leaves open who sits opposite.
    wait(8);
    EXPECT_THAT(bob->last("StartNewGame").getStringParam("PlayerIDs"), HasSubstr(bob->id));
}

TEST_F(GameServerTest, WhoseFriendsPlayOnInThePracticeRoomPractisesInAnother) {
    start(NO_ROBOTS);
    const auto ann = player("ann"), bob = player("bob"), cleo = player("cleo");
    // Ann does not sit down, so the game that follows is between her two friends.
    enter(*ann, 12);
    const std::string first = ann->last("JoinRoom").getStringParam("JoinRoomID");
    // They come by following Ann, since a category would leave the choice of room to the server.
    // That goes past enter, so they ask for the table view themselves before sit needs it.
    for (RawPlayer* friendly : {bob.get(), cleo.get()}) {
        friendly->say("JoinRoom", {{"FollowPlayerMembershipID", account("ann").membershipID}});
        wait();
        friendly->say("GetTableView");
        wait();
        sit(*friendly);
    }
    ann->say("LeaveRoom");
    wait(3);
    ASSERT_EQ(bob->count("StartNewGame"), 1);
    // The friends' game is running in the first room, so Ann gets a second one. Asking for
    // practice once more must lead to that second room again and not to a third.
    enter(*ann, 12);
    const std::string second = ann->last("JoinRoom").getStringParam("JoinRoomID");
    EXPECT_NE(second, first);
    enter(*ann, 12);
    EXPECT_EQ(ann->last("JoinRoom").getStringParam("JoinRoomID"), second);
}

TEST_F(GameServerTest, ARobotGivesItsSeatBackToWhoStoodUp) {
    start({.countdown = 6, .robots = 1, .robotWait = 1, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    enter(*ann, 13);
    sit(*ann);
    enter(*bob, 13);
    sit(*bob);
    // Leaves the chair but not the room, so Bob can ask for a seat again without a new JoinRoom.
    bob->say("LeaveTable");
    // The robot comes after 1 second, and the countdown of 6 has not run out yet: in a running
    // game the robot could not simply stand up for him.
    wait(3);
    ASSERT_EQ(ann->last("JoinTable").getStringParam("JoinPlayerID"), "robot0");
    bob->say("JoinTable", {{"SeatNumber", 3}});
    wait();
    EXPECT_EQ(ann->last("LeaveTable").getStringParam("LeaveTablePlayerID"), "robot0");
    EXPECT_EQ(ann->last("JoinTable").getStringParam("JoinPlayerID"), bob->id);
}

TEST_F(GameServerTest, ARobotThatIsPaidForKeepsItsChair) {
    // With a wait of 100 seconds no robot comes by itself during the test, so the one that sits
    // down is the one Ann asked for.
    start({.countdown = 6, .robots = 1, .robotWait = 100, .seed = 7});
    // First round: the robot came for nothing, so it leaves when Bob enters and he gets into Ann's
    // room. Second round: it is paid for, the table counts as full, and Bob is sent to another
    // room.
    for (const bool isPaid : {false, true}) {
        const auto ann = player("ann"), bob = player("bob");
        enter(*ann, 13);
        sit(*ann);
        if (isPaid) {
            Account buyer = account("ann");
            buyer.counters["AddingRobot_13"] = 1;  // as the store counts it
            accounts.save(buyer);
        }
        ann->say("StartTilvoraRobot", {{"RobotMembershipID", houseRobots()[0].membership}, {"RobotSeatNumber", 3}});
        wait();
        ASSERT_EQ(ann->last("JoinTable").getStringParam("JoinPlayerID"), "robot0");
        enter(*bob, 13);
        const bool isSameRoom =
            bob->last("JoinRoom").getStringParam("JoinRoomID") == ann->last("JoinRoom").getStringParam("JoinRoomID");
        EXPECT_EQ(isSameRoom, !isPaid) << "the table is full";
        EXPECT_EQ(ann->count("LeaveTable"), isPaid ? 0 : 1);
        if (isPaid) {
            // Bob follows Ann to look on. The wait of 7 covers the countdown of 6; then the game
            // begins with the robot, and the counter has gone from 1 to 0.
            bob->say("JoinRoom", {{"FollowPlayerMembershipID", account("ann").membershipID}});
            wait(7);
            EXPECT_EQ(ann->last("StartNewGame").getStringParam("PlayerIDs"), ann->id + ",robot0,");
            EXPECT_EQ(account("ann").counted("AddingRobot_13"), 0);
        }
        // Both leave, so the next round finds no seats taken. The accounts stay, and player() uses
        // them again with new connections whose counts begin at zero.
        ann->say("Logout");
        bob->say("Logout");
        wait();
    }
}

TEST_F(GameServerTest, ARobotIsNotPaidByWhoHasLeftItsTable) {
    start({.countdown = 6, .robots = 1, .robotWait = 100, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    for (RawPlayer* one : {ann.get(), bob.get()}) {
        enter(*one, 1);
        sit(*one);
    }
    Account buyer = account("ann");
    buyer.counters["AddingRobot_1"] = 1;
    accounts.save(buyer);
    ann->say("StartTilvoraRobot", {{"RobotMembershipID", houseRobots()[0].membership}, {"RobotSeatNumber", 3}});
    wait();
    // Ann goes while the countdown of 6 is still running. The robot plays on with Bob, but her
    // counter stays at 1: asking for a robot is not what costs, being there when the game begins
    // is.
    ann->say("LeaveTable");
    wait(10);
    EXPECT_EQ(bob->last("StartNewGame").getStringParam("PlayerIDs"), bob->id + ",robot0,");
    EXPECT_EQ(account("ann").counted("AddingRobot_1"), 1);
}

TEST_F(GameServerTest, TheNextGameWaitsForWhoCelebrates) {
    start({.countdown = 4, .seed = 7});
    // The time counts from the end of the first game. An answer after 12 seconds is waited for and
    // decides between three and two players. After 100 seconds the others have begun without her,
    // so her JoinGame changes nothing.
    const struct {
        double answersAfter;  // seconds
        const char* answer;
        int players;  // of the next game
    } cases[] = {{12, "JoinGame", 3}, {12, "LeaveGame", 2}, {100, "JoinGame", 2}};
    for (const auto& c : cases) {
        const auto players = game({"ann", "bob", "cem"});
        // With the 3 seconds in game() this makes 5, enough for the countdown of 4.
        wait(2);
        // Every id in the list is followed by a comma, so "a,b,c," has three commas for three
        // players.
        const auto playing = [&] {
            const std::string ids = players[1]->last("StartNewGame").getStringParam("PlayerIDs");
            return std::ranges::count(ids, ',');
        };
        ASSERT_EQ(playing(), 3);
        const int games = players[1]->count("StartNewGame");
        // Looks at the last message alone, so it holds just until something else is heard after
        // the result.
        const auto end = [&] { return players[0]->heard.back().has("ResScore"); };
        for (int turns = 0; turns < 200 && !end(); ++turns) {
            for (const auto& player : players) {
                if (player->turn() == player->id) player->say("GetTileFromPool");
            }
            wait(0.2);
        }
        ASSERT_TRUE(end());
        wait(4);
        for (int other : {1, 2}) players[other]->say("JoinGame");
        // The 4 seconds before the others answered are part of the time: 12 becomes 8 here, and
        // 100 becomes 96. A case below 4 would turn the clock back.
        wait(c.answersAfter - 4);
        players[0]->say(c.answer);
        wait(5);
        EXPECT_EQ(players[1]->count("StartNewGame"), games + 1);
        EXPECT_EQ(playing(), c.players) << c.answersAfter << c.answer;
        for (const auto& player : players) player->say("Logout");
        wait();
    }
}

/// A weak player and a strong one soon win as often as others do.
TEST_F(GameServerTest, RobotsGrowWithWhoWinsAgainstThem) {
    const std::string ann = accounts.open({.userName = "ann", .counters = {{"Strength_1", 0}}}, "pw").membershipID;
    Ledger ledger(accounts);
    // Plays one game in the ledger without a server. No places means that Ann left early;
    // otherwise the places go from the winner down. The result is her strength afterwards in that
    // type of room.
    const auto strengthAfter = [&](int category, int robots, const std::vector<std::string>& places) {
        const RoomType& type = roomType(category);
        ledger.onGameStarted(type, {ann}, robots);
        places.empty() ? ledger.onGameLeft(type, ann) : ledger.onGameEnded(type, places);
        return ledger.strength(type, ann);
    };
    // Starting from 0: a win against two robots gives 2, and coming second takes it down to 1. One
    // on one begins with this 1, and the win makes it 2. Leaving an ordinary game costs 1 again,
    // so that is back at 0, where a game without robots leaves it.
    EXPECT_EQ(strengthAfter(ORDINARY_ROOMS, 2, {ann, "", ""}), 2);
    EXPECT_EQ(strengthAfter(ORDINARY_ROOMS, 2, {"", ann, ""}), 1);
    EXPECT_EQ(strengthAfter(ONE_ON_ONE_ROOMS, 1, {ann, ""}), 2) << "begins with that of the ordinary rooms";
    EXPECT_EQ(strengthAfter(ORDINARY_ROOMS, 2, {}), 0);
    EXPECT_EQ(strengthAfter(PRACTICE_ROOMS, 2, {ann, "", ""}), 2);
    EXPECT_EQ(strengthAfter(ORDINARY_ROOMS, 0, {"bob", ann}), 0);
    EXPECT_EQ(ledger.strength(roomType(8), ann), 2) << "begins with that of the next cheaper ones";
    // Time for the accounts to be stored. The second Accounts object is built from what was stored
    // and knows nothing of the first one's memory.
    wait();
    Accounts stored;
    EXPECT_EQ(Ledger(stored).strength(roomType(ONE_ON_ONE_ROOMS), ann), 2) << "whatever is lost elsewhere";
}

/// Robots leave the weaker one a chance, unless much is at stake, and nobody's own games get harder or easier by that.
TEST_F(GameServerTest, FriendsOfDifferentStrengthPlayTogether) {
    const std::string ann = accounts.open({.userName = "ann", .counters = {{"Strength_1", 6}}}, "pw").membershipID;
    const std::string bob = accounts.open({.userName = "bob", .counters = {{"Strength_1", -2}}}, "pw").membershipID;
    Ledger ledger(accounts);
    // The cases build on each other, as one ledger serves them all. In ordinary rooms the robots
    // take Bob's strength, the lower one; in category 8 they take Ann's.
    const struct {
        // The strength that onGameStarted is expected to give the robots.
        int category, robots;
        std::vector<std::string> places;
        int ann, bob;
    } cases[] = {{ORDINARY_ROOMS, -2, {ann, bob, "", ""}, 6, -3},
                 {ORDINARY_ROOMS, -3, {bob, ann, "", ""}, 5, -1},
                 {8, 5, {ann, bob, "", ""}, 7, -1},
                 {8, 7, {"", ann, bob, ""}, 6, -1}};
    for (const auto& c : cases) {
        const RoomType& type = roomType(c.category);
        EXPECT_EQ(ledger.onGameStarted(type, {ann, bob}, 2), c.robots) << c.category;
        // Winning against robots weaker than oneself, or losing to stronger ones, changes nothing.
        // So in the first case Ann wins and stays at 6, while Bob drops from -2 to -3. In the
        // second he wins and gets 2 more, and Ann falls to 5. In category 8 both begin with these
        // values: Ann wins and goes from 5 to 7, and Bob's -1 stays.
        ledger.onGameEnded(type, c.places);
        EXPECT_EQ(ledger.strength(type, ann), c.ann) << c.category;
        EXPECT_EQ(ledger.strength(type, bob), c.bob) << c.category;
    }
}

TEST_F(GameServerTest, AGameThatEndsWithTheServerCostsNothing) {
    start(NO_ROBOTS);
    // Opened before game(), which would otherwise open an account of that name without boosters.
    accounts.open({.userName = "7_fb", .displayName = "Ann", .boosters = 2}, "pw");
    const auto players = game({"7_fb", "bob"});
    EXPECT_EQ(account("bob").balance, 490);
    EXPECT_EQ(account("7_fb").boosters, 1);
    // The restart comes in the middle of the game. The stake of 10 and the booster, both taken at
    // the start, are given back.
    start(NO_ROBOTS);
    EXPECT_EQ(account("bob").balance, 500);
    EXPECT_EQ(account("7_fb").boosters, 2);
    // A second restart finds nothing more to give back; paying twice would make it 510.
    start(NO_ROBOTS);
    EXPECT_EQ(account("bob").balance, 500);
}

TEST_F(GameServerTest, WhoOnlyWatchesHoldsNoGameUp) {
    start(NO_ROBOTS);
    const auto ann = player("ann"), bob = player("bob"), cem = player("cem");
    // Cem looks on from now on and sends neither JoinTable nor JoinGame. The 2 seconds also let
    // the countdown run out.
    const auto watch = [&](const char* name) {
        cem->say("JoinRoom", {{"FollowPlayerMembershipID", account(name).membershipID}});
        wait(2);
    };
    enter(*ann, 13);
    sit(*ann);
    enter(*bob, 13);
    sit(*bob);
    watch("ann");  // both seats are taken
    EXPECT_TRUE(ann->last("StartNewGame").isOk());

    const auto players = game({"dan", "eve"});
    watch("dan");  // in a running game
    // With one of two players gone the game is over. Cem is still in the room and gives no answer,
    // and the next game has to begin without one from him.
    players[0]->say("LeaveGame");
    wait(5);
    for (const auto& player : players) player->say("JoinGame");
    wait(3);
    EXPECT_EQ(players[0]->count("StartNewGame"), 2);
}

TEST_F(GameServerTest, WhoSitsButDoesNotPlayGivesWayToOthers) {
    start({.countdown = 5, .robots = 1, .seed = 7});
    // Four ways to hold a seat without playing: not saying yes, taking the yes back, having too
    // little for the stake, and losing the connection.
    for (const char* way : {"", "LeaveGame", "no coins", "no line"}) {
        const bool hasNoCoins = std::string_view(way) == "no coins";
        const auto ann = player("ann"), bob = player("bob");
        enter(*ann, 13);
        enter(*bob, 13);
        // Not sit(), which would send JoinGame as well; whether Bob says yes depends on the way.
        bob->say("JoinTable", {{"SeatNumber", 2}});
        wait();
        sit(*ann);
        if (*way) bob->say("JoinGame");
        // Still within the countdown of 5, so what Bob does next hits a countdown that is running.
        wait(1);
        Account poor = account("bob");
        // 5 is less than the stake of 20 in these rooms. The other ways set 500, which also makes
        // up for the round before.
        poor.balance = hasNoCoins ? 5 : 500;
        accounts.save(poor);
        std::string_view(way) == "no line" ? bob->disconnect() : bob->say(way);
        // About a minute in, Bob still has his seat. After the 40 seconds that follow he has lost
        // it, the robot has come, and its countdown is over as well. The time he is given has to
        // lie between these two.
        wait(60);
        EXPECT_EQ(ann->count("StartNewGame"), *way ? 1 : 0) << way;  // one that was called off
        EXPECT_EQ(ann->count("LeaveTable"), 0) << way << ": he may still read something";
        wait(40);
        EXPECT_EQ(ann->last("LeaveTable").getStringParam("LeaveTablePlayerID"), bob->id) << way;
        EXPECT_EQ(ann->last("StartNewGame").getStringParam("PlayerIDs"), ann->id + ",robot0,") << way;
        for (const auto& player : {ann.get(), bob.get()}) player->say("Logout");
        wait();
    }
}

TEST_F(GameServerTest, WhoCallsOneCountdownOffAfterTheOtherGivesWayToo) {
    start({.countdown = 8, .robots = 1, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    for (RawPlayer* player : {ann.get(), bob.get()}) {
        enter(*player, 13);
        sit(*player);
    }
    // One round takes 7.2 seconds, and the 6 after JoinGame are less than the countdown of 8, so
    // no game begins in between. The 20 rounds make 144 seconds. If each JoinGame gave Bob his
    // full time again, he would keep the seat for good.
    for (int times = 0; times < 20; ++times) {
        bob->say("LeaveGame");
        wait(1.2);
        bob->say("JoinGame");
        wait(6);
    }
    EXPECT_EQ(ann->last("LeaveTable").getStringParam("LeaveTablePlayerID"), bob->id);
    EXPECT_EQ(ann->last("StartNewGame").getStringParam("PlayerIDs"), ann->id + ",robot0,");
}

TEST_F(GameServerTest, OnlyAPersonWhoJoinedStartsACountdown) {
    start({.countdown = 2, .robotPause = 1, .robots = 2, .robotsDo = HouseRules::Robots::Draw, .seed = 7});
    const auto ann = player("ann");
    enter(*ann, 1);
    sit(*ann);
    wait(5);
    ASSERT_TRUE(ann->last("StartNewGame").isOk());
    // The robots just draw under these rules, and so does Ann, so the pool runs out and the result
    // ends the loop.
    while (!ann->heard.back().has("ResScore")) {
        if (ann->turn() == ann->id) ann->say("GetTileFromPool");
        wait(1);
    }
    wait(60);  // she reads the result
    // Robots that are ready do not start a countdown: the last JoinGame she heard names no time to
    // the next game. Her own JoinGame does start one, and 3 seconds cover its 2.
    EXPECT_EQ(ann->count("StartNewGame"), 1);
    EXPECT_EQ(ann->last("JoinGame").getIntParam("NewGameStartIN"), 0);
    ann->say("JoinGame");
    wait(3);
    EXPECT_EQ(ann->count("StartNewGame"), 2);
    // Without her the robots go too.
    ann->say("LeaveTable");
    wait();
    // She has left the table but not the room, so she can still ask how it looks.
    ann->say("GetTableView");
    wait();
    EXPECT_EQ(ann->last("GetTableView").getStringParam("PlayerIDs"), "");
    EXPECT_EQ(ann->last("GetTableView").getStringParam("GameStatus"), "");
}

TEST_F(GameServerTest, WhoLeavesPassesTheTurnInAMessageThatClientsRead) {
    start(NO_ROBOTS);
    for (const char* way : {"LeaveGame", "LeaveTable", "LeaveRoom", "Logout"}) {
        const auto players = game({"ann", "bob", "cem"});
        // Goes by whose turn the first player believes it is, as a client knows it just from the
        // messages it has heard.
        const auto isOnTurn = [&](const auto& player) { return player->id == players.front()->turn(); };
        // It has to be the one on turn who leaves; otherwise no turn would have to be passed on.
        const auto leaving = std::ranges::find_if(players, isOnTurn);
        ASSERT_NE(leaving, players.end()) << way;
        // Somebody who stays and hears it all: the second player if the first one leaves, else the
        // first.
        const auto& other = players[leaving == players.begin() ? 1 : 0];
        const std::string gone = (*leaving)->id;
        (*leaving)->say(way);
        wait();
        EXPECT_EQ(other->last(way).getStringParam("LeaveGamePlayerID"), gone) << way;
        // The leaving and the new turn come in two messages, and the one with the turn has to be
        // the last.
        EXPECT_EQ(other->heard.back().methodName, "TimerExpiration") << way;
        EXPECT_NE(other->turn(), gone) << way;
        // The game's end is told to all who look on.
        const auto last = std::ranges::find_if(players, isOnTurn);
        (*last)->say("LeaveTable");
        wait();
        // Three began, so after two have left the game is decided, and the news of the second
        // leaving carries the result.
        EXPECT_TRUE(other->last("LeaveTable").has("ResScore")) << way;
        for (const auto& player : players) player->say("Logout");
        wait();
    }
}

TEST_F(GameServerTest, EachRefusalIsAnswered) {
    start(NO_ROBOTS);
    const auto players = game({"ann", "bob"});
    const auto cem = player("cem");
    enter(*cem, 1);
    // Cem comes to the running game without a seat. From there he asks for what takes a seat, a
    // right to the room or a free chair.
    cem->say("JoinRoom", {{"FollowPlayerMembershipID", account("ann").membershipID}});
    wait();
    // The one who is not on turn, whoever that is. Melding, drawing and moving tiles are then
    // refused because of the turn, whatever the message holds.
    const auto waiting = std::ranges::find_if(players, [](const auto& player) { return player->turn() != player->id; });
    RawPlayer& late = **waiting;
    const struct {
        RawPlayer& player;
        MethodObject message;
        int code;
    } cases[] = {
        {late, {"Meld", {{"TableSets", "1,1,0/0;"}}}, 1803},
        {late, {"GetTileFromPool", {}}, 1803},
        {late, {"MoveTile", {{"TilesMove", "1,1,1/0/0/0/0;"}}}, 1803},
        {late, {"JoinGame", {}}, 1361},
        {*cem, {"ReShuffleMessage", {}}, 1},
        {*cem, {"JoinTable", {{"SeatNumber", 1}}}, 1403},
        {*cem, {"JoinTable", {{"SeatNumber", 9}}}, 1403},
        {*cem, {"StartTilvoraRobot", {{"RobotMembershipID", houseRobots()[0].membership}, {"RobotSeatNumber", 1}}}, 1},
        {*cem, {"ChangeRoomAccessPermission", {{"NewAccessPermission", 1}}}, 1},
        {*cem, {"JoinRoom", {{"FollowPlayerMembershipID", "nobody"}}}, 1385},
        {*cem, {"JoinRoom", {{"RoomID", 4711}}}, 1380},
        {*cem, {"Dance", {}}, 1},
    };
    for (const auto& c : cases) {
        c.player.say(c.message.methodName, c.message.methodParams);
        wait();
        // A refusal bears the name of the request and is the last thing the asker hears. Clients
        // need that to know which request has failed.
        EXPECT_EQ(c.player.heard.back().methodName, c.message.methodName);
        EXPECT_EQ(c.player.heard.back().getIntParam("ErrorCode"), c.code) << c.message.methodName;
    }
    // Clients read this one in a good answer only.
    enter(*cem, 10);
    EXPECT_TRUE(cem->last("JoinRoom").isOk());
    // A good answer that carries a code all the same, so isOk alone does not tell the whole of it.
    EXPECT_EQ(cem->last("JoinRoom").getIntParam("ErrorCode"), 1407);
}

TEST_F(GameServerTest, NobodySeesAMoveThatCannotBe) {
    start({.countdown = 2, .seed = 7, .racks = {{tileOf(0, 1), tileOf(0, 2)}}});
    const auto players = game({"ann", "bob"});
    // The order matters, as each move meets the table that the ones before have left. The first
    // lays tile 1 from the rack on cell 5/2, so it cannot be laid again and the cell is taken for
    // tile 2. The last two move it from 5/2 to 9/2 and back to the rack.
    const struct {
        const char* move;
        int code;
    } cases[] = {
        {"1,1,1/0/0/5/2;", 0},     {"1,1,1/0/0/9/2;", 1803},  // laid already
        {"2,1,1/1/0/5/2;", 1803},                             // the cell is taken
        {"40,1,1/1/0/6/2;", 1803},                            // another's tile
        {"40,1,4/1/0/6/2;", 1803},                            // as only the server tells it
        {"1,1,2/5/2/9/2;", 0},     {"1,1,3/9/2/0/0;", 0},
    };
    for (const auto& c : cases) {
        players[0]->say("MoveTile", {{"TilesMove", c.move}});
        wait();
        EXPECT_EQ(players[0]->last("MoveTile").getIntParam("ErrorCode"), c.code) << c.move;
    }
    // The three moves with code 0. Refused ones are answered to Ann alone.
    EXPECT_EQ(players[1]->count("MoveTile"), 3);
}

TEST_F(GameServerTest, FriendsWhoBothOpenTheirOwnRoomsMeet) {
    start(NO_ROBOTS);
    const auto ann = player("ann"), bob = player("bob");
    const int cem = accounts.open({.userName = "cem"}, "pw").id;
    // Bob is a friend of both, while Ann and Cem are not made friends here.
    for (const int other : {account("ann").id, cem}) accounts.befriend(account("bob").id, other);
    // Opens the own room of the named player, asks for it by its number and checks whose room the
    // server really led to. openOwn works on a copy of the account, so that has to be saved before
    // the server can know the room.
    const auto expectRoom = [&](RawPlayer& who, const std::string& name, const std::string& host) {
        Account owner = account(name);
        rooms.openOwn(owner);
        accounts.save(owner);
        accounts.noteHere(owner.id, 2);
        who.say("JoinRoom", {{"RoomID", owner.roomID}});
        wait();
        who.say("GetTableView");
        wait();
        sit(who);
        EXPECT_EQ(who.last("JoinRoom").getIntParam("JoinRoomID"), account(host).roomID) << name;
    };
    expectRoom(*ann, "ann", "ann");
    // Ann, his friend, sits in her room already, so Bob's wish for his own leads to hers.
    expectRoom(*bob, "bob", "ann");
    bob->say("LeaveRoom");
    wait();
    accounts.noteHere(cem, 2);  // who may look for Bob there
    // Now another friend of Bob's is around, and asking for his own room gets him just that.
    expectRoom(*bob, "bob", "bob");
}

TEST_F(GameServerTest, APrivateRoomIsForItsOwnerAndTheirFriends) {
    start({.countdown = 2, .robots = 2, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    Account owner = account("ann");
    rooms.openOwn(owner);
    accounts.save(owner);
    ann->say("JoinRoom", {{"RoomID", owner.roomID}});
    wait();
    ann->say("ChangeRoomAccessPermission", {{"NewAccessPermission", PUBLIC_ACCESS}});
    ann->say("GetTableView");
    wait();
    sit(*ann);
    ann->say("ChangeRoomAccessPermission", {{"NewAccessPermission", PRIVATE_ACCESS}});
    wait(10);
    // The one JoinTable is Ann's own, although the rules would allow two robots.
    EXPECT_EQ(ann->count("JoinTable"), 1);  // no robot comes unasked

    const auto cem = player("cem");
    accounts.befriend(account("ann").id, account("cem").id);
    const MethodParam byNumber{"RoomID", owner.roomID}, following{"FollowPlayerMembershipID", owner.membershipID};
    // Neither the number nor following gets Bob, who is no friend, into a private room; once it is
    // public, he gets in. Cem, a friend, enters a private one, but a lock keeps him out even when
    // the access is public.
    const struct {
        RawPlayer& guest;
        int access;
        bool isLocked;
        MethodParam wish;
        int code;
    } cases[] = {{*bob, PRIVATE_ACCESS, false, byNumber, 1388},  {*bob, PRIVATE_ACCESS, false, following, 1388},
                 {*bob, FRIENDS_ACCESS, false, following, 1388}, {*bob, PUBLIC_ACCESS, false, byNumber, 0},
                 {*cem, PRIVATE_ACCESS, false, following, 0},    {*cem, FRIENDS_ACCESS, false, following, 0},
                 {*cem, PUBLIC_ACCESS, true, following, 1388}};
    for (const auto& c : cases) {
        // Changes a copy of the room and saves it, which spares a message from the owner for every
        // case.
        HostedRoom room = *rooms.find(owner.roomID);
        room.access = c.access;
        room.isLocked = c.isLocked;
        rooms.save(room);
        c.guest.say("JoinRoom", {c.wish});
        wait();
        EXPECT_EQ(c.guest.last("JoinRoom").getIntParam("ErrorCode"), c.code) << c.access << c.isLocked << c.wish.name;
    }

    // Bob has followed a link of hers. He may say yes when her game with another friend has begun.
    accounts.accept(account("bob").id, owner.id);
    HostedRoom room = *rooms.find(owner.roomID);
    room.isLocked = false;
    room.access = PRIVATE_ACCESS;
    rooms.save(room);
    accounts.noteHere(owner.id, 1);
    bob->say("JoinRoom", {following});
    wait();
    EXPECT_EQ(bob->last("JoinRoom").getIntParam("ErrorCode"), 0);
}

TEST_F(GameServerTest, AnAbsentPlayerLosesTheGameAndTheSeat) {
    start({.countdown = 2, .turnSeconds = 10, .seed = 7});
    const auto players = game({"ann", "bob", "cem"});
    RawPlayer &ann = *players[0], &bob = *players[1], &cem = *players[2];
    // Cem does nothing. A round takes his 10 seconds and a little for the other two, so 100
    // seconds are plenty for him to miss three turns; the third message puts him out of the game
    // and off his seat.
    for (int seconds = 0; seconds < 100; ++seconds) {
        if (ann.turn() == ann.id) ann.say("GetTileFromPool");
        if (bob.turn() == bob.id) bob.say("GetTileFromPool");
        wait(1);
    }
    EXPECT_EQ(bob.count("TimerExpiration"), 3);
    const MethodObject end = bob.last("TimerExpiration");
    EXPECT_TRUE(end.getBooleanParam("ServerActivatedLeaveGame"));
    EXPECT_EQ(end.getStringParam("LeaveTablePlayerID"), cem.id);

    // A seat outside a game is kept for some minutes.
    ann.say("LeaveGame");
    wait(5);
    ann.disconnect();
    // After two minutes without a connection Ann still has her seat, after four it is gone. The
    // time it is kept has to lie between these.
    wait(120);
    EXPECT_EQ(bob.count("Logout"), 0);
    wait(120);
    EXPECT_EQ(bob.last("Logout").getStringParam("LeaveTablePlayerID"), ann.id);
}

TEST_F(GameServerTest, WhoMovesTilesUntilTheLastSecondIsThere) {
    start({.countdown = 2, .turnSeconds = 10, .seed = 7, .racks = {{tileOf(0, 1)}}});
    const auto players = game({"ann", "bob"});
    RawPlayer &ann = *players[0], &bob = *players[1];
    for (int seconds = 0; seconds < 100; ++seconds) {
        if (bob.turn() == bob.id) bob.say("GetTileFromPool");
        // Sent every second while she is on turn, but just the first in a turn can succeed, as the
        // tile is laid by then. She never draws, so her turns all run out.
        if (ann.turn() == ann.id) ann.say("MoveTile", {{"TilesMove", "1,1,1/0/0/5/2;"}});  // once in each turn
        wait(1);
    }
    // More than the three turns after which an idle player is out in the test above, and she is
    // still in the game.
    EXPECT_GT(bob.count("TimerExpiration"), 5);
    EXPECT_FALSE(bob.last("TimerExpiration").getBooleanParam("ServerActivatedLeaveGame"));
}

TEST_F(GameServerTest, WhoIsNotThereOrCannotPayPlaysNoGame) {
    start(NO_ROBOTS);
    const auto ann = player("ann"), bob = player("bob"), cem = player("cem"), dan = player("dan");
    Account poor = account("dan");
    // One less than the 10 that a game costs in this room.
    poor.balance = 9;
    accounts.save(poor);
    for (RawPlayer* one : {ann.get(), bob.get(), cem.get(), dan.get()}) {
        enter(*one, 1);
        sit(*one);
    }
    ann->disconnect();
    wait(3);
    // Ann and Dan are left out and pay nothing, and the other two play without waiting for them.
    EXPECT_EQ(bob->last("StartNewGame").getStringParam("PlayerIDs"), bob->id + "," + cem->id + ",");
    EXPECT_EQ(account("ann").balance, 500);
    EXPECT_EQ(account("dan").balance, 9);
}

TEST_F(GameServerTest, AConnectionWithoutAPlayerEndsAfterAMinuteOfSilence) {
    start(NO_ROBOTS);
    const auto ann = player("ann");
    // Connects but does not log in, so for the server there is no player behind it.
    RawPlayer stranger(account("ann"));
    wait(50);
    // Starts the minute anew: after 100 seconds in all the silence is just 50 long, and 20 more
    // make it 70. Ann has logged in and stays connected through all of it.
    stranger.say("KeepAlive");
    wait(50);
    EXPECT_TRUE(stranger.isConnected());
    wait(20);
    EXPECT_FALSE(stranger.isConnected());
    wait(600);
    EXPECT_TRUE(ann->isConnected());
}

TEST_F(GameServerTest, ADeviceHearsThatAnotherOneGoesOnWithItsGame) {
    start(NO_ROBOTS);
    const auto players = game({"ann", "bob"});
    RawPlayer other(account("ann"));
    wait();
    // Uses the token of the first device instead of logging in, so both speak for one session.
    other.token = players[0]->token;
    other.say("GetTableView");
    wait();
    EXPECT_EQ(players[0]->last("Logout").getStringParam("GLToken"), other.token);
    players[0]->say("KeepAlive");  // on its way when the goodbye came
    wait();
    // The late message from the old device must not take the session back, or the two would throw
    // each other out in turn.
    EXPECT_EQ(other.count("Logout"), 0);
}

TEST_F(GameServerTest, OnlyTimeInGamesThatCostSomethingCountsForGifts) {
    // Turns of 3000 seconds, so that nobody is put out for idling while the time is measured.
    start({.countdown = 2, .turnSeconds = 3000, .seed = 7});
    const auto players = game({"ann", "bob"});
    wait(60);
    // About 1 second of the game has passed when game() returns, after a countdown of 2 within its
    // wait of 3; with these 60 that makes 61. The second minute, spent outside a game, adds
    // nothing.
    EXPECT_NEAR(accounts.playTime(account("ann")), 61, 2);
    players[0]->say("LeaveGame");
    wait(60);
    EXPECT_NEAR(accounts.playTime(account("ann")), 61, 2);
}

TEST_F(GameServerTest, WhoCameBackByAnotherWayIsNotTakenOutWithTheOldSession) {
    start({.countdown = 2, .turnSeconds = 3000, .seed = 7});
    const auto players = game({"ann", "bob"});
    RawPlayer &ann = *players[0], &bob = *players[1];
    ann.disconnect();
    // A new login for the same account, while the server may still keep a seat for the old
    // connection.
    const auto again = player("ann");
    again->say("JoinRoom", {{"FollowPlayerMembershipID", account("bob").membershipID}});
    wait();
    again->say("GetTableView");
    // As long as it takes an absent player to lose the seat in the test above. The end of the old
    // session must not remove Ann, who is there by the new one.
    wait(240);  // by then the server has forgotten the connection that was lost
    EXPECT_EQ(bob.count("Logout"), 0);
    again->say("GetTableView");
    wait();
    EXPECT_EQ(again->last("GetTableView").getStringParam("PlayerIDs"), ann.id + "," + bob.id + ",");

    // Friends come to where she is now, not to where she was.
    again->disconnect();
    const auto elsewhere = player("ann"), cem = player("cem");
    enter(*elsewhere, 13);
    cem->say("JoinRoom", {{"FollowPlayerMembershipID", account("ann").membershipID}});
    wait();
    EXPECT_EQ(cem->last("JoinRoom").getStringParam("RoomID"), elsewhere->last("JoinRoom").getStringParam("RoomID"));
}

// Needs no server. The memberships have to stand in the config in the same order as in
// houseRobots(). If the file cannot be read, the text stays empty and the test fails.
TEST(HouseRobotsTest, AreThoseThatClientsAskFor) {
    std::ifstream file(SOURCE_DIR "/assets/Config.xml");
    const std::string config(std::istreambuf_iterator<char>(file), {});
    std::vector<std::string> memberships;
    for (const HouseRobot& robot : houseRobots()) memberships.push_back(robot.membership);
    EXPECT_THAT(config, HasSubstr("<robotsGUIList>" + join(memberships) + "</robotsGUIList>"));
}

TEST_F(GameServerTest, ARoomIsAsItsOwnerWantsIt) {
    start({.countdown = 2, .seed = 7});
    const auto players = game({"ann", "bob"});
    EXPECT_EQ(players[0]->last("StartNewGame").getIntParam("GameTurnTimeOut"), 60);
    const int id = players[0]->last("JoinRoom").getIntParam("JoinRoomID");
    HostedRoom room = *rooms.find(id);
    // Saved while a game is running, which keeps its 60 seconds; the next one takes the 30.
    room.turnSeconds = 30;
    rooms.save(room);
    players[0]->say("LeaveGame");
    wait(5);
    for (const auto& player : players) player->say("JoinGame");
    wait(3);
    EXPECT_EQ(players[0]->last("StartNewGame").getIntParam("GameTurnTimeOut"), 30);

    // Another room is another one, though this one has a free seat.
    players[0]->say("LeaveRoom");
    wait();
    enter(*players[0], 1);
    EXPECT_NE(players[0]->last("JoinRoom").getIntParam("JoinRoomID"), id);
}

TEST_F(GameServerTest, PlayersHaveTurnsThatTheyLike) {
    start({.countdown = 2, .robots = 1, .robotWait = 1, .seed = 7});
    const auto ann = player("ann"), bob = player("bob");
    // Equal bounds leave one length to choose from. The account has to be saved for rooms that Bob
    // enters later, and setTurns is for those he has already.
    const auto likes = [&](int shortest, int longest) {
        Account account = this->account("bob");
        account.shortestTurn = shortest;
        account.longestTurn = longest;
        accounts.save(account);
        rooms.setTurns(account);
    };
    for (const int category : {1, 12}) {
        likes(60, 60);
        enter(*ann, category);
        sit(*ann);
        likes(120, 120);
        enter(*bob, category);
        sit(*bob);
        for (RawPlayer* player : {ann.get(), bob.get()}) {  // in practice no robot comes by itself
            // Forgets the round before, so that the StartNewGame looked at below is from this one.
            player->heard.clear();
            player->say("StartTilvoraRobot",
                        {{"RobotMembershipID", houseRobots()[0].membership}, {"RobotSeatNumber", 3}});
        }
        wait(20);
        // Bob likes 120 and so does not land at Ann's table with its 60; each of them has a game
        // with a robot in a room of their own.
        EXPECT_EQ(ann->last("StartNewGame").getIntParam("GameTurnTimeOut"), 60) << category;
        EXPECT_EQ(bob->last("StartNewGame").getIntParam("GameTurnTimeOut"), 120) << category;
        likes(30, 30);  // at the table
        bob->say("LeaveGame");
        wait(5);
        bob->say("JoinGame");
        wait(20);
        EXPECT_EQ(bob->last("StartNewGame").getIntParam("GameTurnTimeOut"), 30) << category;
    }
    likes(30, 120);  // all, and has the usual ones again
    EXPECT_EQ(rooms.find(account("bob").practiceRoomID)->turnSeconds, 60);

    Account old = account("bob");  // its rooms are from a time before wishes counted
    // The longest turn is 120 from the call above, so this leaves just 120. The practice room
    // follows the wish when the rooms are opened, while his own room keeps its 60.
    old.shortestTurn = 120;
    rooms.openOwn(old);
    EXPECT_EQ(rooms.find(old.practiceRoomID)->turnSeconds, 120);
    EXPECT_EQ(rooms.find(old.roomID)->turnSeconds, 60);
}

TEST_F(GameServerTest, DealsWhatTheRoomShows) {
    start({.countdown = 2, .seed = 7});
    // game() would open the accounts with skill 1, so they are opened here with the 9 that this
    // test needs.
    accounts.open({.userName = "ann", .skill = 9}, "pw");
    accounts.open({.userName = "bob", .skill = 9}, "pw");
    const auto players = game({"ann", "bob"}, 14);
    // Two racks of 14 take 28 tiles, which leaves 80 of the 108 in the pool.
    EXPECT_EQ(players[0]->last("StartNewGame").getIntParam("PoolTilesCount"), 104 + 4 - 28);
}

TEST_F(GameServerTest, ADrawKeepsTheRacksOrder) {
    HouseRules rules = NO_ROBOTS;
    rules.racks = {{tileOf(0, 1), tileOf(0, 2), tileOf(0, 3)}, {tileOf(1, 1)}};
    start(rules);
    const auto players = game({"ann", "bob"});
    RawPlayer& ann = *players[0];
    EXPECT_EQ(ann.last("StartNewGame").getStringParam("PlayerRack"), "1,1;2,1;3,1;");
    // Tile 3 now comes first, at 0/0, and tile 1 after it, at 1/0. The order is sent along with
    // the draw and has to come back in the next table view.
    ann.say("GetTileFromPool", {{"CurrentPlayerRack", "3,1,0/0;1,1,1/0;2,1,2/0;"}});
    wait();
    ann.say("GetTableView");
    wait();
    EXPECT_THAT(ann.last("GetTableView").getStringParam("Tiles"), AllOf(HasSubstr("3,1,0/0;"), HasSubstr("1,1,1/0;")));
}

TEST_F(GameServerTest, ABoosterLastsForOneGameAndPaysForItsWin) {
    start(NO_ROBOTS);
    accounts.open({.userName = "7_fb", .displayName = "Ann", .boosters = 2}, "pw");  // a friend has sent them
    const auto players = game({"7_fb", "bob"});
    players[1]->say("LeaveTable");
    wait();
    // One booster of two is used up by this game. The win leaves Ann 20 up, against 15 for the
    // same win without a booster in the test below.
    EXPECT_EQ(account("7_fb").boosters, 1);
    EXPECT_EQ(account("7_fb").balance, 520);
}

TEST_F(GameServerTest, SkillRisesAsTheForecastSaid) {
    start(NO_ROBOTS);
    const auto players = game({"ann", "bob"});
    const int before = account("ann").rankPercent;
    // Has to be taken before the win, as it starts from the standing the account has at that
    // moment. The first entry is the one that this game must match.
    const auto forecast = Accounts::forecast(account("ann"));
    for (const Standing& standing : forecast) EXPECT_GT(standing.rankPercent, before);
    players[1]->say("LeaveTable");
    wait();
    EXPECT_EQ(account("ann").rankPercent, forecast[0].rankPercent);
    // The value from before is Ann's, but both accounts were opened alike, so it is Bob's too.
    EXPECT_LT(account("bob").rankPercent, before);
    EXPECT_EQ(account("ann").balance, 515);
    EXPECT_EQ(Accounts::lastDay(account("ann")).won, 1);
    EXPECT_EQ(Accounts::lastDay(account("bob")).won, 0);
    EXPECT_EQ(Accounts::lastDay(account("bob")).played, 1);
    // A day later the game has dropped out of the last day.
    wait(24 * 60 * 60);
    EXPECT_EQ(Accounts::lastDay(account("ann")).played, 0);
}

TEST_F(GameServerTest, AtTheHighestLevelAWinTakesNothing) {
    // A win is worth 30 percent here. From 60 it leads to 90; from 90 to 120, which is the next
    // level with 20 left over. At level 150 there is no next one, so 90 ends at 100 instead.
    const struct {
        Standing before, after;
    } cases[] = {{{149, 60}, {149, 90}}, {{149, 90}, {150, 20}}, {{150, 60}, {150, 90}}, {{150, 90}, {150, 100}}};
    for (const auto& c : cases) {
        const Standing won = Accounts::forecast({.skill = c.before.skill, .rankPercent = c.before.rankPercent})[0];
        EXPECT_EQ(won.skill, c.after.skill) << c.before.skill << ' ' << c.before.rankPercent;
        EXPECT_EQ(won.rankPercent, c.after.rankPercent) << c.before.skill << ' ' << c.before.rankPercent;
    }
    // Earlier versions knew no highest level, and rooms refused whoever was above it.
    accounts.open({.userName = "ann", .skill = 163, .rankPercent = 40}, "pw");
    wait();
    // Read by a new Accounts object from what was stored, after the wait gave time for storing;
    // 163 comes back as 150.
    EXPECT_EQ(Accounts().named("ann")->skill, 150);
}

}  // namespace
}  // namespace tilvora::localserver
