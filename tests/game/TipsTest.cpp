/*
 * Plays up to a first meld and checks which tip follows it, how long it stays and which tip comes
 * next. The fixture fixes the rack and keeps the robots silent, so that after the meld nothing
 * else happens at the table. Later melds are only simulated by an event to the rack, and tips are
 * told apart by an open window or by the words on the stage. The tests therefore repeat one cycle:
 * read the tip, meld again, look at the new tip.
 */
#include <gtest/gtest.h>

#include "framework/SizeManager.h"
#include "game/layers/GameManager.h"
#include "game/menus/GameMenus.h"
#include "game/screens/ScreenManager.h"
#include "game/table/Rack.h"
#include "game/tutorial/Tips.h"
#include "game/windows/GeneralView.h"
#include "logic/model/GameModelEvent.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// Three tens, which are enough for a first meld.
std::vector<Tile> threeTens() {
    // The tens add up to 30. The other eleven tiles have eleven different numbers and no three in
    // a row of one colour, so the tens are the only set among them.
    return {tileOf(0, 10), tileOf(1, 10), tileOf(2, 10), tileOf(0, 1), tileOf(1, 3), tileOf(2, 5),  tileOf(3, 7),
            tileOf(0, 12), tileOf(1, 8),  tileOf(2, 2),  tileOf(3, 4), tileOf(0, 6), tileOf(1, 13), tileOf(3, 9)};
}

/// Somebody with a small screen who has just laid a set, and waits for others who think for long.
struct Melded : FingerPlayer {
    Melded()
        : FingerPlayer({.rules = {.countdown = 5,
                                  .turnSeconds = 5000,
                                  .robots = 2,
                                  .robotsDo = localserver::HouseRules::Robots::Silent,
                                  .seed = 7,
                                  .racks = {threeTens()}}}) {
        begin();
    }
    // Also called again after end(), so it has to go the whole way from home to the first meld.
    void begin() {
        EXPECT_TRUE(goHome());
        takeBonus();
        generalView().navigatorClicked("rooms", 1);
        EXPECT_TRUE(waitForTurn());
        SizeManager::i().enalbeBigTable = true;
        AssetsManager::instance().switches.isMultipleDragging = true;
        wait(2);
        finger().tap("stop_raster_btn_sort_777");
        wait(1);
        finger().tap("autoMeld");
        wait(1);
        // Submitting hands the turn to a silent robot that has 5000 s, and the wait after it
        // leaves time for the first tip.
        finger().tap("submit");
        wait(4.5);
    }
    /// As after another turn.
    void meldAgain() {
        // The event goes straight to each rack at the table, so no turn has to come round.
        for (const NodePtr& view : ScreenManager::i().gameHolder->children()) {
            if (const auto rack = std::dynamic_pointer_cast<Rack>(view)) rack->send(Rack::CELEBRATED, {1});
        }
        wait(3.5);
    }
    /// The one that is shown.
    static std::string tip() {
        // This tip is recognised by its window, the others by their words. The first match wins,
        // so the order of the rows matters if a text holds two of the starts.
        if (openPopups().isOpen("multiDragTip")) return "drag";
        constexpr std::pair<const char*, const char*> TIPS[] = {
            {"Tip: Double", "enlarge"}, {"*NEW*", "design"}, {"free gifts", "gifts"}, {"Double tap", "enlarge text"}};
        const std::string words = seen();
        for (const auto& [start, name] : TIPS) {
            if (words.find(start) != std::string::npos) return name;
        }
        return "";
    }
    /// Until its words have gone.
    void readIt() {
        // Closing the windows ends the tip about dragging; the others have to run out by
        // themselves.
        openPopups().closeAll();
        wait(12);
    }
};

TEST(Tips, TwoOfAGameCount) {
    Melded player;
    std::string tips = Melded::tip();
    for (int game = 0; game < 3; ++game) {
        for (int i = 0; i < 4; ++i) {
            player.readIt();
            player.meldAgain();
            // A round without a tip adds just the blank. "design  ," thus means two silent rounds
            // after that tip, and four blanks before a comma mean a whole game without one.
            tips += " " + Melded::tip();
        }
        tips += ",";
        // The event alone stands for a new game here; the player stays at the same table.
        models().game.send(GameModelEvent::START_GAME);
    }
    EXPECT_EQ(tips, "enlarge drag design  , gifts enlarge text  ,    ,");
}

TEST(Tips, EndWithWhateverComesAndLeaveTheTableAsItWas) {
    const struct {
        const char* name;
        void (*happens)(Melded&);
    } cases[] = {
        {"nothing", [](Melded&) {}},
        {"a touch", [](Melded& player) { player.finger().tap(stage().box().centre()); }},
        {"the own turn",
         [](Melded&) {
             // The next player has to be set first, because the event itself carries no player.
             models().game.nextTurnPlayerID = models().table.selfPlayer()->playerID;
             models().game.send(GameModelEvent::PASS_TURN);
         }},
        {"home", [](Melded& player) { EXPECT_TRUE(player.goHome()); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Melded player;
        EXPECT_EQ(Melded::tip(), "enlarge");
        // The tip must have enlarged the table before the case acts, or the check at the end would
        // hold without proving anything.
        EXPECT_TRUE(player.waitFor(3, [] { return SizeManager::i().isBigTableMode(); }));
        c.happens(player);
        player.wait(2);
        EXPECT_FALSE(SizeManager::i().isBigTableMode());
    }
}

TEST(Tips, AWindowStaysUntilItHasBeenRead) {
    Melded player;
    player.readIt();
    player.meldAgain();
    // The own turn ends the enlarging tip in the test above, whereas a tip in a window has to
    // outlast it.
    models().game.nextTurnPlayerID = models().table.selfPlayer()->playerID;
    models().game.send(GameModelEvent::PASS_TURN);
    player.wait(2);
    EXPECT_EQ(Melded::tip(), "drag");
}

TEST(Tips, StayReadableAboveTheMenuThatTheyOpen) {
    Melded player;
    player.readIt();
    Tips::i().show("gifts");
    player.wait(3.5);
    EXPECT_TRUE(GameMenus::i().isAnyOpen());
    // Later children lie above earlier ones, so the last child is the one that nothing in this
    // holder covers.
    EXPECT_EQ(GameManager::i().windowsHolder->children().back()->name(), "countDownPrizesTip");
}

TEST(Tips, AreCountedForEachPlayerAndOutliveTheProgram) {
    Melded player;
    EXPECT_EQ(Melded::tip(), "enlarge");
    player.readIt();
    player.meldAgain();
    EXPECT_EQ(Melded::tip(), "drag");
    EXPECT_TRUE(player.goHome());
    player.end();
    // After the restart "enlarge" comes once more, but "design" follows it instead of "drag": the
    // tip about dragging has been remembered as shown.
    player.begin();
    EXPECT_EQ(Melded::tip(), "enlarge");
    player.readIt();
    player.meldAgain();
    EXPECT_EQ(Melded::tip(), "design");
}

}  // namespace
}  // namespace tilvora
