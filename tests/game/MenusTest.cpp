/*
 * Plays the running client through a scripted finger and checks what its menus, gift chest and
 * table design do, on the screen and in what the local servers record. Time moves through the
 * player's waits, so a test taps, waits for the effect, then looks at the stage, the models or the
 * counted server calls. Tests at the table start from Regular, which is already in a turn; the
 * others begin at home or before the game starts. State reached through the singletons is read
 * after the player exists, since the player is what brings the game up.
 */
#include <gtest/gtest.h>

#include "base/Calendar.h"
#include "device/Image.h"
#include "device/Touches.h"
#include "framework/GeneralCachManager.h"
#include "framework/Languages.h"
#include "game/layers/GameManager.h"
#include "game/menus/GameMenus.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/RackManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/UiRoot.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// In a running game of an ordinary room, whose turns do not end.
struct Regular : FingerPlayer {
    // Ends with the player's turn begun and three seconds passed, so a test can tap at the table
    // at once. The steps need this order: the bonus is taken before the finger goes for the rooms.
    // The checks are EXPECT because ASSERT returns from its function, which a constructor does not
    // allow.
    explicit Regular(double width = 1280)
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robotPause = 1, .robots = 2, .seed = 7},
                        .width = width}) {
        EXPECT_TRUE(goHome());
        takeBonus();
        finger().tap("rooms");
        EXPECT_TRUE(waitForTurn());
        wait(3);
    }
    // The text now shown on the chest, either a countdown or COLLECT. The node is dereferenced
    // unchecked, so call this while the chest is on the stage.
    static std::string chest() { return wordsOf(*stage().find("bonusCountdown")); }
};

TEST(Menus, TheGamesMenuAsksBeforeItLeads) {
    Regular player;
    player.finger().tap("menuOpener");
    player.wait(0.5);
    player.finger().tap("background");  // of the table: the menu closes
    player.wait(0.5);
    EXPECT_FALSE(player.canPress("leave_room"));
    player.finger().tap("menuOpener");
    player.wait(0.5);
    player.finger().tap("leave_room");
    player.wait(1);
    EXPECT_TRUE(openPopups().isOpen("quitPopup"));
    EXPECT_TRUE(ScreenState::inGame());
    // Despite its name, this button goes through with leaving: the home screen is expected after
    // it.
    player.finger().tap("btn_cancel");
    player.wait(5);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
}

/// "Get tile" lies below both. Whoever closes them for it draws at once.
TEST(Menus, WhoChoosesTwiceDrawsNoTile) {
    const struct {
        const char *opener, *press;
        // Expected draws, which also select the second tap: with 0 the finger hits the same point
        // twice, with 1 it goes on to the middle of "submit".
        int draws;
    } cases[] = {{"chatIcon", "emoji_cool", 0}, {"menuOpener", "settings", 0}, {"chatIcon", "emoji_close", 1}};
    for (const auto& c : cases) {
        Regular player;
        player.finger().tap(c.opener);
        player.wait(1);
        EXPECT_FALSE(player.canPress("submit")) << c.opener;
        // Measured while the menu still covers the button; the bounds are needed before the choice
        // closes it.
        const Rect getTile = stage().find("submit")->stageBounds();
        const Point choice = TestFinger::reachable(c.press);
        // Checks the setup itself. If a choice expected to draw nothing did not lie over the
        // button, its second tap would miss the button anyway and prove nothing.
        EXPECT_EQ(getTile.contains(choice), c.draws == 0) << c.press;
        player.finger().tap(choice);
        // A tenth of a second makes the two taps a quick double tap, the case in which the second
        // could fall through to the button.
        player.wait(0.1);
        player.finger().tap(c.draws == 0 ? choice : getTile.centre());
        player.wait(1);
        EXPECT_EQ(player.messages("GetTileFromPool"), c.draws) << c.press;
    }
}

/// On phones the table grows as a turn begins, the chat goes, and "Get tile" slides to where its lines were.
TEST(Menus, WhoIsAboutToSayALineDrawsNoTileWhenTheChatGoes) {
    // Seconds between the table's growing and the tap, and whether the player closed the chat
    // before.
    constexpr std::pair<double, bool> CASES[] = {{0.45, false}, {0.7, false}, {0.7, true}};
    for (const auto& [after, hasClosedIt] : CASES) {
        Regular player;
        player.finger().tap("chatIcon");
        player.wait(2);
        if (hasClosedIt) player.finger().tap("emoji_close");
        TilesContainer::i().bigTable.makeTableBigger(true);
        player.wait(after);
        // Looked up after the wait, because the button is moving and the tap must hit where it is
        // at that moment.
        const Rect button = GameButtonsPanelStar::i().buttons()->findChild("submit")->stageBounds();
        // Five units inside the right edge, halfway down.
        player.finger().tap(Point{button.right() - 5, button.centre().y});
        player.wait(1);
        // The flag serves as the count: true stands for one draw, false for none. The same moment,
        // 0.7 s, gives both results, so the difference comes from who closed the chat.
        EXPECT_EQ(player.messages("GetTileFromPool"), hasClosedIt) << after;
    }
}

TEST(Menus, AnOpenChatEndsWithItsPlayer) {
    Regular player;
    player.finger().tap("chatIcon");
    player.wait(0.5);
    EXPECT_TRUE(player.canPress("emoji_close"));
    // Calls the handler directly. The chat is still open at this point, and the guest who comes
    // next must not find it open at the table.
    generalView().deleteAccountClicked();
    player.wait(1);
    player.finger().tap("guest");
    player.takeBonus();
    player.finger().tap("rooms");
    EXPECT_TRUE(player.waitForTurn());
    EXPECT_FALSE(player.canPress("emoji_close"));
}

TEST(Menus, HomesMenuClosesAtATouchOutside) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // The second place is the opener itself: pressed again, it must close the menu and not open it
    // anew.
    for (const char* outside : {"panel_credits", "button_menu"}) {
        player.finger().tap("button_menu");
        player.wait(0.5);
        EXPECT_TRUE(player.canPress("tutorial"));
        player.finger().tap(outside);
        player.wait(0.5);
        EXPECT_FALSE(player.canPress("tutorial")) << outside;
    }
}

TEST(Menus, TimeAtTheTableIsPaidWithGifts) {
    Regular player;
    PlayTimeGifts& gifts = GameMenus::i().gifts;
    // Entry 1 is the gift being earned now; after it is collected the current one is 2. Both
    // values are read before any gift is paid.
    const int needed = gifts.gifts().at(1).playTime, coins = models().game.account.userBalance;
    EXPECT_LT(gifts.secondsLeft(), needed);
    const int reports = player.callsTo("TimerGift_SetData");
    player.wait(100);
    // Three reports take 93 s of the 100. A fourth would fit only if the last report before the
    // wait were already 24 s old.
    EXPECT_EQ(player.callsTo("TimerGift_SetData"), reports + 3);  // each 31 s
    EXPECT_EQ(player.chest(), PlayTimeGifts::countdown(gifts.secondsLeft()));
    // Longer than what remains, since part of the time was counted before, so the gift is
    // certainly due.
    player.wait(needed);
    EXPECT_EQ(player.chest(), "COLLECT");
    player.finger().tap("bonusCountdown");
    player.finger().tap("bonusCountdown");  // once is enough
    player.wait(3);
    EXPECT_EQ(gifts.current(), 2);
    // The credits are added once although the chest was tapped twice.
    EXPECT_EQ(models().game.account.userBalance, coins + gifts.gifts().at(1).credits);
    EXPECT_NE(player.chest(), "COLLECT");

    // At home no time counts.
    EXPECT_TRUE(player.goHome());
    player.wait(3);  // the service has told its own count
    const int left = gifts.secondsLeft();
    player.wait(50);
    EXPECT_EQ(gifts.secondsLeft(), left);
}

TEST(Menus, AGiftThatWaitsCallsInTheNextRoomToo) {
    Regular player;
    player.wait(GameMenus::i().gifts.secondsLeft() + 8);  // here it has called
    EXPECT_TRUE(player.goHome());
    generalView().navigatorClicked("rooms", 1);
    // The node may be absent or merely hidden, so both are tested before the chest counts as open.
    const auto isOpen = [] {
        const NodePtr open = stage().find("treasure_opened");
        return open && open->isVisible();
    };
    EXPECT_TRUE(player.waitFor(20, isOpen));
    player.finger().tap("bonusCountdown");
    // Looked at directly after the tap, with no wait between: collecting has begun while the chest
    // still stands open.
    EXPECT_TRUE(GameMenus::i().gifts.isCollecting() && isOpen()) << "its gift is taken out";
}

/// The service counts from a game's begin to its end, whoever looks.
TEST(Menus, TheChestIsOnTimeThoughThePlayerLooksAwayAsTheGameBeginsOrEnds) {
    // Seconds by which the chest's own count leads the service's. If a gift needs 300 s, 240 are
    // left and the service has counted 58, the result is 60 - 58 = 2, the most that the check
    // below accepts.
    const auto ahead = [](const FingerPlayer& player) {
        const PlayTimeGifts& gifts = GameMenus::i().gifts;
        const auto& account = player.account();
        return gifts.gifts().at(1).playTime - gifts.secondsLeft() - player.servers.accounts.playTime(account);
    };
    for (const double away : {5, 60, 140}) {
        FingerPlayer player({.rules = {.countdown = 10, .turnSeconds = 50'000, .robots = 2, .seed = 7}});
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitFor(60, [] { return openPopups().isOpen("staringGame"); }));
        // Less than three seconds remain, so even the shortest absence, 5 s, covers the begin of
        // the game.
        ASSERT_TRUE(player.waitFor(10, [] { return WindowsManager::i().getStartingGameCounterLeftTime() < 3; }));
        player.lookAway(away);
        player.wait(5);
        // The counts are worth comparing only if the player really sits in the game on return.
        ASSERT_TRUE(models().table.isSelfInGame()) << away;
        EXPECT_NEAR(ahead(player), 0, 2) << away;
    }
}

/// The results come some seconds after the last move.
TEST(Menus, AfterTheLastMoveAGiftCanBeTakenButNoTimeCounts) {
    Regular player;
    const PlayTimeGifts& gifts = GameMenus::i().gifts;
    player.wait(gifts.secondsLeft() + 2);
    // Stops the count as the last move would, while the player stays at the table with the gift
    // already due.
    GeneralModel::instance().countPlayTime(false);
    player.finger().tap("bonusCountdown");
    player.wait(5);
    ASSERT_EQ(gifts.current(), 2);
    // Read after the gift was taken, so this is the time left for the next one, and it must stand
    // still.
    const int left = gifts.secondsLeft();
    player.wait(5);
    EXPECT_EQ(gifts.secondsLeft(), left);
}

TEST(Menus, TheChestComesAndGoesWithItsLadder) {
    Regular player;
    player.wait(GameMenus::i().gifts.secondsLeft() + 2);  // it calls, and nothing more is counted
    // Sets the wall clock 11 minutes on, then ends and starts the count twice, which the client
    // takes for two new games. One would not do: the answer that arrives during the first takes
    // effect with the second.
    const auto beginNextGames = [&] {
        player.desktop.clock().setWall(wallClock() + 11 * 60 * 1000);
        for (int game = 0; game < 2; ++game) {  // during the first one the service tells what is on
            GeneralModel::instance().countPlayTime(false);
            GeneralModel::instance().countPlayTime(true);
            player.wait(1);
        }
    };
    const std::pair<const char*, const char*> ways[] = {{"TimerGift_SetData", "<TimerBonus_UserDataPrizes/>"},
                                                        {"ActiveFeatures", "<ArrayOfFeature/>"}};
    for (const auto& [call, nothing] : ways) {
        EXPECT_TRUE(player.canPress("bonusCountdown")) << call;
        // Lasting, so that the empty answer holds through both games, until endMishaps.
        player.servers.community.mishap(call, {.body = nothing, .isLasting = true});
        beginNextGames();
        EXPECT_FALSE(player.canPress("bonusCountdown")) << call;
        // Brings the full answers back before the next way is tried; the check at the head of the
        // loop, and the one after it, then demand the chest again.
        player.servers.community.endMishaps();
        beginNextGames();
    }
    EXPECT_TRUE(player.canPress("bonusCountdown"));
}

/// The message before a game stands where the ladder does.
TEST(Menus, TheGiftsCloseBeforeAGame) {
    Regular player;
    player.finger().tap("bonusCountdown");
    player.wait(1);
    EXPECT_TRUE(player.canPress("gifts"));
    models().game.updatePrepareGame(5);
    models().game.refresh();
    // No wait comes before this check: the ladder has to be gone as soon as the model is
    // refreshed.
    EXPECT_FALSE(player.canPress("gifts"));
}

TEST(Menus, ASecondTapOnTheLadderBuysNothingBelowIt) {
    Regular player;
    player.finger().tap("bonusCountdown");
    player.wait(1);
    const Rect ladder = stage().find("gifts")->stageBounds();
    player.finger().tap(ladder.centre());
    EXPECT_FALSE(player.canPress("gifts"));
    player.wait(0.4);
    // The tap that closed the ladder keeps its own spot shut for a moment longer, so a second tap
    // there reaches nothing below. The guard does not cover the whole ladder: a point five units
    // inside its lower left corner is free.
    EXPECT_TRUE(touch().isEarly(ladder.centre(), true));
    EXPECT_FALSE(touch().isEarly({ladder.x + 5, ladder.bottom() - 5}, true));
}

TEST(Menus, TheOpenLadderFollowsTheService) {
    Regular player;
    player.finger().tap("bonusCountdown");
    player.wait(1);
    // The ladder opens with six gifts, so a sixth of its height is one row, the measure for the
    // lengths below.
    const double row = stage().find("gifts")->height() / 6;
    // Entry 0 is a blank, as gifts are numbered from 1. The event carries a pointer to this
    // object, so it has to outlive the sending.
    TimerBonusData ladder{.prizesArr = {{}, {.playTime = 60, .credits = 7}}, .currentGiftID = 1};
    for (const size_t length : {2, 9}) {
        // One more than the length because of the blank: 2 gifts make 3 entries, 9 make 10.
        // Entries already there keep their values, so the current gift still promises 7 coins.
        ladder.prizesArr.resize(length + 1, {.playTime = 600});
        GeneralModel::instance().send(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE,
                                      {.action = GeneralModelEvent::BonusCountdown::Init, .data = &ladder});
        player.wait(1);
        EXPECT_NEAR(stage().find("gifts")->height(), row * static_cast<double>(length), 1);
        const std::string words = Regular::wordsOf(*stage().find("giftMenu"));
        EXPECT_NE(words.find("7 COINS"), std::string::npos) << words;
    }
}

TEST(Menus, AfterAGiftTheNextOneCountsWhateverBecomesOfTheAnswers) {
    using localserver::Mishap;
    const struct {
        Mishap collect, ladder;
        double away;  // seconds, right after the press
        int gift;
    } cases[] = {{{}, {}, 0, 2},           {{.delay = 15}, {}, 0, 2},    {{.delay = 5}, {}, 20, 2},
                 {{.cutAt = 0}, {}, 0, 2},  // it was given, but nobody heard
                 {{}, {.cutAt = 0}, 0, 2}, {Mishap::refusal(), {}, 0, 1}};
    for (const auto& c : cases) {
        Regular player;
        const PlayTimeGifts& gifts = GameMenus::i().gifts;
        player.wait(gifts.secondsLeft() + 2);
        // Set after the gift is due and before the press, so that the press is what meets them.
        player.servers.community.mishap("TimerGift_Collect", c.collect);
        player.servers.community.mishap("TimerGift_SetData", c.ladder);
        player.finger().tap("bonusCountdown");
        if (c.away > 0) player.lookAway(c.away);
        player.wait(10);
        // Applies to the 15 s delay: after 10 s the answer is still out, and a second press must
        // not collect another gift.
        if (c.collect.delay > 10) player.finger().tap("bonusCountdown");  // the network is slow, the finger is not
        player.wait(30);
        const auto& account = player.account();
        const auto label = toText(c.collect.delay) + " " + toText(c.away) + " " + toText(c.gift);
        EXPECT_EQ(gifts.current(), c.gift) << label;
        EXPECT_EQ(account.ladderGift, c.gift) << label;
        // The client must end with the balance the service holds, also where the answer to the
        // collecting was lost.
        EXPECT_EQ(models().game.account.userBalance, account.balance) << label;
        const int counted = gifts.gifts().at(static_cast<size_t>(c.gift)).playTime - gifts.secondsLeft();
        // The chest's count is compared with the service's up to 300 s: had the service counted
        // 340, 300 would be expected, give or take 2.
        EXPECT_NEAR(counted, std::min(300, player.servers.accounts.playTime(account)), 2) << label;
    }
}

/// What the player has changed of the table: "ground rack tiles ".
std::string changedLooks() {
    // The words are added in a fixed order, each with a space behind it, and the expected strings
    // rely on both. The ground is judged by its texture, rack and tiles by having a filter other
    // than the default.
    std::string all;
    const auto ground = std::dynamic_pointer_cast<Image>(stage().find("background"));
    if (ground->texture() != GameManager::i().grounds.blue()->texture()) all += "ground ";
    if (stage().find("rackHolder/stop_raster_pannel")->filter() != Filter()) all += "rack ";
    if (stage().find("tilesHolder/stop_raster_tile_body")->filter() != Filter()) all += "tiles ";
    return all;
}

/// What analytics hear of the table's design.
struct DesignLabels : Owner {
    DesignLabels() { generalView().listen(GeneralViewEvent::TYPE_UI_SEND_ANALYTICS, this, &DesignLabels::add); }
    void add(GeneralViewEvent::Analytics& wish) {
        // "design_" has seven characters, so "design_close_1" is kept as "close_1 ".
        if (wish.label.starts_with("design_")) all += wish.label.substr(7) + " ";
    }
    std::string all;
};

TEST(Menus, TheTableLooksAsThePlayerLikes) {
    Regular player;
    // Created after the player has reached the table, so it collects what the presses below cause.
    DesignLabels labels;
    // The rows build on one another, each starting from the looks the row before left. "close"
    // therefore changes nothing, and going back to default takes away one area while the others
    // stay.
    const struct {
        const char *area, *choice, *looks;
    } cases[] = {{"icon_area_bg", "palette", "ground "},
                 {"icon_area_rack", "close", "ground "},
                 {"icon_area_rack", "palette", "ground rack "},
                 {"icon_area_tile", "look3", "ground rack tiles "},
                 {"icon_area_bg", "back_to_default", "rack tiles "},
                 {"icon_area_tile", "back_to_default", "rack "},
                 {"icon_area_tile", "look3", "rack tiles "}};
    for (const auto& c : cases) {
        for (const char* press : {"designOpener", c.area, c.choice}) {
            player.finger().tap(press);
            player.wait(0.5);
        }
        EXPECT_EQ(changedLooks(), c.looks) << c.area;
        // Whatever was pressed last, a colour, the default or the closing button, the chooser has
        // to be gone.
        EXPECT_FALSE(stage().find("designChooser")) << c.area;
    }
    // The number names the area: 0 the ground, 1 the rack, 2 the tiles. A change of tiles is told
    // by its look instead.
    EXPECT_EQ(labels.all,
              "openColor_0 changeColor_0 openColor_1 close_1 openColor_1 changeColor_1 openColor_2 changeTile_black "
              "openColor_0 backToDefault_0 openColor_2 backToDefault_2 openColor_2 changeTile_black ");
    const auto blue = GeneralCachManager::instance().getValueByKey("gameDesign_rack_color").number();
    // The mask drops green and compares red and blue: 0x0080FF passes as 0x0000FF. A missing value
    // becomes 0 and fails, as its blue part is empty.
    EXPECT_EQ(static_cast<int>(blue.value_or(0)) & 0xFF00FF, 0x0000FF);  // from the middle of the palette

    // In another room, and after another start.
    EXPECT_TRUE(player.goHome() && player.enterGame());
    player.wait(3);
    EXPECT_EQ(changedLooks(), "rack tiles ");
    // Strips rack and tiles directly, past the design, so that what is stored stays as it was.
    RackManager::i().changeTheme(RackManager::AS_DRAWN);
    TilesContainer::i().stock.changeTilesTheme("");
    EXPECT_EQ(changedLooks(), "");
    // Constructing a design applies what is stored, as a new start would; this is why the looks
    // return on the next line.
    const TableDesign stored;
    EXPECT_EQ(changedLooks(), "rack tiles ");
    GameMenus::i().design.resetAll();
    EXPECT_EQ(changedLooks(), "");
}

/// Also when the settings reset it there: else the player would see that nothing has happened. So has the busy sign on
/// the way from one to the other.
TEST(Menus, HomeHasTheColourOfTheTable) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    // Shows the busy sign and compares two grounds with the blue one, that of home and that of the
    // sign, so both have to follow the same choice.
    const auto expectBlue = [&](bool isBlue) {
        ui().handleFlashElements(Overlay::Busy);
        // The sign is looked up after it was shown, as the first child of the topmost layer's
        // first child.
        const NodePtr splash = stage().top()->children().front(), busy = splash->children().front();
        for (const NodePtr& node : {stage().find("homeScreen/background"), busy->findChild("background")}) {
            const auto ground = std::dynamic_pointer_cast<Image>(node);
            EXPECT_EQ(ground && ground->texture() == GameManager::i().grounds.blue()->texture(), isBlue);
        }
        // Hidden again, with a second to go, so that the next call starts from a plain home
        // screen.
        ui().handleFlashElements(Overlay::Hidden);
        player.wait(1);
    };
    expectBlue(true);
    GameMenus::i().design.setColour(TableDesign::Ground, 0xFF8000);
    expectBlue(false);
    GameMenus::i().design.resetAll();
    expectBlue(true);
}

TEST(Menus, ATapBesideTheOpenOneOfHomeOnlyClosesIt) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("button_menu");
    player.wait(1);
    // Found while the menu is open, so the point lies on the room where the menu does not cover
    // it.
    const Point room = TestFinger::reachable("practice");
    // The first tap closes the menu; the second, 0.2 s later at the same point, must not enter the
    // room either.
    for (int tap = 0; tap < 2; ++tap) {
        player.finger().tap(room);
        player.wait(0.2);
    }
    // Time enough for a wrongly opened game to show itself before the checks.
    player.wait(5);
    EXPECT_FALSE(FingerPlayer::canPress("dropMenu/settings"));
    EXPECT_FALSE(ScreenState::inGame());
    // The same point does lead into the room once some time has passed, which proves that the
    // earlier taps were held back and had not simply missed.
    player.finger().tap(room);
    EXPECT_TRUE(player.waitForTurn());
}

TEST(Menus, AllWordsOfAllLanguagesStayInTheirBoxes) {
    for (const double width : {960.0, 1600.0}) {
        Regular player(width);
        for (const Language& language : LANGUAGES) {
            // Changes the language in the running game, so the boxes already on the stage have to
            // take the new words too.
            GeneralModel::instance().replaceLogicDictionary(std::string(language.id));
            player.wait(1);
            // The order matters: the tile area lies in the chooser that "designOpener" opens, and
            // "close" shuts it again before the next language. The words are checked after each
            // press, with that menu open.
            for (const char* press : {"menuOpener", "bonusCountdown", "designOpener", "icon_area_tile", "close"}) {
                player.finger().tap(press);
                player.wait(0.5);
                EXPECT_EQ(Regular::lostWords(*stage().root()), "") << press << " in " << language.id << ", " << width;
            }
        }
    }
}

}  // namespace
}  // namespace tilvora
