/*
 * Plays games with a simulated player against a local server, interrupts them by ending the
 * program, cutting the network or looking away, and checks where the player stands afterwards.
 * KilledPlayer supplies the common steps: it gets into a game, describes the player's place there
 * as one text, and starts the program again. Tests take that text before the interruption and
 * compare it after, or look at the screen and the words the player reads. Several steps move the
 * simulated desktop's clock by hand to hit a chosen moment.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

#include "base/Random.h"
#include "base/TextTools.h"
#include "framework/Lang.h"
#include "framework/protocol/MethodName.h"
#include "game/board/TilesContainer.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "game/windows/GeneralView.h"
#include "tests/FromOutside.h"
#include "tests/game/FingerPlayer.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

/// A player whose program ends without a word, in the middle of a game.
struct KilledPlayer : FingerPlayer {
    using FingerPlayer::FingerPlayer;

    /// What the player would miss: the table, and the tiles that are theirs.
    static std::string place() {
        // Sorted numbers make the text independent of the order in which the rack holds its tiles.
        // Value and deck both enter, so with decks 0 and 1 twins stay apart: value 5 gives 10 and
        // 11. The tiles on the table are left out, since others may lay some there while the
        // player is away.
        std::vector<int> tiles;
        for (const Tile tile : models().rack.matrix().tiles()) tiles.push_back(2 * tile.value + tile.deck);
        std::ranges::sort(tiles);
        std::string text = "room " + models().game.room.roomID + " game " + std::to_string(models().game.gameID) + ":";
        for (const int tile : tiles) text += " " + std::to_string(tile);
        return text;
    }
    /// In a game against somebody who can give up.
    std::unique_ptr<localserver::RawPlayer> playWithGuest() {
        // The player has to sit at a table first, because the guest finds the room through the
        // player's membershipID. The waits around the login let it be answered before the guest
        // asks for the room. The results of goHome() and waitFor() are dropped, so callers check
        // isPlaying() themselves.
        goHome();
        takeBonus();
        finger().tap("rooms");
        waitFor(30, [] { return models().table.isSelfPlayer(); });
        auto guest = std::make_unique<localserver::RawPlayer>(servers.accounts.open({.userName = "guest"}, "pw"));
        wait(1);
        guest->login();
        wait(1);
        guest->say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
        guest->say("JoinTable", {{"SeatNumber", 2}});
        guest->say("JoinGame");
        beginGame();
        wait(2);
        return guest;
    }
    /// To their ends, as the service counts them.
    int gamesPlayed() const { return servers.accounts.all().begin()->second.gamesPlayed; }
    // Both are needed: a player who sits at a table before the game begins is on the game screen
    // already, while no game is in progress. Static, so that it can be handed to waitFor() as it
    // is.
    static bool isPlaying() { return ScreenState::inGame() && models().game.isGameProgressStatus(); }
    /// The program ends and is started again; true when the player is in a game again in that time.
    bool comesBack(double seconds) {
        // False means only that the time ran out. The program stays started, so a caller can go on
        // from there, for instance when the game has ended meanwhile.
        end();
        start();
        return waitFor(seconds, isPlaying);
    }
    /// The service has two routers, and "one" is where this player begins.
    void useTwoRouters() {
        // Lasting, so that the answer also holds for the start after end(). The addresses "one"
        // and "two" are the names that deadHosts takes, which lets a test silence one router or
        // both. Call it before entering a game, so that the first start gets this answer too.
        servers.community.mishap("UDDI", {.body = "<x><Env id='1' name='production' active='true'><Servers>"
                                                  "<Server name='Router' address='one' port='7700'/>"
                                                  "<Server name='Router2' address='two'/>"
                                                  "<Server name='WebSite' address='http://127.0.0.1:7701'/>"
                                                  "</Servers></Env></x>",
                                          .isLasting = true});
    }
};

/// At any moment of a turn, in their own and in others'. TIMES=100 tries it longer.
TEST(Return, AKilledGameGoesOnAtTheSameTableWithTheSameTiles) {
    const int times = fromOutside("TIMES", 6);
    // The fixed seed repeats the same turns and pauses on each run, so a failure reported for some
    // i can be met again.
    Random chance(7);
    KilledPlayer player;
    ASSERT_TRUE(player.enterGame());
    for (int i = 0; i < times; ++i) {
        // Counted before the turns, so that a game which ends during them or during the absence is
        // noticed below.
        const int games = player.gamesPlayed();
        player.playTurns(chance.whole(0, 2));
        // Draws are tenths of a second: 17 moves the clock by 1.7. Uneven steps let the end fall
        // at different moments of a turn.
        player.desktop.clock().advance(chance.whole(2, 30) / 10.0);  // a tile that was asked for has come
        const std::string before = KilledPlayer::place();
        const bool isBack = player.comesBack(8);
        // This has to come before the check of isBack, since without a running game there is
        // nothing to come back to. A new game is entered for the next round, and this round
        // compares nothing.
        if (player.gamesPlayed() != games) {  // it was over
            ASSERT_TRUE(player.enterGame()) << i;
            continue;
        }
        ASSERT_TRUE(isBack) << i;
        EXPECT_EQ(KilledPlayer::place(), before) << i;
    }
}

TEST(Return, NothingOnTheWayBackLosesTheGame) {
    // Each case interferes after the restart and has its own time limit, counted from the end of
    // happens(). The lambdas capture nothing, so they convert to plain function pointers.
    const struct {
        const char* name;
        void (*happens)(KilledPlayer&);
        double seconds;
    } cases[] = {
        {"nothing", [](KilledPlayer&) {}, 8},
        {"the first router is dead", [](KilledPlayer& player) { player.network().deadHosts = {"one"}; }, 8},
        {"the player looks away while an open game is looked for",
         [](KilledPlayer& player) {
             // The result is dropped: should the search not be seen running within 5 seconds, the
             // player looks away all the same, and the checks below still apply.
             player.waitFor(5, [] { return logic().probe.isRunning(); });
             player.lookAway(5);
         },
         10},
        {"the player looks away while the art is made",
         [](KilledPlayer& player) {
             player.waitFor(5, [] { return TilesContainer::i().stock.art.isReady(); });
             player.lookAway(5);
         },
         10},
        {"the player looks away on the way into the room",
         [](KilledPlayer& player) {
             player.waitFor(5, [] { return logic().watch.isOnTheWay(); });
             player.lookAway(5);
         },
         10},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        KilledPlayer player;
        player.useTwoRouters();
        ASSERT_TRUE(player.enterGame());
        // No turn is played by hand between this and the end of the program, so the same room,
        // game and tiles are expected afterwards.
        const std::string before = KilledPlayer::place();
        player.end();
        player.start();
        c.happens(player);
        EXPECT_TRUE(player.waitFor(c.seconds, KilledPlayer::isPlaying));
        EXPECT_EQ(KilledPlayer::place(), before);
    }
}

/// Players who miss their turns lose the seat, perhaps just while the program finds its way back.
TEST(Return, NobodyStandsAtATableWhoseGameIsOver) {
    using localserver::HouseRules;
    // Ten pauses, from 13 to 17.5 seconds, shift the way back against the loss of the seat. Steps
    // of 0.5 are exact in binary, so the loop stops before 18 without drift.
    for (double pause = 13; pause < 18; pause += 0.5) {
        KilledPlayer player({.rules = {.countdown = 5,
                                       .turnSeconds = 5,
                                       .robotPause = 1,
                                       .robots = 2,
                                       .robotsDo = HouseRules::Robots::Draw,
                                       .seed = 7}});
        ASSERT_TRUE(player.enterGame());
        player.end();
        // With the program ended, this is time in which the table goes on without the player,
        // whose turns last 5 seconds.
        player.desktop.clock().advance(pause);
        player.start();
        player.wait(4.5);
        player.network().breakAll();
        EXPECT_TRUE(player.waitFor(40, ScreenState::atHome)) << pause;
        player.wait(1);
        const std::string seen = player.seen();
        const bool isLate = seen.find("Your game is over") != std::string::npos;
        // Comparing two truth values for inequality asks for exactly one of the two messages:
        // neither, or both at once, fails.
        EXPECT_NE(isLate, seen.find("You had to leave the table") != std::string::npos) << pause;
    }
}

/// The last opponent gives up while the player looks for the game.
TEST(Return, AGameThatIsWonOnTheWayBackIsToldAndLeadsIntoNoOther) {
    // The moment of giving up decides what is expected. Half a second after a killed program
    // starts, the player ends up at home with one text; after 3 seconds, on the game screen with
    // another. The words are keys that text() turns into what is shown.
    const struct {
        bool isKilled;   // or at home, since the network was away
        double givesUp;  // seconds after the player has begun to look
        const char* screen;
        const char* words;
    } cases[] = {{false, 0, "home", "UI_game_over_win_last_game"},
                 {false, 1, "game", "UI_game_over_win_last_game"},
                 {true, 0.5, "home", "UI_Notif_game_over_lose"},
                 {true, 3, "game", "UI_game_over_win_last_game"}};
    for (const auto& c : cases) {
        SCOPED_TRACE((c.isKilled ? "killed, " : "at home, ") + std::to_string(c.givesUp));
        KilledPlayer player({.rules = {.countdown = 5, .turnSeconds = 60, .seed = 7}});
        const auto guest = player.playWithGuest();
        ASSERT_TRUE(KilledPlayer::isPlaying());
        if (c.isKilled) {
            player.end();
            player.start();
        } else {
            // Breaking the connections would not be enough, as the program could connect again and
            // return to the table. Being unreachable keeps it out until it goes home.
            player.network().isUnreachable = true;
            player.network().breakAll();
            ASSERT_TRUE(player.waitFor(40, ScreenState::atHome));
            player.network().isUnreachable = false;
            // The guest needs a connection again before LeaveGame can reach the server.
            guest->connect();
            player.wait(2);
            player.finger().tap("rooms");
        }
        player.wait(c.givesUp);
        guest->say("LeaveGame");
        EXPECT_TRUE(player.waitFor(10, [&] { return contains(FingerPlayer::seen(), text(c.words)); }));
        // Ten seconds after the words, a late step into another game would show in the screen or
        // in the seat.
        player.wait(10);
        EXPECT_EQ(ScreenState::currentScreen(), c.screen);
        const localserver::Account& account = *player.servers.accounts.member(logic().membershipID);
        // Winnings booked in the server's account while the player was away must have arrived in
        // the program's own figure.
        EXPECT_EQ(models().game.account.userBalance, account.balance);
        // selfPlayer() is tested before it is followed, since it can be null. No player and an
        // inactive one are both accepted.
        EXPECT_FALSE(models().table.selfPlayer() && models().table.selfPlayer()->playerIsActive);
    }
}

/// At home they have read that any room leads back to it.
TEST(Return, AGameThatWasWonUnheardLeadsIntoNoOtherThoughARoomWasChosenWithoutTheNetwork) {
    KilledPlayer player({.rules = {.countdown = 5, .turnSeconds = 60, .seed = 7}});
    const auto guest = player.playWithGuest();
    ASSERT_TRUE(KilledPlayer::isPlaying());
    guest->say("LeaveGame");
    player.wait(0.07);  // the server has heard, the player hasn't
    ASSERT_TRUE(player.loseTheGame());
    // The tap falls into the time without network, so the choice of a room is still pending when
    // the network returns 3 seconds later. News of the won game must then prevail over it, and
    // home must remain the screen.
    player.network().isUnreachable = true;
    player.wait(1);
    player.finger().tap("rooms");
    player.wait(3);
    player.network().isUnreachable = false;
    player.wait(20);
    EXPECT_TRUE(contains(FingerPlayer::seen(), text("UI_game_over_win_last_game"))) << FingerPlayer::seen();
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

TEST(Return, TheGiftsForPlayingAreThereToo) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitForTurn());
    EXPECT_TRUE(FingerPlayer::canPress("bonusCountdown"));
    player.end();
    player.start();
    // Nobody taps a room after the restart: the start itself has to lead back into the game.
    ASSERT_TRUE(player.waitForTurn());
    player.wait(1);
    EXPECT_TRUE(FingerPlayer::canPress("bonusCountdown"));
}

TEST(Return, WithoutTheGamesArtThePlayerIsAtHome) {
    KilledPlayer player;
    ASSERT_TRUE(player.enterGame());
    player.end();
    player.start();
    // Steps of 2 milliseconds, at most 5000 of them or 10 seconds, stop right after the panel's
    // art is there. Coarser steps could jump over the gap in which the art of rack and tiles is
    // still to come.
    for (int i = 0; i < 5000 && !GameButtonsPanelStar::i().art.isReady(); ++i) player.desktop.clock().advance(0.002);
    RackManager::i().art.release();
    TilesContainer::i().stock.art.release();
    player.wait(18);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    EXPECT_TRUE(FingerPlayer::canPress("practice"));
}

/// The game is paid for.
TEST(Return, ARoomLeadsBackToTheGameWithoutACoin) {
    KilledPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitForTurn());
    const std::string before = KilledPlayer::place();
    player.network().isUnreachable = true;
    player.network().breakAll();
    ASSERT_TRUE(player.waitFor(40, ScreenState::atHome));
    player.network().isUnreachable = false;
    player.wait(5);
    // Only the program's figure is set to zero; the server's account is untouched. The way back to
    // the open game must not depend on it, and the same place() afterwards shows that no new game
    // was begun.
    models().game.account.userBalance = 0;
    player.finger().tap("rooms");
    EXPECT_TRUE(player.waitFor(10, KilledPlayer::isPlaying));
    EXPECT_EQ(KilledPlayer::place(), before);
}

/// After a start that has not looked for their game.
TEST(Return, WhoPlaysWithFriendsKnowsThatRoomAgain) {
    KilledPlayer player({.rules = {.countdown = 5, .seed = 7}});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    localserver::Accounts& accounts = player.servers.accounts;
    // The host is read before the new account is opened, so the first entry is still the player's
    // own.
    const int host = accounts.all().begin()->first, guest = accounts.open({.userName = "ann"}, "pw").id;
    accounts.befriend(host, guest);
    localserver::RawPlayer ann(*accounts.withID(guest));
    player.wait(1);
    ann.login();
    player.finger().tap("friendsTab");
    ASSERT_TRUE(player.waitFor(30, [] { return models().table.isSelfPlayer(); }));
    // The room's ID is taken from the host's account on the server, so the host must be seated
    // before the friend can ask for it.
    ann.say("JoinRoom", {{"RoomID", accounts.withID(host)->roomID}});
    ann.say("JoinTable", {{"SeatNumber", 3}});
    ann.say("JoinGame");
    ASSERT_TRUE(player.waitFor(30, KilledPlayer::isPlaying));
    // Done before the program ends, so that the next start stays at home and only the tap on the
    // tab leads back.
    ScreenState::resetLastInGamePresence();
    player.end();
    ASSERT_TRUE(player.goHome());
    player.wait(2);
    player.finger().tap("friendsTab");
    ASSERT_TRUE(player.waitFor(10, KilledPlayer::isPlaying));
    player.wait(1);
    EXPECT_TRUE(ScreenState::isPWFmode);
    // The mode flag alone is not enough: the words shown on asking for home have to name the 10
    // coins as well.
    generalView().navigatorClicked("home");
    player.wait(1);
    EXPECT_NE(FingerPlayer::seen().find("10 coins"), std::string::npos) << FingerPlayer::seen();
}

/// They have chosen them at the table, after they came in.
TEST(Return, TurnsLastAsLongAsThePlayerLikesToo) {
    // Each case disturbs the beginning or the course of the game in its own way. With a countdown
    // of 5 seconds, looking away for 10 covers the whole beginning.
    const std::pair<const char*, void (*)(KilledPlayer&)> cases[] = {
        {"the game begins unseen", [](KilledPlayer& player) { player.lookAway(10); }},
        {"the program is killed",
         [](KilledPlayer& player) {
             player.waitFor(20, KilledPlayer::isPlaying);
             player.comesBack(8);
         }},
        {"the connection is lost", [](KilledPlayer& player) {
             player.waitFor(20, KilledPlayer::isPlaying);
             player.loseTheGame();
             player.wait(5);
             player.finger().tap("rooms");
         }}};
    for (const auto& [name, happens] : cases) {
        KilledPlayer player({.rules = {.countdown = 5, .robots = 1, .seed = 7}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitFor(20, [] { return models().table.isSelfPlayer(); }));
        // This is a copy, so the change counts only once save() has put it back. It is made while
        // the player is seated and the countdown still runs. Shortest and longest are both 30,
        // which leaves 30 as the one possible turn time.
        localserver::Account account = player.servers.accounts.all().begin()->second;
        account.shortestTurn = account.longestTurn = 30;
        player.servers.accounts.save(account);
        happens(player);
        ASSERT_TRUE(player.waitFor(10, KilledPlayer::isPlaying)) << name;
        EXPECT_EQ(models().game.turnTime, 30) << name;
    }
}

/// An open game may wait behind a game server that does not answer.
TEST(Return, AtHomeBecauseOfASilentGameServerThePlayerReadsWhy) {
    // Both routers are dead in the first case, so unlike in the test with one dead router no
    // second way remains.
    const struct {
        const char* name;
        void (*happens)(KilledPlayer&);
    } cases[] = {
        {"no router is there", [](KilledPlayer& player) { player.network().deadHosts = {"one", "two"}; }},
        {"no login is answered",
         [](KilledPlayer& player) {
             // Each call provides for one login, so tries that follow the first go unanswered too.
             for (int i = 0; i < 9; ++i) player.servers.games.ignoreNext(MethodName::LOGIN);
         }},
    };
    for (const auto& c : cases) {
        KilledPlayer player;
        player.useTwoRouters();
        ASSERT_TRUE(player.enterGame());
        player.end();
        player.start();
        c.happens(player);
        EXPECT_TRUE(player.waitFor(20, ScreenState::atHome)) << c.name;
        // The explanation may come a little after the arrival at home, so it gets 2 seconds of its
        // own.
        EXPECT_TRUE(player.waitFor(2, [&] { return player.seen().find(text("UI_GameRunsOn")) != std::string::npos; }))
            << c.name;
    }
}

}  // namespace
}  // namespace tilvora
