/*
 * Plays the program with a test finger and checks the controls beside the table: which are shown,
 * greyed or only explaining, what a press on them sends, and how buying another rack changes them.
 * The Panel fixture enters a game, finds the rack's view and writes down what it hears in one
 * string, which a test clears before a tap and compares after it. Some tests send the rack a set
 * of buttons directly, others change the models or services and read what the rack makes of it.
 * The pool's counter, the turn's bar and the release of a room's art are checked at the end.
 */
#include <gtest/gtest.h>

#include "base/Errors.h"
#include "device/Stage.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "tests/game/FingerPlayer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {
namespace {

/// The whole program, with the player at a table, in their own turn.
class Panel : public FingerPlayer {
public:
    // The seed goes into the game's rules, so a test that needs a certain deal passes its own, as
    // the refused purchase does with 1.
    explicit Panel(unsigned seed = 7)
        : FingerPlayer({.rules = {.countdown = 5, .robotPause = 1, .robots = 2, .seed = seed}}) {
        // An ASSERT returns from its function and does not compile in a constructor, so a failed
        // entry is only recorded here.
        EXPECT_TRUE(enterGame());
        wait(3);
        // The rack is known by its type among the registered views. This has to come after the
        // game is entered, when the table's views exist.
        for (BaseView* view : BaseView::viewsList()) {
            if (auto* one = dynamic_cast<Rack*>(view)) rack = one;
        }
        rack->listen(RackViewEvent::GET_TILE_CLICKED, this, &Panel::onGetTile);
        rack->listen(RackViewEvent::UNDO_CLICKED, this, &Panel::onUndo);
        rack->listen(RackViewEvent::SORT_NUMBER_CLICKED, this, &Panel::onSortNumber);
        rack->listen(RackViewEvent::SORT_COLOR_CLICKED, this, &Panel::onSortColor);
        rack->listen(RackViewEvent::RESHUFFLE_CLICKED, this, &Panel::onReshuffle);
        GameButtonsPanelStar::i().listen(GameButtonsPanelStar::OPENING, this, &Panel::onOpening);
    }
    // Goes past buttonsFor: the given buttons reach the rack as an event, whatever the state of
    // the game would allow.
    void show(const TurnButtons& buttons) { rack->send(TURN_BUTTONS, TurnButtons(buttons)); }
    static void enlarge(bool isBig) { TilesContainer::i().bigTable.makeTableBigger(isBig); }

    /// What stands beside the table: "submit(63 Get tile) undo- autoMeld~". A - cannot be used, a ~ only explains why.
    static std::string picture() {
        std::string all;
        // This list, not the layout, sets the order of the words in the result, and the expected
        // strings have to follow it.
        for (const char* name : {"submit", "undo", "reshuffle", "autoMeld", "exit"}) {
            const auto button = std::dynamic_pointer_cast<Button>(stage().find(name));
            // A button that is missing, hidden or fully transparent leaves no word at all. That is
            // how a test sees that "undo" has made room for "reshuffle".
            if (!button || !button->isVisible() || button->alpha() == 0) continue;
            all += (all.empty() ? "" : " ") + std::string(name);
            // Two const char pointers would be compared by address, hence the std::string. Only
            // these two buttons have words that the tests compare.
            if (name == std::string("submit") || name == std::string("reshuffle")) all += "(" + wordsOf(*button) + ")";
            all += button->look() == Button::Disabled ? "-" : button->look() == Button::Limited ? "~" : "";
        }
        return all;
    }

    // Not owned. It points to a view of the table, so it is of use only while the player is in
    // that room.
    Rack* rack = nullptr;
    // The handlers append and do not replace, so a tap that causes two events gives both texts
    // joined and fails the comparison.
    std::string heard;

private:
    void onGetTile() { heard += "get tile"; }
    void onUndo() { heard += "undo"; }
    void onSortNumber() { heard += "by number"; }
    void onSortColor() { heard += "by colour"; }
    void onReshuffle() { heard += "reshuffle"; }
    // The number tells the openers apart: 0 for "menuOpener", 1 for "roomInfo", 2 for
    // "designOpener".
    void onOpening(GameButtonsPanelStar::Opening& opening) { heard += "opens " + std::to_string(opening.opener); }
};

TEST(Panel, FollowsRackTurnAndPurchase) {
    using enum TurnButtons::Main;
    using enum TurnButtons::PutTiles;
    // Facts that are not named are false or zero. Without canAct only sorting is left, even with a
    // ready set. With it, hasLaid turns GetTile into Done, and a ready set gives Ready with
    // setsLeft = 1 but UsedUp with none left. An awaited reshuffle takes away both the main button
    // and putTiles.
    const struct {
        TurnFacts facts;
        TurnButtons buttons;
    } cases[] = {
        {{.hasLaid = true, .hasTiles = true, .hasReadySet = true, .setsLeft = 1}, {.sorts = true}},
        {{.canAct = true, .hasTiles = true, .hasReadySet = true, .setsLeft = 1},
         {.main = GetTile, .putTiles = Ready, .sorts = true}},
        {{.canAct = true, .hasLaid = true, .hasReadySet = true}, {.main = Done, .undo = true, .putTiles = UsedUp}},
        {{.canAct = true, .hasMoved = true}, {.main = GetTile, .undo = true}},
        {{.canAct = true, .hasReadySet = true, .setsLeft = 1, .isReshuffleAwaited = true},
         {.reshuffle = true, .isReshuffleBusy = true}},  // it would be paid in vain
    };
    // The difference of the two pointers is the index of the case, which a failure then prints.
    for (const auto& c : cases) EXPECT_EQ(buttonsFor(c.facts), c.buttons) << &c - cases;
}

TEST(Panel, ShowsWhatThePlayerCanDo) {
    Panel panel;
    // The big table drops the words but keeps the pool's number, so "63 Get tile" becomes "63".
    // "Done" has no number, which leaves "submit()". The exit is there only beside the big table.
    const struct {
        TurnButtons buttons;
        const char *beside, *besideBig;
    } cases[] = {
        {{}, "submit(63 Get tile)- undo- autoMeld-", "submit(63)- undo- autoMeld- exit"},
        {{.main = TurnButtons::GetTile, .putTiles = TurnButtons::Ready},
         "submit(63 Get tile) undo- autoMeld",
         "submit(63) undo- autoMeld exit"},
        {{.main = TurnButtons::Done, .undo = true, .putTiles = TurnButtons::UsedUp},
         "submit(Done) undo autoMeld~",
         "submit() undo autoMeld~ exit"},
        {{.main = TurnButtons::GetTile, .reshuffle = true},
         "submit(63 Get tile) reshuffle(New tiles 3) autoMeld-",
         "submit(63) reshuffle(New tiles 3) autoMeld- exit"},
        {{.main = TurnButtons::GetTile, .reshuffle = true, .isReshuffleBusy = true},
         "submit(63 Get tile) reshuffle(New tiles 3)- autoMeld-",
         "submit(63) reshuffle(New tiles 3)- autoMeld- exit"},
    };
    // The small table comes first, so that the loop ends with the big one and its "exit" can be
    // tapped below.
    for (const bool isBig : {false, true}) {
        panel.enlarge(isBig);
        panel.wait(1.1);
        for (const auto& c : cases) {
            panel.show(c.buttons);
            panel.wait(0.7);
            EXPECT_EQ(panel.picture(), isBig ? c.besideBig : c.beside);
        }
    }
    // The last buttons sent were those of cases[4]. Leaving the big table has to bring back the
    // same buttons in their small form, without another event.
    panel.finger().tap("exit");
    panel.wait(1.1);
    EXPECT_EQ(panel.picture(), cases[4].beside);
}

TEST(Panel, AFingerPresses) {
    Panel panel;
    // Two sets are needed because "undo" and "reshuffle" are not shown together.
    const TurnButtons on{.main = TurnButtons::GetTile, .undo = true, .sorts = true},
        offered{.main = TurnButtons::GetTile, .sorts = true, .reshuffle = true};
    const struct {
        TurnButtons buttons;
        const char *press, *heard;
    } cases[] = {
        {on, "undo", "undo"},
        {on, "stop_raster_btn_sort_777", "by number"},
        {on, "stop_raster_btn_sort_123", "by colour"},
        {on, "menuOpener", "opens 0"},
        {on, "designOpener", "opens 2"},
        {offered, "reshuffle", "reshuffle"},
        {on, "submit", "get tile"},
        {on, "roomInfo", "opens 1"},  // its window covers the others
    };
    // The buttons are sent anew for each case, so what an earlier press did to the game does not
    // decide whether the next one can be used. The string is cleared after the wait and read right
    // after the tap, so only what the tap itself causes counts.
    for (const auto& c : cases) {
        panel.show(c.buttons);
        panel.wait(0.7);
        panel.heard.clear();
        panel.finger().tap(c.press);
        EXPECT_EQ(panel.heard, c.heard) << c.press;
    }
}

TEST(Panel, ImpatientTapsOnAGreyedButtonDoNotReachTheTable) {
    Panel panel;
    panel.show({.sorts = true});
    panel.wait(0.7);
    panel.heard.clear();
    // Without this the check below would prove little: the big table is what would betray repeated
    // taps that fell through the button.
    SizeManager::i().enalbeBigTable = true;
    for (const char* name : {"submit", "undo", "autoMeld"}) {
        // The finger goes to a place, not to a named button, so the touch goes to whatever takes
        // it there.
        for (int taps = 0; taps < 3; ++taps) panel.finger().tap(TestFinger::centreOf(name));
        EXPECT_FALSE(SizeManager::i().isBigTableMode()) << name;
    }
    EXPECT_EQ(panel.heard, "");
}

/// It is reported, and the buttons go on.
TEST(Panel, AnActionFails) {
    Panel panel;
    // Declared after the panel and therefore destroyed before it, while the views it listens to
    // still exist.
    struct Listener : Owner {
        std::string error;
        void fail() { throw std::runtime_error("no tile"); }
        void onError(UncaughtError& uncaught) { error = uncaught.text; }
    } listener;
    errors().listen(UNCAUGHT_ERROR, &listener, &Listener::onError);
    // Comes in addition to the fixture's own listener for the same event. The exception must end
    // in an UNCAUGHT_ERROR event and not leave the tap below.
    panel.rack->listen(RackViewEvent::GET_TILE_CLICKED, &listener, &Listener::fail);
    panel.finger().tap("submit");
    // The text is searched and not compared, as the report may say more than the exception does.
    EXPECT_NE(listener.error.find("no tile"), std::string::npos);
    // The fixture's listener may have written "get tile" already.
    panel.heard.clear();
    panel.finger().tap("menuOpener");
    EXPECT_EQ(panel.heard, "opens 0");
}

TEST(Panel, ARefusedPurchaseGivesPutTilesBackAndCanBeTriedAgain) {
    Panel panel(1);
    // Read before anything is bought, so the last check covers both attempts: the refused one
    // costs nothing and the second one 3 coins.
    const int before = models().game.account.userBalance;
    panel.finger().tap("stop_raster_btn_sort_777");  // now a set lies on the rack
    panel.wait(1);
    ASSERT_EQ(panel.rack->buttons().putTiles, TurnButtons::Ready);
    // Set right before the tap, so that the refusal meets this purchase.
    panel.servers.community.mishap("products", localserver::Mishap::refusal());
    panel.finger().tap("reshuffle");
    // Checked without a wait: while the purchase is under way the tiles may be replaced, so they
    // cannot be laid.
    EXPECT_EQ(panel.rack->buttons().putTiles, TurnButtons::Off);
    panel.wait(5);
    EXPECT_EQ(panel.rack->buttons().putTiles, TurnButtons::Ready);
    // This accepts the offer to try again; the balance below shows that the second purchase went
    // through.
    panel.finger().tap("btn_ok");
    panel.wait(3);
    EXPECT_EQ(models().game.account.userBalance, before - 3);
}

TEST(Panel, PutTilesLaysWhatABoughtRackHolds) {
    Panel panel;
    // The service neither carries out this purchase nor answers, so the reply given by hand below
    // is the only one.
    panel.servers.community.mishap("products", {.isSilent = true, .isDone = false});
    panel.finger().tap("reshuffle");
    // No wait follows: handling the reply has to put the new tiles on the rack and reckon the
    // buttons anew in one go.
    logic().replies.handleReShuffle({.rack = {.places = "10,1,0/0;23,1,1/0;36,1,2/0;"}});
    EXPECT_EQ(panel.rack->buttons().putTiles, TurnButtons::Ready);
}

TEST(Panel, ARackIsSoldInARunningGameAndWithItsPrice) {
    Panel panel;
    const auto isOffered = [&] { return panel.rack->buttons().reshuffle; };
    // Starts a game with the tiles that already lie on the rack, so the deal stays the same and
    // only the start itself can change the offer.
    const auto beginAnew = [&] {
        models().rack.updateStartGame(models().rack.matrix().getMatrixAsString());
        models().refresh();
        panel.wait(1.5);
    };
    beginAnew();
    ASSERT_TRUE(isOffered());
    // The turn passes to somebody else, which has to end the offer at once.
    models().game.nextTurnPlayerID = "another";
    logic().turns.endWithResult({});
    EXPECT_FALSE(isOffered());
    // Without products there is no price. The new start matters here, because the offer is already
    // gone after the turn and would prove nothing.
    models().products.allProducts.setList({});
    beginAnew();
    EXPECT_FALSE(isOffered());
}

TEST(Panel, AnotherRackCostsWhatItsButtonSays) {
    Panel panel;
    const int before = models().game.account.userBalance;
    // Read before the tap, since the button need not be there once the rack is bought.
    const std::string words = panel.wordsOf(*stage().find("reshuffle"));
    panel.finger().tap("reshuffle");
    panel.wait(3);
    // The price is taken from what was really paid: 3 coins less must match "New tiles 3".
    EXPECT_EQ(words, "New tiles " + std::to_string(before - models().game.account.userBalance));
}

TEST(Panel, ThePoolsLastTilesBlink) {
    // The counter needs no game, only a desktop whose clock the test moves itself.
    const ScriptedDesktop desktop;
    PoolCounter counter(std::make_shared<ColourBox>(Size{54, 54}));
    // Numbers have two figures, so 7 is "07". Blinking begins somewhere below 7 and includes 5 and
    // 0, while -1 shows "00" and stands still.
    const struct {
        int tiles;
        const char* figures;
        bool blinks;
    } cases[] = {{63, "63", false}, {10, "10", false}, {7, "07", false}, {5, "05", true},
                 {1, "01", true},   {0, "00", true},   {-1, "00", false}};
    for (const auto& c : cases) {
        counter.show(c.tiles);
        EXPECT_EQ(Panel::wordsOf(counter), c.figures);
        EXPECT_EQ(counter.isVisible(), !c.blinks) << c.tiles;
        // A blinking counter starts hidden and is visible after 1.4 seconds. Showing the same
        // number again must not begin the blinking anew, or it would be hidden at this point; 1.3
        // seconds later it is hidden in its turn.
        desktop.clock().advance(1.4);
        counter.show(c.tiles);  // a turn in which nobody draws
        EXPECT_TRUE(counter.isVisible()) << c.tiles;
        desktop.clock().advance(1.3);
        EXPECT_EQ(counter.isVisible(), !c.blinks) << c.tiles;
    }
}

/// A turn of a minute: the bar shrinks to the left, and is heard ten and nine seconds before its end.
TEST(Panel, TheTurnsTimer) {
    Panel panel;
    // Ticks are counted from the recorded plays, so sound has to be on.
    SoundManager::instance().soundEffects = SoundManager::instance().playSound = true;
    int hints = 0;
    struct Listener : Owner {
        int& count;
        explicit Listener(int& hints) : count(hints) {}
        void hear() { ++count; }
    } listener(hints);
    RackManager::i().listen(RackManager::TURN_NEARLY_OVER, &listener, &Listener::hear);
    const auto ticks = [&] {
        return std::ranges::count(panel.desktop.audio->plays, "ClockTick", &RecordedAudio::Play::key);
    };
    const NodePtr bar = stage().find("turn_timer");
    // The last child of the bar is the part that shrinks; the bar itself stays.
    const auto width = [&] { return bar->children().back()->width(); };
    panel.rack->send(Rack::TURN, {60, 60});
    const double full = width();
    const long before = ticks();  // the countdown to the game
    // The seconds count from the case before, so the checks fall at 30, 49.5, 50.5, 51.5 and 55.5
    // of 60. With 10.5 seconds left nothing has ticked, with 9.5 one tick is heard and with 8.5
    // two. The hint comes between 8.5 and 4.5 seconds before the end, and no third tick with it.
    const struct {
        double after;
        double part;
        long ticks;
        int hints;
    } cases[] = {
        {30, 0.5, 0, 0}, {19.5, 10.5 / 60, 0, 0}, {1, 9.5 / 60, 1, 0}, {1, 8.5 / 60, 2, 0}, {4, 4.5 / 60, 2, 1}};
    for (const auto& c : cases) {
        panel.wait(c.after);
        EXPECT_NEAR(width() / full, c.part, 0.01);
        EXPECT_EQ(ticks() - before, c.ticks) << c.part;
        EXPECT_EQ(hints, c.hints) << c.part;
    }
    // A turn without times means that no turn is running, and hides the bar.
    panel.rack->send(Rack::TURN, {});
    EXPECT_FALSE(bar->isVisible());
}

/// What a tip borrowed ends with the room's art, and the next room has all it needs.
TEST(Panel, ARoomTakesItsArtBack) {
    Panel panel;
    const NodePtr hand = RackManager::i().makeHintPiece("stop_raster_hand1");
    // Hung on the root and not in the room, so it does not go merely because the room's own nodes
    // do.
    stage().root()->add(hand);
    EXPECT_GT(hand->width(), 0);
    EXPECT_TRUE(panel.goHome());
    panel.takeBonus();
    // The test still holds the pointer, so the object exists; what is checked is that the node has
    // been ended on the stage.
    EXPECT_TRUE(hand->isDestroyed());
    for (const char* name : {"submit", "menuOpener", "turn_timer", "ornament_holder", "room_icon"})
        EXPECT_FALSE(stage().find(name)) << name;
    panel.finger().tap("practice");
    EXPECT_TRUE(panel.waitFor(60, [] { return models().game.isGameProgressStatus(); }));
    // A width above 0 shows that the picture has been loaded again for the second room.
    EXPECT_TRUE(RackManager::i().makeHintPiece("stop_raster_hand1")->width() > 0);
    EXPECT_TRUE(stage().find("submit"));
}

}  // namespace
}  // namespace tilvora
