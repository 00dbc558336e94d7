/*
 * Feeds two seats with updates as they come from the server and checks their state, or the
 * requests and events noted in asked. Seat 1 is ourselves, because its playerID is the 7 of the
 * session, and seat 2 is Bob. Time is moved by hand through the platform's clock, which makes
 * repeated requests countable.
 */
#include <limits>

#include "logic/model/PlayerModelEvent.h"
#include "logic/model/StillInGame.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct PlayerModelTest : ModelTest {
    PlayerModelTest() {
        seat(1).updateAllProperties({.playerID = "7", .membershipID = "ann"});
        seat(2).updateAllProperties({.playerID = "8", .membershipID = "bob"});
        game().gameStatus = GameStatus::PROGRESS;
        game().listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &PlayerModelTest::onQuestion);
        seat(1).listen(PlayerModelEvent::SKIP_TURN, this, &PlayerModelTest::onSkipped);
    }
    void onQuestion() { asked += "anybody? "; }
    void onSkipped(PlayerModelEvent::Skipped& skipped) {
        asked += skipped.showAutoModePromo ? "promotion " : "skipped ";
        // An offer counts as made when onAutoModeOffered confirms it. With isSeen off nothing is
        // confirmed, as if the player had not been shown it.
        if (skipped.showAutoModePromo && isSeen) seat(1).onAutoModeOffered();
    }
    bool isSeen = true;  // what is offered
    std::string skip() {
        seat(1).updateSkipTurn("7");
        seat(1).refresh();
        return taken();
    }
};

TEST_F(PlayerModelTest, FewerTilesAtTheEndOfATurnAreTheFirstMeld) {
    PlayerModel& bob = seat(2);
    bob.updateStartGame(14);
    bob.updateTurn(15);
    EXPECT_FALSE(bob.hasMelded);
    // A count in the middle of a turn proves nothing: the turn ends with 16, more than the 15
    // before.
    bob.updateNumberOfItems(12);  // three are laid, and taken back
    bob.updateTurn(16);
    EXPECT_FALSE(bob.hasMelded);
    bob.updateNumberOfItems(13);
    // numberOfItems is 13 already, so the drop can be seen only against an earlier count, such as
    // the 16 at the end of the last turn.
    bob.updateTurn(13);
    EXPECT_TRUE(bob.hasMelded);
    bob.updateStartGame(14);
    EXPECT_FALSE(bob.hasMelded);
}

/// Known with its game, also when the answer to it got lost or the player was away; "not yet" when nobody knows.
TEST_F(PlayerModelTest, TheFirstMeldBelongsToItsGame) {
    // Takes the way of a player who returns to a table, where a view brings the tile count instead
    // of a turn. In game 1 the fall from 17 to 14 tells of the meld, and 16 later does not undo
    // it. In game 2 the same 14 proves nothing until 11 follows.
    const auto isKnownInView = [](int gameID, int tiles) {
        game().gameID = gameID;
        seat(1).updateAllProperties({.isInGame = true, .tiles = tiles, .playerID = "7", .membershipID = "ann"});
        return seat(1).hasMelded;
    };
    EXPECT_FALSE(isKnownInView(1, 17));
    EXPECT_TRUE(isKnownInView(1, 14));
    seat(1).updateEmptySeat();  // at home
    EXPECT_TRUE(isKnownInView(1, 16));
    EXPECT_FALSE(isKnownInView(2, 14));
    EXPECT_TRUE(isKnownInView(2, 11));
    // Each call builds a new model, so what it knows must have been kept outside the object. The
    // order of the calls matters: -1 makes a view without a game, which drops what was kept, and
    // the same game number then starts from nothing.
    const auto isKnownAfterANewStart = [](int tiles) {
        PlayerModel self("player1", 1);
        self.updateAllProperties({.isInGame = tiles > 0, .tiles = tiles, .playerID = "7", .membershipID = "ann"});
        return self.hasMelded;
    };
    EXPECT_TRUE(isKnownAfterANewStart(14));
    EXPECT_FALSE(isKnownAfterANewStart(-1));
    EXPECT_FALSE(isKnownAfterANewStart(14)) << "another room's game of that number";
}

TEST_F(PlayerModelTest, NobodyHoldsMoreTilesThanTheSeatsCanShow) {
    seat(2).updateTurn(std::numeric_limits<int>::max());
    EXPECT_EQ(seat(2).numberOfItems, 99);
}

TEST_F(PlayerModelTest, TheWinnersCoinsAreSeenByEverybody) {
    for (const bool hasWon : {true, false}) {
        seat(2).updateCommunity({.userBalance = 500});
        // Both rounds report a bonus of 25, but it is added to this seat's 500 only when the seat
        // has won.
        seat(2).updateGameEnd({.selfWin = hasWon, .winnerTotalBonus = 25});
        EXPECT_EQ(seat(2).profile()->userBalance, hasWon ? 525 : 500);
    }
}

TEST_F(PlayerModelTest, LostTurnsAskWhetherAnybodyIsThere) {
    seat(1).updateStartGame(14);
    EXPECT_EQ(skip(), "skipped ");
    EXPECT_EQ(skip(), "anybody? skipped ");
    // Two lost turns in a row bring up the question. With the counter back at 0 the next one is
    // the first again.
    seat(1).skippedCounter = 0;  // a tile was drawn
    EXPECT_EQ(skip(), "skipped ");
    seat(1).updateGameEnd({});
    // There is no updateStartGame here: the view alone has to begin a new count, or this skip
    // would be the second and ask.
    seat(1).updateAllProperties({.isInGame = true, .playerID = "7", .membershipID = "ann"});
    EXPECT_EQ(skip(), "skipped ") << "the next game began during an absence";
}

TEST_F(PlayerModelTest, BeginnersAreOfferedThreeTimesToPlayAutomatically) {
    seat(1).updateCommunity({.gameSkill = 1});
    seat(1).updateStartGame(14);
    isSeen = false;
    // Unconfirmed offers use up neither the limit of one a game nor that of three in all.
    for (int i = 0; i < 5; ++i) EXPECT_NE(skip().find("promotion"), std::string::npos);
    isSeen = true;
    std::string offers;
    for (int i = 0; i < 5; ++i) {
        seat(1).updateStartGame(14);
        offers += skip();
        // Keeps the second skip from also bringing up "anybody? ", which would spoil the
        // comparison.
        seat(1).skippedCounter = 0;
        EXPECT_EQ(skip(), "skipped ");  // once a game
    }
    EXPECT_EQ(offers, "promotion promotion promotion skipped skipped ");
}

TEST_F(PlayerModelTest, ATakenSeatIsReplacedByTheNextFreeOne) {
    seat(1).updateEmptySeat();
    // The refused join is remembered until a seat gets free while no game runs. It is then used
    // up: the last updateEmptySeat asks for nothing.
    game().updateJoinTableError(1403);
    seat(2).updateEmptySeat();
    EXPECT_EQ(taken(), "");  // not while a game runs
    seat(2).updateAllProperties({.playerID = "8"});
    game().gameStatus = GameStatus::NO_GAME;
    seat(2).updateEmptySeat();
    EXPECT_EQ(taken(), "join2 ");
    platform.clock().advance(2);
    EXPECT_EQ(taken(), "view ");
    seat(2).updateEmptySeat();
    EXPECT_EQ(taken(), "");
}

TEST_F(PlayerModelTest, AProfileIsAskedForUntilItComes) {
    seat(2).activatePlayerDataProcess(true);
    seat(2).activatePlayerDataProcess(true);
    platform.clock().advance(20);
    // Three requests fall into the first 20 seconds and just two into the next 60, so the pauses
    // grow. Once updateCommunity has delivered, the clock brings no more.
    EXPECT_EQ(taken(), "profile profile profile ");
    platform.clock().advance(60);
    EXPECT_EQ(taken(), "profile profile ") << "the service may be out for long";
    seat(2).activatePlayerDataProcess(true);
    seat(2).updateCommunity({.displayName = "Bob"});
    platform.clock().advance(20);
    EXPECT_EQ(taken(), "profile ");
    EXPECT_EQ(seat(2).displayName(), "Bob");
}

TEST_F(PlayerModelTest, AProfileIsAskedForAgainWhenItsPlayerComesBack) {
    const PlayerModel::Seat bob{.playerID = "8", .membershipID = "bob"};
    seat(2).updateAllProperties(bob);
    seat(2).activatePlayerDataProcess(true);
    // Leaving ends the repeats, so 8 seconds add nothing to the first request. It must not block a
    // new one when Bob returns.
    seat(2).updateEmptySeat();
    platform.clock().advance(8);
    EXPECT_EQ(taken(), "profile ");
    seat(2).updateAllProperties(bob);
    seat(2).activatePlayerDataProcess(true);
    EXPECT_EQ(taken(), "profile ");
}

/// Its coins may be those from before the game, or lack the price already.
TEST_F(PlayerModelTest, AProfileFromAboutTheBeginOfAGameIsAskedForAgain) {
    for (const bool isAnswered : {true, false}) {
        seat(2).activatePlayerDataProcess(true);
        if (isAnswered) seat(2).updateCommunity({});
        taken();
        // The start of a game is learned in two ways, by its own message or by a view after an
        // absence, and either must ask again, whether the earlier request was answered or is still
        // open.
        isAnswered ? seat(2).updateStartGame(14)
                   : seat(2).updateAllProperties({.isInGame = true, .playerID = "8", .membershipID = "bob"});
        EXPECT_EQ(taken(), "profile ") << isAnswered;
        seat(2).updateGameEnd({});
        // Answers the request just made, so that the second round does not begin with one open.
        seat(2).updateCommunity({});
        platform.clock().advance(5);
    }
}

TEST_F(PlayerModelTest, TheNextPlayerOnASeatHasAProfileOfTheirOwn) {
    seat(2).updateCommunity({.displayName = "Bob"});
    seat(2).updateEmptySeat();
    EXPECT_EQ(seat(2).displayName(), "Bob");  // who has just left is still named
    seat(2).updateAllProperties({.playerID = "8", .membershipID = "bob"});
    EXPECT_EQ(seat(2).displayName(), "Bob");
    // Leaves a request for Bob open when Cleo takes the seat. The change of membershipID must
    // clear his name, and his open request must not stand in the way of hers.
    seat(2).activatePlayerDataProcess(true);
    seat(2).updateAllProperties({.playerID = "9", .membershipID = "cleo"});
    EXPECT_EQ(seat(2).displayName(), "");
    taken();
    seat(2).activatePlayerDataProcess(true);
    EXPECT_EQ(taken(), "profile ");
}

}  // namespace
}  // namespace tilvora
