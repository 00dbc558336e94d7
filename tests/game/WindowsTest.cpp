/*
 * Opens the game's windows, messages and short notes, at home and at a table, and checks what they
 * say, when they go and what they leave behind. Most tests call WindowsManager, GameEnd or
 * GeneralModel directly, let simulated time pass and then ask the open popups or the stage what
 * the player sees. The table fixture has turns long enough that play doesn't interfere, and a test
 * for each language walks through the whole gallery. Models are often set by hand first, since the
 * windows take from them whether the player has joined, owns coins or is in a game.
 */
#include <gmock/gmock.h>

#include "base/Errors.h"
#include "base/Reachability.h"
#include "base/TextTools.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/lookbook/Gallery.h"
#include "game/match/GameEnd.h"
#include "game/store/StoreExamples.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/GameModelEvent.h"
#include "tests/game/FingerPlayer.h"
#include "ui/list/List.h"
#include "ui/popups/Toast.h"

namespace tilvora {
namespace {

/// At a table whose turns do not end.
struct Table : FingerPlayer {
    // The size can be chosen because the words have to fit on several screens; the other tests use
    // 1280 x 720.
    Table() : Table(1280, 720) {}
    Table(double width, double height)
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robotPause = 1, .robots = 2, .seed = 7},
                        .width = width,
                        .height = height}) {
        EXPECT_TRUE(enterGame());
        wait(3);
    }
    /// On to the next rows of the list that is open; false at its end, and without one.
    bool scrollOn() {
        // Looks the list up anew each time, since another window may be open by now.
        const auto list = listIn(*stage().root());
        const double before = list ? list->scrolled() : 0;
        if (!list || !list->onWheel(-3)) return false;
        wait(0.5);
        // Asks for real progress of more than one unit. A list at its end that only gives way a
        // little would otherwise keep the caller's loop running.
        return list->scrolled() > before + 1;
    }
    // Goes depth first: a child that is a list wins over the lists inside it, and earlier siblings
    // win over later ones. The node passed in is not tested itself.
    static std::shared_ptr<List> listIn(const Node& node) {
        for (const NodePtr& child : node.children()) {
            const auto list = std::dynamic_pointer_cast<List>(child);
            if (const auto found = list ? list : listIn(*child)) return found;
        }
        return nullptr;
    }
    void closeAll() {
        // Comes before the windows are closed, so that no results of an ended game open after
        // them.
        GameEnd::i().cancel();
        openPopups().closeAll();
        wait(0.5);
    }
};

/// A test for each language, since they take long: several processes share them.
struct WindowWords : testing::TestWithParam<Language> {};

TEST_P(WindowWords, StayInTheirBoxes) {
    // One nearly square and one long screen, because words that fit the one can still be cut off
    // on the other.
    constexpr Size SIZES[] = {{800, 600}, {1600, 720}};
    for (const auto& size : SIZES) {
        Table table(size.width, size.height);
        GeneralModel::instance().replaceLogicDictionary(std::string(GetParam().id));
        table.wait(1);
        // If the language had not changed, all that follows would test the wrong words and still
        // pass.
        ASSERT_EQ(Lang::instance().lang(), GetParam().id);
        for (const Exhibit& one : gallery()) {
            one.open();
            table.wait(0.5);
            // The visible rows are checked before the first scroll, so a window without a list is
            // checked once.
            do {
                EXPECT_EQ(Table::lostWords(*stage().root()), "") << one.name << ", " << size.width;
            } while (table.scrollOn());
            table.closeAll();
        }
    }
}

// The language's id becomes part of the test's name, so ids must differ and consist of letters,
// digits and underscores.
INSTANTIATE_TEST_SUITE_P(Of, WindowWords, testing::ValuesIn(LANGUAGES),
                         [](const auto& test) { return std::string(test.param.id); });

TEST(Windows, APictureAtHomeHasItsWindowOrIsRefused) {
    FingerPlayer player;
    EXPECT_FALSE(openExhibit("settings")) << "before home is shown";
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    const auto wordsSeen = [&] {  // without the time that runs at home
        std::string words = player.seen();
        // Only the digits go, so "12:05" and "12:06" both become ":" and a running clock alone is
        // no difference.
        std::erase_if(words, [](char letter) { return letter >= '0' && letter <= '9'; });
        return words;
    };
    int refused = 0;
    for (const Exhibit& one : gallery()) {
        GameEnd::i().cancel();
        openPopups().closeAll();
        // Waits until a short note from the exhibit before has gone, or its leaving would look
        // like a change made by this one.
        player.wait(Toast::SECONDS + 1);
        const std::string before = wordsSeen();
        if (openExhibit(one.name)) {
            player.wait(2.5);
            EXPECT_NE(wordsSeen(), before) << one.name;
        } else {
            ++refused;
        }
    }
    // Counts the exhibits that can't be opened at home. A new one that needs a table raises this
    // number.
    EXPECT_EQ(refused, 29) << "that speak of a table";
}

TEST(Windows, AWrongNameOrWrongDataIsReported) {
    Table table;
    struct Listener : Owner {
        void onError(UncaughtError& error) { texts += error.text + "; "; }
        std::string texts;
    } listener;
    errors().listen(UNCAUGHT_ERROR, &listener, &Listener::onError);
    // The misspelling is intended: a name that no window has must be reported with exactly that
    // name.
    GeneralModel::instance().showWindow("settigns");
    EXPECT_EQ(listener.texts, "no window is named settigns; ");
    // The profile is opened without the data it needs. The failed cast has to reach the listener
    // as an error instead of ending the program.
    openWindow("profile");  // whose?
    EXPECT_THAT(listener.texts, testing::HasSubstr("any_cast"));
}

TEST(Windows, NamesAreShownAsTheyAreWritten) {
    Table table;
    GeneralModel::instance().showWindow("friendIsOnlinePWF", WindowInfo{.displayName = "<b>Ann</b>", .memID = "1"});
    table.wait(1);
    ASSERT_TRUE(openPopups().isOpen("friendIsOnlinePWF"));
    // The text is read as markup, so the escaped brackets mean that the player sees <b> as letters
    // and not as bold type.
    EXPECT_NE(Table::wordsOf(*openPopups().find("friendIsOnlinePWF")).find("&lt;b&gt;Ann&lt;/b&gt;"),
              std::string::npos);
}

TEST(Windows, AWonSumIsWrittenAsAllOthers) {
    Table table;
    ASSERT_TRUE(openExhibit("winner"));
    EXPECT_TRUE(table.waitFor(10, [] { return contains(Table::seen(), "2,400"); }));
}

/// What a window began ends with it, whoever closes it.
TEST(Windows, AWindowClosedByItsNameAnswersNothing) {
    Table table;
    struct Listener : Owner {
        void onAnswer() { ++answers; }
        int answers = 0;
    } listener;
    // Both ways to answer lead to the same counter, so one number shows whether the button or the
    // end of the time has called back.
    WindowsManager::i().setupGeneralWindow({.name = "question",
                                            .ok = {{.answer = {&listener, &Listener::onAnswer}}},
                                            .seconds = 3,
                                            .unanswered = {&listener, &Listener::onAnswer}});
    table.wait(1);
    WindowsManager::i().closeWindow("question");
    // The window was closed after 1 s of its 3, so 10 s more would let a forgotten timer run out.
    table.wait(10);
    EXPECT_EQ(listener.answers, 0);
}

TEST(Windows, SecondsAreCountedDown) {
    // The time shown is the start minus the whole seconds waited: 180 after 1.5 s is 179, or
    // "02:59". The last row waits far beyond its 3 s and expects the window to stop at zero, not
    // to count below it.
    const struct {
        int seconds;
        bool stays;
        double waited;
        const char* shown;
    } cases[] = {{60, false, 0.5, "60"},    {60, false, 1.5, "00:59"}, {60, false, 2.5, "58"},
                 {180, true, 0.5, "03:00"}, {180, true, 1.5, "02:59"}, {60, true, 2.5, "00:58"},
                 {3, true, 9, "00:00"}};
    Table table;
    for (const auto& c : cases) {
        WindowsManager::i().setupGeneralWindow(
            {.name = "wait", .cancel = Message::Button{}, .seconds = c.seconds, .stays = c.stays});
        table.wait(c.waited);
        // These windows are set up without any text, so the time is all the words they contain.
        EXPECT_EQ(Table::wordsOf(*openPopups().find("wait")), c.shown) << c.seconds;
        table.closeAll();
    }
}

/// Two taps on the table enlarge it, and the countdown lies over it.
TEST(Windows, TwoTapsCloseNoQuestionAboutCoins) {
    Table table;
    // A player who has not joined would get no countdown window.
    models().table.selfPlayer()->playerIsActive = true;
    WindowsManager::i().setupStaringGameWindow(60);
    // The first window is opened above, the second at the end of the first round. The wait at the
    // top of the loop covers the moment until it appears.
    for (const auto& [name, words] : {std::pair("staringGame", "UI_General_GameStarting"),
                                      {"purchaseNotCompleted", "UI_General_PurchaseNotComplete"}}) {
        table.wait(2);
        const Point place = Table::fieldWith(text(words), *openPopups().find(name))->stageBounds().centre();
        // Two taps 0.2 s apart count as a double tap, which on the free table would enlarge it. On
        // the words of a window it must do nothing.
        for (int tap = 0; tap < 2; ++tap) {
            table.finger().tap(place);
            table.wait(0.2);
        }
        EXPECT_TRUE(openPopups().isOpen(name)) << name;
        WindowsManager::i().setupPurchaseNotCompletedWindow();
    }
}

TEST(Windows, TheLastSecondsStayInTheirPlaceWhileThePlayerLooksAway) {
    Table table;
    WindowsManager::i().setupGeneralWindow({.name = "wait", .cancel = Message::Button{}, .seconds = 9});
    // Looks for the field by the figure it shows, so this works only while exactly that second is
    // on display.
    const auto place = [](const char* seconds) {
        return Table::fieldWith(seconds, *openPopups().find("wait"))->stageBounds().centre();
    };
    table.wait(0.5);
    const Point before = place("9");
    table.wait(3.7);  // the figure has just become larger
    // By now 4.2 s have passed and the figure is 5. The clock goes on during the 3 s away, and
    // after one more second it is 8.2 s, which leaves the "1" that is looked for below.
    table.lookAway(3);
    table.wait(1);
    EXPECT_NEAR(place("1").x, before.x, 1);
    EXPECT_NEAR(place("1").y, before.y, 1);
}

TEST(Windows, ANoteCoversNeitherTheSeatsNorTheTitleOfAWindow) {
    Table table;
    const auto place = [&] {
        // Shows a note, measures its upper edge once it has arrived, and then waits until it has
        // gone, so that the next call can't find the old one.
        WindowsManager::i().showToast("note", {"UI_PoolLastTile"});
        table.wait(1);
        const double top = stage().find("note")->stageBounds().y;
        table.wait(6);
        return top;
    };
    // The place at a free table is the measure for the cases below.
    const double belowSeats = place();
    EXPECT_GT(belowSeats, 0);
    // The first press opens the chat and the second closes it, so the note must come back to its
    // old place.
    for (int press = 0; press < 2; ++press) {
        table.finger().tap("chatIcon");
        table.wait(1);
    }
    EXPECT_EQ(place(), belowSeats) << "after the chat";
    WindowsManager::i().setupGeneralWindow({.name = "selfTimeOut", .ok = Message::Button{}});
    EXPECT_EQ(place(), belowSeats) << "over a message";
    // This one darkens what lies behind it, so it counts as a window and the note moves to the
    // upper edge, away from its title.
    WindowsManager::i().setupGeneralWindow({.name = "question", .ok = Message::Button{}, .darkness = 0.8});
    EXPECT_EQ(place(), 0) << "over a window";
}

/// Also when that comes as they are about to leave.
TEST(Windows, WordsThatAreSaidAgainStayTheirWholeTime) {
    Table table;
    const auto say = [&] { WindowsManager::i().showToast("notTurn", {"UI_NotYourTurn"}); };
    const auto isRead = [] {
        const NodePtr note = stage().find("notTurn");
        // A note that is sliding out to the left may still exist as a node, so it counts as
        // readable only while its right edge is beyond 100.
        return note && note->stageBounds().right() > 100;
    };
    // Said again after 3 s, the words must still be there 7.5 s after the first time, and a second
    // later they must be gone. That holds only if their time starts anew without being added up;
    // 5.2 s does the same with a note that is nearly over.
    for (const double pause : {3.0, 5.2}) {
        say();
        table.wait(pause);
        say();
        table.wait(4.5);
        EXPECT_TRUE(isRead()) << pause;
        table.wait(1);
        EXPECT_FALSE(isRead()) << pause;
    }
}

TEST(Windows, NoOldNewsIsToldAfterAnAbsence) {
    Table table;
    WindowsManager::i().showToast("note", {"UI_PoolLastTile"});
    table.lookAway(30);
    table.wait(1);
    // An absence of 30 s is far longer than a note lasts, so coming back must not show it for the
    // rest of its time.
    EXPECT_FALSE(stage().find("note"));
}

TEST(Windows, AReconnectThatIsOverIsNoLongerTold) {
    Table table;
    const NodePtr place = WindowsManager::holder(WindowsManager::Where::Game);
    for (const bool isCovered : {false, true}) {
        // Two messages are told, so the event below has to remove both, not just the one that is
        // visible at the moment.
        for (const char* words : {"UI_Reloaded", "UI_CheckInternet"})
            GeneralModel::instance().showWindow("tooltip", words);
        table.wait(1);
        if (isCovered) GameEnd::i().show({.resultsArray = {{.displayName = "Bob"}}});  // it rises above the results
        table.wait(1);
        EXPECT_TRUE(Toast::isAnyOver(place)) << isCovered;
        // This says that the player is in the game again, which makes both messages out of date.
        GeneralModel::instance().send(GeneralModelEvent::TYPE_PLYAER_IN_GAME);
        table.wait(2);
        EXPECT_FALSE(Toast::isAnyOver(place)) << isCovered;
    }
}

/// What asks at the begin of a turn is there before the table grows.
TEST(Windows, AWindowOverTheTableStaysInItsMiddleAndKeepsItsShare) {
    Table table;
    BigTable& size = TilesContainer::i().bigTable;
    // The window's width as a part of the table's. It must stay the same while the table changes
    // its size, which means that the window grows and shrinks along with it.
    const auto share = [] {
        return openPopups().find("autoModeOptions")->stageBounds().width / SizeManager::i().table.width;
    };
    size.makeTableBigger(!SizeManager::i().isBigTableMode());
    // Opened without a wait after the change of size, so the window appears while the table is
    // still moving.
    WindowsManager::i().setupGeneralWindow({.name = "autoModeOptions", .cancel = Message::Button{}});
    table.wait(1.5);
    const double before = share();
    size.makeTableBigger(!SizeManager::i().isBigTableMode());
    table.wait(1);
    EXPECT_EQ(openPopups().find("autoModeOptions")->x(), SizeManager::i().table.centre().x);
    EXPECT_NEAR(share(), before, 0.01);
    // The darkness is the opposite case: it must not follow the table, as it has to reach the edge
    // of the screen at each size.
    generalView().showGameDarkness(true);
    table.wait(1);
    size.makeTableBigger(!SizeManager::i().isBigTableMode());
    table.wait(1);
    EXPECT_NEAR(stage().find("darkness")->stageBounds().x, 0, 0.01);  // it covers the whole screen
}

GameModelEvent::Ended wonGame() {
    // With selfWin the celebration comes first and the results follow it.
    return {.resultsArray = {{.displayName = "Ann", .skill = 4}, {.displayName = "Bob", .skill = 3}},
            .selfWin = true,
            .skill_1 = 4,
            .rank_1 = 90,
            .skill_2 = 5,
            .rank_2 = 10,
            .selfPlace = 1,
            .totalBonus = 240};
}

GameModelEvent::Ended lostGame() {
    // Here selfWin keeps its default, so the results open without a celebration before them.
    return {.resultsArray = {{.displayName = "Bob", .skill = 3}}, .selfPlace = 2};
}

/// The celebration is not worth showing later, but what it brings is.
TEST(Windows, AWinnerWhoLooksAwayHasTheCoinsAndSeesTheResults) {
    Table table;
    // A reference, so that the check at the end reads the balances as they are then.
    const UserAccount& account = models().game.account;
    // These coins are still on their way to the balance. If the absence cuts the celebration
    // short, they have to arrive all the same, or the two balances would differ in the end.
    models().game.account.flyingCoins = 240;
    GameEnd::i().show(wonGame());
    table.lookAway(3);
    table.wait(3);
    EXPECT_FALSE(openPopups().isOpen("WinnerWindow"));
    EXPECT_TRUE(openPopups().isOpen("resultsWindow"));
    EXPECT_EQ(account.shownBalance(), account.userBalance);
}

/// The countdown to the next game goes on during a celebration, and may come in the same moment as the results.
TEST(Windows, ResultsMakeRoomForTheNextGame) {
    for (const GameModelEvent::Ended& end : {wonGame(), lostGame()}) {
        // A new table for each end, as the results of the first would otherwise still be open in
        // the second.
        Table table;
        models().game.gameStatus = GameStatus::PENDING;
        models().game.leftTime = 20;
        WindowsManager::i().setupStaringGameWindow(20);
        GameEnd::i().show(end);
        // Of the 20 s, 15 have passed: the results must be there, even after a celebration. After
        // 7 more the countdown is over and they must have gone by themselves.
        table.wait(15);
        EXPECT_TRUE(openPopups().isOpen("resultsWindow")) << end.selfWin;
        table.wait(7);
        EXPECT_FALSE(openPopups().isOpen("resultsWindow")) << end.selfWin;
    }
}

/// Players who have not joined see the countdown in the results only.
TEST(Windows, OnlyACountdownThatIsSeenTicks) {
    // The one silent case is a player who has neither joined nor has the results open, since then
    // no countdown is on the screen.
    const struct {
        bool hasJoined, hasResults, isHeard;
    } cases[] = {{true, false, true}, {false, false, false}, {false, true, true}};
    for (const auto& c : cases) {
        Table table;
        auto& plays = table.desktop.audio->plays;
        models().table.selfPlayer()->playerIsActive = c.hasJoined;
        if (c.hasResults) GameEnd::i().show(lostGame());
        table.wait(1);
        plays.clear();  // of the countdown before
        WindowsManager::i().setupStaringGameWindow(7);
        // Longer than the countdown of 7 s, so the last seconds, if they are heard at all, fall
        // within the wait.
        table.wait(10);
        EXPECT_EQ(std::ranges::count(plays, "ClockTick", &RecordedAudio::Play::key) > 0, c.isHeard)
            << c.hasJoined << c.hasResults;
    }
}

TEST(Windows, ResultsCoverNoWords) {
    Table table;
    // One text is there before the results open and one comes after, because the results could
    // cover either.
    WindowsManager::i().showNotice("note", {"Before them"});
    table.wait(1);
    GameEnd::i().show(lostGame());
    table.wait(1);
    GeneralModel::instance().showWindow("tooltip", "After them");
    table.wait(1);
    const std::string seen = Table::seen();  // what lies above comes later
    // The words come in the order in which they are drawn. What follows the title in this text
    // therefore lies above it and can be read.
    EXPECT_THAT(seen.substr(seen.find(text("UI_Results_GameResults"))),
                testing::AllOf(testing::HasSubstr("Before them"), testing::HasSubstr("After them")));
}

/// The title makes room for the countdown, which may begin more than once, also while it still moves.
TEST(Windows, ResultsKeepTheirTitleAndTheirCountdown) {
    Table table;
    GameEnd::i().show(lostGame());
    // Collects the heights of both lines over both rounds. Two lines that never move leave two
    // values; a title that moves again with the second countdown would add a third.
    std::set<double> places;
    for (int countdown = 0; countdown < 2; ++countdown) {
        table.wait(1);
        // One call in the first round and two in a row in the second, where the later call arrives
        // before the earlier one can have finished moving.
        for (int told = 0; told <= countdown; ++told) GameEnd::i().updateStartingGameInResults(15);
        table.wait(1);
        // A countdown from 15 shows "14" after the wait of one second.
        for (const std::string& words : {text("UI_Results_GameResults"), std::string("14")}) {
            const Node* line = Table::fieldWith(words, *openPopups().find("resultsWindow"));
            ASSERT_TRUE(line) << words;
            places.insert(line->y());
        }
    }
    EXPECT_EQ(places.size(), 2u);
}

/// Somebody with tiles left has won: beginners read why before they read how long they can still answer.
TEST(Windows, ResultsSayFirstWhyTheGameIsOver) {
    Table table;
    GameModelEvent::Ended end = lostGame();
    end.isPoolGotEmpty = true;
    GameEnd::i().show(end);
    // The order of the rows is the order on the screen: the reason must be there after 5 s and the
    // countdown 5 s later.
    for (const char* line : {"UI_Results_PoolEmpty", "UI_Results_StartingCoundown"}) {
        table.wait(5);
        const std::string words = text(line);
        // The text in the dictionary may hold a placeholder that is filled in on the screen, so
        // only the part before the brace is compared. Without a brace, substr takes the whole
        // text.
        EXPECT_THAT(Table::seen(), testing::HasSubstr(words.substr(0, words.find('{')))) << line;
    }
}

/// Whoever does not answer the results goes home after 18 s, unless they have left that room before.
TEST(Windows, ResultsWithoutAnAnswer) {
    for (const bool leavesBefore : {false, true}) {
        Table table;
        // The player no longer takes part in a game, so the results wait for an answer.
        models().table.selfPlayer()->playerInGame = false;
        GameEnd::i().show(lostGame());
        table.wait(5);
        EXPECT_TRUE(openPopups().isOpen("resultsWindow"));
        if (leavesBefore) {
            EXPECT_TRUE(table.enterGame());
        }
        // Together with the 5 s before, this is past the 18 s. A timer that survived the change of
        // room would send the player home from the new table as well.
        table.wait(20);
        EXPECT_EQ(ScreenState::inGame(), leavesBefore);
    }
}

/// The results have made room for a game of the others, and the player has chosen another table at the last moment.
TEST(Windows, WhoGoesToAnotherTableIsNotSentHome) {
    Table table;
    // The slow network stretches the way to the other table, so that the waiting time, which has 1
    // s left, can run out while the player is still on that way.
    table.network().latency = 0.9;
    models().table.selfPlayer()->playerInGame = false;
    GameEnd::i().show(lostGame());
    table.wait(GameEnd::UNANSWERED - 1);
    generalView().navigatorClicked("vip", 1);
    table.wait(20);
    EXPECT_TRUE(ScreenState::inGame());
}

/// The others have begun the next game before the player has answered.
TEST(Windows, TheOfferOfAnotherTableAfterTheResultsCanBeRead) {
    Table table;
    models().table.selfPlayer()->playerInGame = false;
    GameEnd::i().show(lostGame());
    // 15 of the 18 s pass before the offer comes, and 15 more after it. The offer can still be
    // pressed then only if it has its own waiting time instead of the 3 s that were left.
    table.wait(GameEnd::UNANSWERED - 3);
    models().game.showPlayOtherRoomPopup(false);
    table.wait(GameEnd::UNANSWERED - 3);
    EXPECT_TRUE(table.canPress("fullRoom/btn_ok"));
    // The offer has now been open for 25 s without an answer, which is long enough to lead home.
    table.wait(10);
    EXPECT_FALSE(ScreenState::inGame());
}

/// The next game costs something: only a press leads there. Nobody else waits for a player who is away for long.
TEST(Windows, ResultsStayOpenDuringAnAbsence) {
    // One absence is shorter and one longer than the 18 s after which a player without an answer
    // gives up the seat.
    for (const int seconds : {3, 60}) {
        Table table;
        PlayerModel& self = *models().table.selfPlayer();
        self.playerInGame = self.playerIsActive = false;
        GameEnd::i().show(lostGame());
        table.wait(5);
        // Entering the table may already have sent such messages, so only the difference counts.
        const int before = table.messages("JoinGame");
        // The countdown of 2 s ends during both absences. That must not join the next game, as
        // only a press may do so.
        GameEnd::i().updateStartingGameInResults(2);
        table.lookAway(seconds);
        table.wait(15);
        EXPECT_TRUE(openPopups().isOpen("resultsWindow")) << seconds;
        // The comparison becomes 0 or 1, so the long absence must send exactly one message and the
        // short one none.
        EXPECT_EQ(table.messages("LeaveTable"), seconds > GameEnd::UNANSWERED) << seconds;
        EXPECT_EQ(table.messages("JoinGame"), before);
    }
}

/// Nobody leaves a running game by it, and it does not keep the player from the table.
TEST(Windows, FriendsCanBeCalledDuringAGame) {
    Table table;
    // Turns the running table into one among friends, and the owner's id goes with it.
    ScreenState::isPWFmode = true;
    models().game.ownerMemID = "1";
    // The window must be easy to leave both by its button and by a tap beside it, and neither may
    // lead away from the table.
    for (const char* way : {"btn_cancel", "outside"}) {
        WindowsManager::i().setupWaitingForGameWindow(2);
        table.wait(1);
        const auto window = openPopups().find("WaitingForGameWindowPWF");
        // Checked before the words are read, since both lines below need the window.
        ASSERT_TRUE(window);
        EXPECT_EQ(Table::wordsOf(*window).find(text("UI_LeaveRoom")), std::string::npos);
        // The comparison with a std::string compares letters; two plain pointers would compare
        // addresses. The point lies at the upper edge of the 1280 wide screen, beside the window.
        table.finger().tap(way == std::string("outside") ? Point{640, 10} : TestFinger::reachable(way));
        table.wait(1);
        EXPECT_FALSE(openPopups().isOpen("WaitingForGameWindowPWF")) << way;
        EXPECT_TRUE(ScreenState::inGame());
    }
}

/// The second one does not hide the first.
TEST(Windows, TheSameNoticeTwiceIsReadTwice) {
    Table table;
    for (const char* words : {"Ann - UI_WrongMeldTitle", "Bob - UI_WrongMeldTitle"})
        WindowsManager::i().showNotice("wrongMeld", {words});
    table.wait(1);
    // Two notices of the same name that lay on one another would have the same height and leave a
    // single value here.
    std::set<double> lines;
    for (const NodePtr& node : WindowsManager::holder(WindowsManager::Where::Game)->children()) {
        if (node->name() == "wrongMeld") lines.insert(node->y());
    }
    EXPECT_EQ(lines.size(), 2u);
}

/// The statistics' filter has no say in it.
TEST(Windows, ReconnectLooksForTheNetwork) {
    Table table;
    GeneralModel::instance().showWindow("noConnection");
    table.wait(1);
    // Other calls may have gone there already, so the press has to add to this number.
    const int before = table.callsTo("/here");
    table.finger().tap("btn_ok");
    table.wait(2);
    EXPECT_GT(table.callsTo("/here"), before);
}

TEST(Windows, WhoLacksCoinsReadsThatAndHowToEarnSome) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(5);  // the inbox that opens by itself has been closed
    GeneralModel::instance().showWindow("noCredits");
    player.wait(2);
    // Reads all words below the root, since the inbox opens together with the message.
    EXPECT_THAT(player.wordsOf(*stage().root()), testing::HasSubstr(text("UI_General_NoCreditsRoom")));
    EXPECT_TRUE(openPopups().isOpen("inbox"));
}

TEST(Windows, WhoLacksCoinsForNewTilesReadsOnlyThat) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    // Set only in the model on this side, so that the press finds too few coins before it asks for
    // new tiles.
    models().game.account.userBalance = 1;
    player.finger().tap("reshuffle");
    player.wait(1);
    EXPECT_THAT(player.seen(), testing::HasSubstr(text("UI_General_NoCreditsReshuffle")));
    EXPECT_THAT(player.seen(), testing::Not(testing::HasSubstr(text("UI_General_NoCreditsRoom"))));
}

/// The player has what they paid for, whatever has failed behind that.
TEST(Windows, AnErrorAfterAPaymentClosesTheStore) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Opened with data, because the store needs its offers to show anything.
    openWindow("paymentsWindow", fullStore());
    // An error from elsewhere must leave the store open; only one that names purchase_success
    // shows that the payment itself went through.
    for (const auto& [error, isOpen] :
         {std::pair("1 Error: elsewhere", true), {"2 Error: in purchase_success", false}}) {
        player.wait(1);
        GeneralModel::instance().showWindow("data", error);
        player.wait(1);
        EXPECT_EQ(openPopups().isOpen("paymentsWindow"), isOpen) << error;
        // The message of the first round is closed so that it doesn't lie in the way of the
        // second.
        openPopups().close("generalData");
    }
}

TEST(Windows, TheQuestionAboutTheNetworkCoversHome) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Shows that the button can be pressed before the question comes; otherwise the check after it
    // would prove nothing.
    EXPECT_TRUE(player.canPress("button_menu"));
    GeneralModel::instance().showWindow("noConnection");
    player.wait(1);
    EXPECT_FALSE(player.canPress("button_menu"));
    EXPECT_TRUE(player.canPress("btn_ok"));
}

TEST(Windows, TheQuestionAboutTheNetworkGoesWhenItIsBack) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    // The loss comes first and the return second, so the second round also needs the window that
    // the first has opened.
    for (const bool isThere : {false, true}) {
        reachability().setNetwork(isThere);
        player.wait(1);
        EXPECT_EQ(openPopups().isOpen("noConnection"), !isThere);
    }
}

TEST(Windows, AStartWithoutANetworkCanBeTriedAgainAndAgain) {
    FingerPlayer player;
    // The network is taken away before the start, so the program has never reached the service
    // when it asks.
    reachability().setNetwork(false);
    player.start();
    for (int press = 0; press < 3; ++press) {
        // Each press fails again, and the question must then be ready for another press within 5
        // s.
        ASSERT_TRUE(player.waitFor(5, [] { return FingerPlayer::canPress("noConnection/btn_ok"); })) << press;
        player.finger().tap("noConnection/btn_ok");
        player.wait(0.5);
    }
}

/// The polls go on failing.
TEST(Windows, ThatTheServiceIsAwayIsReadOnceForEachPress) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(5);
    // This makes new calls fail, while breakAll() ends the connections that are already open.
    player.network().isUnreachable = true;
    player.network().breakAll();
    for (int press = 0; press < 2; ++press) {
        player.finger().tap("button_inbox");
        // The wait returns what was said meanwhile. The press must be answered at once, and the
        // failing polls of the following minute must add nothing to it.
        EXPECT_THAT(player.wait(1), testing::HasSubstr("UI_CheckInternet"));
        EXPECT_EQ(player.wait(60), "") << press;
    }
}

TEST(Windows, NoPaymentIsAskedAboutAtATable) {
    for (const double before : {0.3, 2.0}) {  // it comes after 0.6 s
        FingerPlayer player;
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        WindowsManager::i().setupPurchaseNotCompletedWindow();
        player.wait(before);
        // At 0.3 s the question is still to come and at 2 s it is open. Changing to the table has
        // to prevent it in the first case and close it in the second.
        EXPECT_EQ(openPopups().isOpen("purchaseNotCompleted"), before > 1);
        GeneralModel::instance().updateScreen(ScreenState::SCREEN_GAME);
        player.wait(2);
        EXPECT_FALSE(openPopups().isOpen("purchaseNotCompleted")) << before;
    }
}

TEST(Windows, TheDailyBonusIsCollectedOnceAndOnlyAtHome) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.wait(2);
    ASSERT_TRUE(openPopups().isOpen("BonusWindow"));
    // A copy, as the balance in the model changes later on.
    const int before = models().game.account.userBalance;
    generalView().navigatorClicked("rooms", 1);
    ASSERT_TRUE(player.waitFor(30, [] { return ScreenState::inGame(); }));
    EXPECT_FALSE(openPopups().isOpen("BonusWindow"));
    // Leaving home has closed the window without a press, so the bonus must not have been asked
    // for.
    EXPECT_EQ(player.callsTo("collectdailybonus"), 0);

    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(3);
    // The bonus is offered again on the return. One call shows that it was kept while the player
    // was at the table and that it is not collected twice.
    EXPECT_EQ(player.callsTo("collectdailybonus"), 1);
    EXPECT_GT(models().game.account.userBalance, before);
    EXPECT_FALSE(openPopups().isOpen("BonusWindow"));
}

}  // namespace
}  // namespace tilvora
