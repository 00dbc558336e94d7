/*
 * Checks the inbox of gifts and missions by taps and scrolls in the running game, against a local
 * service whose answers can be delayed, refused, lost or replaced. Most tests start from a Reader,
 * who is at home with the bonus taken, and many then close and reopen the inbox to fetch new
 * content. A mishap has to be set before the press or the way home that makes the call. Coins are
 * compared as one short text, and making it also checks that service, client and screen agree. A
 * few tests near the end look at the words and numbers of single letters and missions instead.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/ScriptedServices.h"
#include "base/TextTools.h"
#include "device/Touches.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "game/inbox/LetterRow.h"
#include "game/inbox/Mission.h"
#include "game/lookbook/Gallery.h"
#include "logic/community/CommunityManager.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;
using testing::Not;

/// At home, with the inbox that opens by itself.
struct Reader : FingerPlayer {
    explicit Reader(const Options& options = {}) : FingerPlayer(options) {
        // Has to be set before comeHome, which waits ten seconds for the inbox to open by itself.
        readsInbox = true;
        comeHome();
    }
    void comeHome() {
        EXPECT_TRUE(goHome());
        takeBonus();
        wait(10);
    }
    void press(const std::string& name, double seconds = 3) {
        finger().tap(name);
        wait(seconds);
    }
    /// A notch is the sixth part of what is seen.
    void scroll(double notches) {
        // The inbox must be open, as its place on the stage is used without a check. The sign is
        // turned for the wheel, so that positive notches go down the list.
        touch().wheel(stage().find("inbox")->stageBounds().centre(), -notches);
        wait(1);
    }
    static bool isOpen() { return openPopups().isOpen("inbox"); }
    static std::string inbox() { return isOpen() ? wordsOf(*openPopups().find("inbox")) : ""; }
    // Changes only the service's books, by saving an altered copy. The client keeps its own
    // numbers until it asks again, which is why callers close and reopen the inbox afterwards.
    localserver::Account changed(const std::function<void(localserver::Account&)>& change) {
        localserver::Account account = this->account();
        change(account);
        servers.accounts.save(account);
        return account;
    }
    /// Coins, boosters and lottery tickets; the screen, the client and the service agree on them.
    std::string have() const {
        const UserAccount& known = models().game.account;
        EXPECT_EQ(known.userBalance, account().balance);
        EXPECT_EQ(known.activeBoosters, account().boosters);
        EXPECT_EQ(known.activeLottery, account().lottery);
        // The space after the number keeps 555 from being found in 5550.
        EXPECT_THAT(seen(), HasSubstr(toText(known.userBalance) + " "));
        return toText(known.userBalance) + " " + toText(known.activeBoosters) + " " + toText(known.activeLottery);
    }
};

// The player begins with 525 coins, and the mission and the gift bring 15 each: 555 when the
// service has booked both, 525 when it has booked neither. Where only the answer is late or lost,
// the client must still arrive at 555.
TEST(Inbox, WhateverTheServiceDoesBothKnowTheSameCoins) {
    const struct {
        Mishap mishap;
        double away;  // seconds, right after the press
        bool isTold;  // that the gifts are still on their way
        const char* have;
    } cases[] = {{{}, 0, false, "555 0 0"},
                 {{.delay = 8}, 0, false, "555 0 0"},
                 {{.delay = 3}, 10, false, "555 0 0"},
                 {Mishap::refusal(), 0, true, "525 0 0"},
                 {{.cutAt = 0}, 0, false, "555 0 0"},  // only the answer is lost
                 {{.isSilent = true, .isDone = false}, 0, true, "525 0 0"}};
    for (const auto& c : cases) {
        Reader reader;
        ASSERT_TRUE(reader.isOpen());
        for (const char* call : {"userrequestupdate", "giveusercampaignprize"})
            reader.servers.community.mishap(call, c.mishap);
        reader.scroll(8);
        reader.finger().tap("mission_6842");
        EXPECT_FALSE(reader.canPress("mission_6842"));  // once is enough
        reader.finger().tap("gift_1");
        // In the case with a delay of 3 and 10 seconds away, the answer comes due while the player
        // is not looking.
        if (c.away > 0) reader.lookAway(c.away);
        const std::string told = reader.wait(100);
        EXPECT_EQ(contains(told, "UI_Inbox_Later"), c.isTold) << told;
        EXPECT_EQ(reader.have(), c.have) << told;
        if (c.mishap.isDone) {
            EXPECT_FALSE(reader.canPress("gift_1")) << told;
        } else {
            // The mishap was for one call, so this second try succeeds: 525 + 15 = 540, with the
            // mission's prize still not taken.
            reader.press("gift_1");  // the button is there again
            EXPECT_EQ(reader.have(), "540 0 0");
        }
    }
}

TEST(Inbox, ThatComesLateDoesNotCoverWhatThePlayerReadsByThen) {
    Reader player;
    player.press("inbox/window/close");
    // The answer comes due after 3 seconds. The avatar is pressed after 1, so the profile is open
    // by then, and the 5 seconds that follow give a late inbox time to show itself if it would.
    player.servers.community.mishap("userRequests", {.delay = 3});
    player.press("button_inbox", 1);
    player.press("avatar_mc", 5);
    EXPECT_FALSE(Reader::isOpen());
    EXPECT_TRUE(openPopups().isOpen("profile"));
}

TEST(Inbox, ThatWaitsForTheMenuAlsoWaitsForTheLessonChosenThere) {
    Reader player;
    player.press("inbox/window/close");
    // The answer comes due after 1 second, when the menu pressed at 0.3 is open. The inbox has to
    // wait for the menu, then for the lesson chosen in it, and appears once that is closed.
    player.servers.community.mishap("userRequests", {.delay = 1});
    player.press("button_inbox", 0.3);
    player.press("button_menu");
    player.press("dropMenu/tutorial", 5);
    ASSERT_TRUE(openPopups().isOpen("tutorial"));
    EXPECT_FALSE(Reader::isOpen());
    player.press("txtClose");
    EXPECT_TRUE(Reader::isOpen());
}

TEST(Inbox, AMissionIsPlayedFromItsRowToItsReward) {
    Reader reader;
    // Two games are booked and the mission wants three, so a single one finishes it. The balance
    // is kept from before the game, to count from later.
    const int coins = reader.changed([](auto& account) { account.counters["PlayRoom_1"] = 2; }).balance;
    reader.press("inbox/close");
    reader.press("button_inbox");
    EXPECT_THAT(reader.inbox(), HasSubstr("Just one more game in"));
    reader.press("mission_500");
    EXPECT_FALSE(reader.isOpen());
    ASSERT_TRUE(reader.waitForTurn());
    EXPECT_EQ(models().game.room.catID, 1u);
    reader.comeHome();
    ASSERT_TRUE(reader.isOpen());
    EXPECT_THAT(reader.inbox(), HasSubstr(">15</FONT> coins!"));
    // Half a second falls between the press and the moment when the row goes, so the prize can
    // still be read.
    reader.press("mission_500", 0.5);
    EXPECT_THAT(reader.inbox(), HasSubstr(">15</FONT> coins!"));  // beside the tick
    reader.wait(4.5);
    // With 525 coins at the start this makes 525 - 10 + 15 = 530.
    EXPECT_EQ(reader.account().balance, coins - 10 + 15);  // the game had its price
    // Called for the checks inside it; the text itself is not needed.
    reader.have();
    EXPECT_FALSE(reader.canPress("mission_500"));
}

TEST(Inbox, FriendsAnswerEachOthersGifts) {
    Reader reader;
    ScriptedNetwork& network = ScriptedServices().network;
    // The session ends before the id changes, so that the next one starts as the other player. The
    // inbox may or may not have opened by itself, hence the question before the button is pressed.
    const auto comeAs = [&](const char* id) {
        reader.end();
        network.id = id;
        reader.comeHome();
        reader.takeBonus();  // for connecting
        if (!reader.isOpen()) reader.press("button_inbox");
        reader.scroll(20);
    };
    comeAs("7");  // Ann
    comeAs("8");
    reader.press("gift_7");  // Ann's booster, and one for her
    EXPECT_EQ(reader.have(), "545 1 0");
    reader.press("gift_8");  // she asks for one: this player has none of it
    EXPECT_EQ(reader.have(), "545 1 0");
    // The network adds each wish to one string, so the answers to Ann's two letters stand in it
    // one after the other.
    EXPECT_EQ(network.wishes, "Send boosters Send boosters ");  // the network's window each time
    EXPECT_EQ(reader.callsTo("userrequestscreate"), 2);
    comeAs("7");
    reader.press("gift_9");
    reader.press("gift_10");
    // The two boosters are what the other player has sent her: one in return for her gift, one for
    // her wish.
    EXPECT_EQ(reader.have(), "545 2 0");
}

TEST(Inbox, OpensOnceForOneWish) {
    Reader reader;
    reader.press("inbox/close");
    // One of the calls behind the inbox gets no answer. The inbox must open without it within the
    // 50 seconds, and must not open a second time when the missions arrive after it was closed.
    reader.servers.community.mishap("usergiftcampaign", {.isSilent = true});
    reader.press("button_inbox", 50);  // the gifts alone, with the missions of before
    ASSERT_TRUE(reader.isOpen());
    reader.press("inbox/close", 60);  // meanwhile the missions come
    EXPECT_FALSE(reader.isOpen());
}

TEST(Inbox, TheButtonWithTheGiftShowsTheGiftsFirst) {
    constexpr const char *GIFTS = "sss_raster_button_3", *MISSIONS = "sss_raster_button_4";
    Reader reader;
    std::string letters;  // more than are seen at once
    for (const char* id : {"1", "2", "3", "4", "5"})
        letters += "<UserRequest><RequestID>" + std::string(id) + "</RequestID><RSV_ID>153</RSV_ID></UserRequest>";
    // Rows out of sight are not built, so with the gifts on top these five letters keep the
    // missions out of the text. The answer is lasting because the inbox is opened twice.
    reader.servers.community.mishap("userRequests",
                                    {.body = "<UserRequestList>" + letters + "</UserRequestList>", .isLasting = true});
    for (const char* button : {GIFTS, MISSIONS}) {
        reader.press("inbox/close");
        reader.press(button);
        const bool isMissionSeen = reader.inbox().find("Up for a challenge?") != std::string::npos;
        // This compares pointers, which works because button is a copy of one of the two.
        EXPECT_EQ(isMissionSeen, button == MISSIONS) << reader.inbox();
    }
}

/// Whoever has seen it closes it, and goes on to the room.
TEST(Inbox, AFingerOnItsWayToARoomPressesNothingInTheInboxThatOpensByItself) {
    // A plain FingerPlayer, because a Reader would wait ten seconds and miss the moment in which
    // the inbox opens.
    FingerPlayer player;
    player.readsInbox = true;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Looks every tenth of a second, for ten seconds at most, so that the taps below fall right
    // after the row has appeared.
    for (int i = 0; i < 100 && !stage().find("mission_500"); ++i) player.wait(0.1);
    ASSERT_TRUE(stage().find("mission_500"));
    const Point mission = TestFinger::reachable("mission_500");
    for (int taps = 0; taps < 2; ++taps) {  // many tap twice
        player.finger().tap(mission);
        player.wait(0.3);
    }
    EXPECT_TRUE(openPopups().isOpen("inbox"));
    // The rows have just ignored two taps, but the closing button has to work already.
    player.finger().tap(TestFinger::reachable("inbox/close"));
    EXPECT_FALSE(openPopups().isOpen("inbox"));
    player.wait(0.15);
    player.finger().tap(TestFinger::reachable("rooms"));
    EXPECT_TRUE(player.waitFor(20, [] { return ScreenState::inGame(); }));
}

TEST(Inbox, GiftAfterGiftIsTakenAtOnePlaceAndNoRoomEntered) {
    Reader reader;
    reader.press("inbox/close");
    reader.press("sss_raster_button_3");  // it shows the gifts first
    // All six taps go to this one point, so each relies on the next row having moved up to it.
    const Point first = TestFinger::reachable("mission_6842");
    for (int taps = 0; taps < 6; ++taps) {
        reader.finger().tap(first);
        reader.wait(2.5);
        // The updates and the new dictionary are tried once, after the first gift.
        if (taps > 0) continue;
        const double next = TestFinger::reachable("gift_1").y;
        // Updates without news must not move the rows at all, however many come, so the place is
        // compared exactly.
        GeneralModelEvent::InboxUpdate nothingNew{.loadingOnlyForAdverts = true};
        for (int i = 0; i < 60; ++i)
            GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, nothingNew);
        reader.wait(1);
        EXPECT_EQ(TestFinger::reachable("gift_1").y, next);  // as after twenty gifts
        Lang::instance().send(Lang::DICTIONARY_READY);       // all rows are made anew
    }
    // No tap may have started a mission, since that closes the inbox. The gifts make 525 + 35 =
    // 560.
    EXPECT_TRUE(reader.isOpen());
    EXPECT_EQ(reader.have(), "560 0 0");
}

TEST(Inbox, WhenTwoHaveGoneTogetherTheNextOneIsInTheirPlaceAndStaysThere) {
    Reader reader;
    reader.end();
    ScriptedServices().network.id = "8";  // has gifts of friends
    reader.comeHome();
    reader.takeBonus();
    reader.scroll(20);
    const double first = TestFinger::reachable("mission_6842").y;
    // There is no wait before the next tap, so both rows are on their way out at the same time.
    reader.finger().tap("mission_6842");
    reader.press("gift_3");
    // Finds the row anew at each call, because its place is wanted as it is at that moment.
    const auto next = [] { return stage().find("gift_4")->stageBounds().centre().y; };
    EXPECT_NEAR(next(), first, 1);
    // So soon after the press the row is still there, and must not have moved.
    reader.press("gift_4", 0.5);
    EXPECT_NEAR(next(), first, 1);
}

TEST(Inbox, PrizeAfterPrizeIsTakenAtOnePlace) {
    Reader reader;
    // Both missions are finished by these counts. The first pays 15 and the second 35, so 525
    // becomes 575.
    reader.changed([](auto& account) { account.counters = {{"PlayRoom_1", 3}, {"WinRoom_1", 2}}; });
    reader.press("inbox/close");
    reader.press("button_inbox");
    const Point first = TestFinger::reachable("mission_500");
    reader.finger().tap(first);
    reader.wait(4);
    reader.finger().tap(first);
    // The last tap has to wait until the paid row is gone, or it would not reach the mission that
    // takes its place.
    ASSERT_TRUE(reader.waitFor(5, [] { return !stage().find("mission_700"); }));
    reader.wait(1);
    EXPECT_EQ(reader.have(), "575 0 0");
    reader.finger().tap(first);  // a "Play" has come there
    reader.wait(1);
    EXPECT_FALSE(reader.isOpen());
}

TEST(Inbox, ATapThatStopsTheListPaysForNothing) {
    const struct {
        double after;  // seconds since the list was thrown
        bool isPlayed;
    } cases[] = {{0.05, false}, {0.35, false}, {0.8, true}};
    for (const auto& c : cases) {
        Reader reader;
        // Five steps of 8 upwards within a tenth of a second throw the list, which glides on after
        // the release.
        reader.finger().press(Point{500, 600});
        for (int i = 1; i <= 5; ++i) {
            reader.wait(0.02);
            reader.finger().moveTo(Point{500, 600.0 - 8 * i});
        }
        reader.finger().release();
        reader.wait(c.after);
        // The place is looked up after the wait, so the tap falls on the row wherever it has got
        // to. If nothing is played then, it is because the list was still gliding and not because
        // the finger missed.
        reader.finger().tap(TestFinger::reachable("mission_700"));
        reader.wait(0.5);
        EXPECT_EQ(reader.isOpen(), !c.isPlayed) << c.after;
    }
}

TEST(Inbox, OpensByItselfOnlyWhenSomethingWaits) {
    for (const bool isEmpty : {true, false}) {
        FingerPlayer player;
        player.readsInbox = true;
        // Letters and campaigns both have to be empty, and are set before the way home, on which
        // they are asked for. The second round leaves them alone and shows that the inbox does
        // open then.
        if (isEmpty) {
            player.servers.community.mishap("userRequests", {.body = "<UserRequestList/>", .isLasting = true});
            player.servers.community.mishap("usergiftcampaign", {.body = "<CampaignsData/>", .isLasting = true});
        }
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        player.wait(10);
        EXPECT_EQ(openPopups().isOpen("inbox"), !isEmpty);
    }
}

/// Its missions lead into rooms, and players may still press "Continue" as the results close.
TEST(Inbox, OpensByItselfOnlyWhenTheFingerRests) {
    FingerPlayer player;
    player.readsInbox = true;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Twenty taps half a second apart fill ten seconds, as long as a Reader waits for the inbox.
    // Each tap puts the opening off, and it follows within a second of the wait after the last
    // one.
    for (int taps = 0; taps < 20; ++taps) {
        player.finger().tap(Point{3, 3});
        player.wait(0.5);
        ASSERT_FALSE(openPopups().isOpen("inbox"));
    }
    EXPECT_TRUE(player.waitFor(1, [] { return openPopups().isOpen("inbox"); }));
}

TEST(Inbox, OpensByItselfAfterTheRoomsHaveGrownIn) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    // Switched on only after the first stay at home, so that the inbox belongs to the return from
    // the game.
    player.readsInbox = true;
    ASSERT_TRUE(player.goHome());
    player.wait(1);
    EXPECT_FALSE(openPopups().isOpen("inbox"));
    EXPECT_TRUE(player.waitFor(5, [] { return openPopups().isOpen("inbox"); }));
}

TEST(Inbox, SaysWhenItIsSwitchedOff) {
    Reader reader;
    reader.press("inbox/close");
    reader.servers.community.mishap("ActiveFeatures", {.body = "<ArrayOfFeature/>"});
    // The client has a list of features already, so it has to ask again to get the empty one.
    CommunityManager::instance().features.getActiveFeatures();
    reader.wait(1);
    reader.press("button_inbox", 1);
    EXPECT_FALSE(reader.isOpen());
    EXPECT_THAT(reader.seen(), HasSubstr(text("UI_notAvailable")));
}

TEST(Inbox, AMissionInALockedRoomSaysWhatIsMissing) {
    Reader reader;
    reader.press("inbox/close");
    openExhibit("inbox");
    reader.wait(1);
    // Makes sure that the words looked for below come from the press and were not there before.
    EXPECT_THAT(reader.seen(), Not(HasSubstr("Reach level")));
    reader.press("mission_2", 1);
    EXPECT_THAT(reader.seen(), HasSubstr("Reach level"));
    EXPECT_TRUE(reader.isOpen());
    EXPECT_TRUE(reader.canPress("mission_2"));
}

TEST(Inbox, ClosesAfterTheLastPrize) {
    Reader reader;
    reader.press("inbox/close");
    // The two answers leave a single campaign of 15 coins in the inbox, so taking it empties the
    // list and brings 525 to 540.
    reader.servers.community.mishap("userRequests", {.body = "<UserRequestList/>"});
    reader.servers.community.mishap("usergiftcampaign",
                                    {.body = "<CampaignsData><Campaign CampaignID='6842'><CreditsAmount>15"
                                             "</CreditsAmount></Campaign></CampaignsData>"});
    reader.press("button_inbox");
    reader.press("mission_6842");
    EXPECT_FALSE(reader.isOpen());
    EXPECT_EQ(reader.have(), "540 0 0");
}

TEST(Inbox, WithNothingInItGiftsAreSentToFriends) {
    const struct {
        const char *id, *press, *wishes;
    } cases[] = {{"7", "send_booster", "Send boosters "},
                 {"7", "send_lottery", "Send lottery tickets "},
                 {"", "send_booster", ""}};  // they connect first
    Reader reader;
    ScriptedNetwork& network = ScriptedServices().network;
    reader.press("inbox/close");
    for (const auto& c : cases) {
        // One Reader goes through all cases, so the id and the wishes are set afresh for each.
        network.id = c.id;
        network.wishes.clear();
        openExhibit("inboxEmpty");
        reader.wait(1);
        reader.press("what_is_this", 1);
        EXPECT_THAT(reader.seen(), HasSubstr("extra coins"));
        EXPECT_EQ(FingerPlayer::lostWords(*stage().find("gifts_info")), "");
        reader.press("gifts_info/btn_ok", 1);
        reader.press(c.press, 1);
        EXPECT_FALSE(reader.isOpen()) << c.press;
        EXPECT_EQ(network.wishes, c.wishes);
        // Without an id no wish goes out, and the window for connecting opens instead.
        EXPECT_EQ(openPopups().isOpen("beSocialWindow"), network.id.empty());
    }
}

TEST(Inbox, AMissionOfTwoRoomsGoesOnInTheDearerOne) {
    // The last two numbers of a room are the games wanted and the games played. In the first case
    // 3 + 1 are wanted and 2 + 1 played: 3 of 4 make 75 percent, and 1 is left. The room at 50 is
    // done there, so the one at 10 comes next. In the second case nothing is played yet, and the
    // dearer room comes first although nothing else speaks for it.
    const struct {
        Mission::Room first, second;
        int next, percent, left;
    } cases[] = {{{1, "rooms", 10, 1, 3, 2}, {8, "vip_hongkong", 50, 3, 1, 1}, 1, 75, 1},
                 {{8, "vip_hongkong", 50, 3, 2, 0}, {1, "rooms", 10, 1, 2, 0}, 8, 0, 4},
                 {{8, "vip_hongkong", 50, 3, 2, 2}, {1, "rooms", 10, 1, 2, 1}, 1, 75, 1}};
    for (const auto& c : cases) {
        const Mission mission{.title = "PlayRoom", .rooms = {c.first, c.second}};
        EXPECT_EQ(mission.next().category, c.next);
        EXPECT_EQ(mission.percent(), c.percent);
        EXPECT_EQ(mission.gamesLeft(), c.left);
    }
}

TEST(Inbox, ALetterSaysWhatItIs) {
    Reader reader;
    ScriptedServices().network.id = "5";
    // A gift or wish from a friend with a network id gets a button of its own, a gift without that
    // id gets the plain "collect", and an activated one gets no button. An amount of coins adds a
    // second line to the words.
    const struct {
        CommunityUserRequest request;
        const char *from, *words, *button;
    } cases[] = {
        {{.status = "given", .rsvId = 98, .friendDisplayName = "Bo", .friendFBUserID = "7"},
         "Bo",
         "UI_Inbox_SentBooster",
         "collectBooster"},
        {{.status = "AskForHelp", .rsvId = 152, .friendDisplayName = "Bo", .initiatorFBUserID = "7"},
         "Bo",
         "UI_Inbox_AskLottery",
         "collectLottery"},
        {{.status = "given", .rsvId = 98, .friendDisplayName = "Bo"}, "Bo", "UI_Inbox_SentBooster", "collect"},
        {{.status = "activated", .rsvId = 98, .friendFBUserID = "7"}, "", "UI_Inbox_SentBooster", ""},
        {{.status = "given", .rsvId = 153, .creditsAmount = 5, .requestType = 11},
         "",
         "UI_Inbox_Support<br>UI_Inbox_CreditAmount",
         "collect"},
        {{.status = "given", .rsvId = 154, .creditsAmount = 2},
         "",
         "UI_Inbox_Consulation1<br>UI_Inbox_CreditAmount",
         "collect"},
        {{.status = "given", .rsvId = 999}, "", "UI_Inbox_Support", "collect"},
    };
    for (const auto& c : cases) {
        const Letter letter = letterOf(c.request);
        // A letter without a sender has no values, and front() must not be called on an empty
        // list.
        EXPECT_EQ(letter.from.values.empty() ? "" : std::get<std::string>(letter.from.values.front().shown), c.from)
            << c.words;
        EXPECT_EQ(letter.words.key, c.words);
        EXPECT_EQ(letter.button, c.button) << c.words;
    }
}

TEST(Inbox, GiftsAreCountedAsTheLanguageDoes) {
    Reader reader;
    GeneralModel::instance().replaceLogicDictionary("ja");
    reader.wait(1);
    const Letter letter = letterOf(CampaignsDataManager::Campaign{.title = "timer_purchase_gift",
                                                                  .giftCreditsAmount = 2000,
                                                                  .giftBoostersAmount = 3,
                                                                  .conditionsList = {{"PurchasesAmount_2", "1"}}});
    // Coins and boosters take different counting words, and 2000 gets a separator. The label is
    // made because only its text has all values filled in.
    EXPECT_EQ(Label::make({}, letter.words)->text(), "セットのプレゼント<br>コイン2,000枚 + ブースター3個");
}

/// Rows are built when they come into view, so the test of all windows sees only the first ones.
TEST(InboxWords, AllOfAllLanguagesStayInTheirBoxes) {
    for (const double width : {800.0, 1600.0}) {
        Reader reader({.width = width, .height = width > 1000 ? 720.0 : 600.0});
        ScriptedServices().network.id = "5";  // its buttons have more words
        // Closes the inbox that came by itself, so that the words are measured in the one opened
        // for each language.
        openPopups().closeAll();
        for (const Language& language : LANGUAGES) {
            GeneralModel::instance().replaceLogicDictionary(std::string(language.id));
            reader.wait(1);
            openExhibit("inbox");
            reader.wait(1);
            // The steps add up to 0, 5, 10 and 30 notches from the top, so that further rows are
            // built and measured at each stop.
            for (const double notches : {0, 5, 5, 20}) {
                reader.scroll(notches);
                EXPECT_EQ(FingerPlayer::lostWords(*stage().find("inbox")), "") << language.id << " " << width;
            }
            openPopups().closeAll();
        }
    }
}

}  // namespace
}  // namespace tilvora
