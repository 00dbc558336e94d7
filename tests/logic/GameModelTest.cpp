/*
 * Gives GameModel messages and figures by hand and checks what it keeps, what it tells its
 * listeners and what it asks of the game. Updates change the values at once, while listeners hear
 * of them with the next refresh(), so tests that listen call it before they compare. Requests are
 * gathered as text and read with taken(). The cases cover the clock, the order of events, the
 * results with skill and rank, refused seats and the settings of a room.
 */
#include "base/Xml.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/MethodObject.h"
#include "framework/protocol/Refusal.h"
#include "logic/model/GameModelEvent.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

// A running clock is watched for 4 seconds more than the server gives it: 25 becomes 29, and 8
// becomes 12. In the other states the watch is set to 0, and an unknown or finished status counts
// as no game.
TEST_F(ModelTest, OnlyARunningClockIsWatched) {
    const struct {
        const char* status;
        int left;
        const char* asked;
        std::string_view becomes;
    } cases[] = {{"InProgress", 25, "watch29 ", GameStatus::PROGRESS},
                 {"Pending", 8, "watch12 ", GameStatus::PENDING},
                 {"NoGame", 0, "watch0 ", GameStatus::NO_GAME},
                 {"GameOver", 0, "watch0 ", GameStatus::NO_GAME},
                 {"", 0, "watch0 ", GameStatus::NO_GAME}};
    for (const auto& c : cases) {
        game().updateAllProperties({.status = c.status, .leftTime = c.left});
        EXPECT_EQ(taken(), c.asked) << c.status;
        EXPECT_EQ(game().gameStatus, c.becomes);
    }
}

TEST_F(ModelTest, ViewsSeeTheWholeMessage) {
    struct View : Owner {
        void onTurn() {
            seen += models().game.nextTurnPlayerID + " ";
            // If this were told within the same refresh, the listener would call itself without
            // end.
            models().game.updatePassTurn("9");  // waits for the next refresh
        }
        std::string seen;
    } view;
    game().listen(GameModelEvent::PASS_TURN, &view, &View::onTurn);
    game().updatePassTurn("7");
    EXPECT_EQ(view.seen, "");
    game().refresh();
    EXPECT_EQ(view.seen, "7 ");
    ScreenState::isBackground = true;
    // In the background the value changes but no event is added. The one still waiting from "9" is
    // told once at the refresh and reads "8".
    game().updatePassTurn("8");
    ScreenState::isBackground = false;
    game().refresh();
    // The view is a local object and must not be called after the test.
    game().unlisten(GameModelEvent::PASS_TURN, &view, &View::onTurn);
    EXPECT_EQ(view.seen, "7 8 ");  // the one that waited, and nothing of what nobody saw
}

struct ResultTest : ModelTest {
    ResultTest() {
        game().listen(GameModelEvent::GAME_END, this, &ResultTest::onEnd);
        game().account.selfUser = CommunityUser{.rankPercent = 40, .gameSkill = 2};
        // The first pair is the level and rank after a win, the second after a loss.
        game().account.futureSkillVector = {{"3", "10"}, {"2", "35"}};
    }
    void onEnd(GameModelEvent::Ended& its) { end = its; }
    // Sends the two lists through the same reading as a message of the server and gives back the
    // winner's ID. The refresh makes onEnd() fill end before the caller looks at it.
    std::string finish(const char* ids, const char* scores) {
        const MethodObject meld{"Meld", {{"ResPleayerID", ids}, {"ResScore", scores}}};
        std::string winner = game().updateGameEnd(readServerMessage(meld).result, {.totalBonus = 30}, false);
        game().refresh();
        return winner;
    }

    GameModelEvent::Ended end;
};

TEST_F(ResultTest, TheBestScoreIsFirst) {
    // We are player 7. Our 35 beats -20, so we move to the front although the message names us
    // second, and the first pair gives level 3 and rank 10.
    EXPECT_EQ(finish("12,7,", "-20,35,"), "7");
    ASSERT_EQ(end.resultsArray.size(), 2);
    EXPECT_EQ(end.resultsArray[0].score, 35);
    EXPECT_TRUE(end.selfWin);
    EXPECT_EQ(end.totalBonus, 30);
    EXPECT_EQ(end.skill_2, 3);
    EXPECT_EQ(end.rank_2, 10);
}

TEST_F(ResultTest, TheNextGameBeginsWhereThisOneEnded) {
    finish("12,7,", "-20,35,");
    game().account.futureSkillVector = {{"3", "30"}, {"3", "20"}};
    finish("12,7,", "-20,35,");
    // The first game ended at level 3 and rank 10, and there the second begins, whatever the new
    // pairs say.
    EXPECT_EQ(end.skill_1, 3);
    EXPECT_EQ(end.rank_1, 10);
}

TEST_F(ResultTest, WithinALevelNobodyFalls) {
    EXPECT_EQ(finish("12,7,", "20,-20,"), "12");
    EXPECT_EQ(end.selfPlace, 2);
    EXPECT_EQ(end.totalBonus, 0);
    EXPECT_EQ(end.skill_2, 2);
    // The loss would give level 2 and rank 35. The level is still 2, so the better rank of 40
    // stays.
    EXPECT_EQ(end.rank_2, 40);
    // Empty lists are a game without results: no winner, and no entry made up for one.
    EXPECT_EQ(finish("", ""), "");
    EXPECT_TRUE(end.resultsArray.empty());
}

TEST_F(ResultTest, WhoLostTheirLastCoinsGetsAnOffer) {
    RoomTypesManager& rooms = RoomTypesManager::instance();
    // The catalogue has to allow the banner, or none of the cases could offer anything.
    Xml catalogue("content");
    catalogue.add("mobile").addText("autoOpenGameLostBanner", "true");
    rooms.setRoomTypesXML(catalogue);
    // Both are needed, a lost game and too few coins. The case with the offer stands last, since
    // nothing in the loop sets the flag back.
    const struct {
        const char* scores;
        int balance;
        bool isOffered;
    } cases[] = {{"-20,20,", 5, false}, {"20,-20,", 50'000, false}, {"20,-20,", 5, true}};
    for (const auto& c : cases) {
        game().account.userBalance = c.balance;
        finish("12,7,", c.scores);
        // The offer is decided only some time after the end of the game.
        platform.clock().advance(5);
        EXPECT_EQ(rooms.needToShowGameLostBanner, c.isOffered) << c.scores << c.balance;
    }
}

// Notes in one text whether a refusal is told to the player or leads on, so that a refusal that
// does both would show.
struct SeatRefusals : ModelTest {
    SeatRefusals() { game().listen(GameModelEvent::JOIN_TABLE_POPUP, this, &SeatRefusals::onTold); }
    void onTold(GameModelEvent::JoinTableRefused& refusal) { asked += "told " + std::to_string(refusal.code); }
    void initiateReconnect() override { asked += "reconnect"; }
    void navigateToReferencePage() override { asked += "home"; }
};

TEST_F(SeatRefusals, AreToldOrLeadOn) {
    const struct {
        int code;
        const char* asked;
    } cases[] = {{Refusal::NoSeat, "told 1403"},   {Refusal::SeatAfterReconnect, "reconnect"},
                 {Refusal::WrongAge, "told 1406"}, {Refusal::WrongSkill, "told 1407"},
                 {Refusal::NoTable, "home"},       {Refusal::NoTable1202, "home"}};
    for (const auto& c : cases) {
        game().updateJoinTableError(c.code);
        EXPECT_EQ(taken(), c.asked);
    }
    EXPECT_TRUE(game().seatWasTakenFlag);
}

TEST(WalletTest, AbsurdFiguresMakeNobodyRich) {
    // Taking 5 from the smallest int would leave its range and could come out as a huge sum.
    EXPECT_EQ((Wallet{.userBalance = INT32_MIN, .flyingCoins = 5}.shownBalance()), 0);
}

TEST_F(ModelTest, ARoomKeepsItsOwnerAndItsLook) {
    Room& room = game().room;
    game().account.selfUser = CommunityUser{.memID = "ann"};
    game().updateUserRoomSettings(
        {.id = 44, .ownerMemID = "ann", .turnTimeOut = 60, .extendedData = "TileDesignID,4;"});
    ScreenState::isPWFmode = false;  // as on every way into a room
    // The same room again, now without its owner. She is kept, and the settings are merged:
    // TileDesignID stays from before, the empty entry and the surplus 7 are dropped, and x gets an
    // empty value.
    game().updateUserRoomSettings({.id = 44, .turnTimeOut = 30, .extendedData = "RoomStyleID,3;;AccesoriesIDS,4,7;x"});
    EXPECT_EQ(room.roomID, "44");
    EXPECT_EQ(game().turnTime, 30);
    EXPECT_TRUE(game().isOwner() && ScreenState::isPWFmode);
    EXPECT_EQ(room.roomSettings.getStringSettings(), "AccesoriesIDS,4;RoomStyleID,3;TileDesignID,4;x,;");
    game().updateUserRoomSettings({.id = 45});
    EXPECT_FALSE(game().isOwner());  // nor has she another room's prices

    // An empty text gives the default settings. Written out and read again they must stay the
    // same, for rooms are stored as this text.
    RoomSettings fresh;
    fresh.parse("");
    EXPECT_EQ(fresh.getStringSettings(),
              "AccesoriesIDS,;MeldAreaStyleID,1;RoomStyleID,1;ShowNumberOfTiles,true;TileDesignID,1;");
    RoomSettings again;
    again.parse(fresh.getStringSettings());
    EXPECT_EQ(again.getStringSettings(), fresh.getStringSettings());
}

}  // namespace
}  // namespace tilvora
