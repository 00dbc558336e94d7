/*
 * Drives the home screen's room tiles with a simulated finger against a local server, from the
 * choice and placing of tiles to the way into a room. The two rules of choice and layout are
 * called directly; the other tests run the whole program and read what is on the stage or in the
 * models. Many start from AtTiles, change the service's answers through mishap or the account
 * store, and then let time pass with wait and waitFor. The seconds belong to each scenario: a
 * shorter wait can look before an answer or an animation has come.
 */
#include <gmock/gmock.h>

#include "base/Calendar.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Lang.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "game/home/rooms/HomeRooms.h"
#include "game/layers/ScreenEffects.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/WindowEvents.h"
#include "tests/game/FingerPlayer.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

// The number is the place in the list counted from 1, read before the room is added: in "practice
// rooms", rooms gets "2", since practice counts as well. practice has "12" wherever it stands, and
// my_room has its own name.
RoomTypesManager::Rooms catalogue(const std::string& names) {
    RoomTypesManager::Rooms rooms;
    for (const std::string& name : split(names, " ")) {
        const std::string number = name == "practice" ? "12" : std::to_string(rooms.size() + 1);
        rooms.push_back(std::make_shared<RoomType>(RoomType{.name = name, .param = name == "my_room" ? name : number}));
    }
    return rooms;
}

TEST(HomeRooms, BeginnersPractiseFirst) {
    constexpr const char* ALL = "rooms vip_hongkong oneOnOne jokerRush vip_rio vip_space practice";
    // Six tiles at most are shown in these cases. With ALL, skill 1 brings practice from the end
    // to the front and vip_space drops out; with skill 3 the first six stay as they are. A room
    // without a tile is not reported in each case: vip_space is missing at skill 1, and left is
    // still empty, while f and g are named.
    const struct {
        const char* catalogue;
        int skill;
        const char *shown, *left = "";
    } cases[] = {
        {ALL, 1, "practice rooms vip_hongkong oneOnOne jokerRush vip_rio "},
        {ALL, 3, "rooms vip_hongkong oneOnOne jokerRush vip_rio vip_space "},
        {"a b c d practice e f g", 3, "a b c d practice e ", "f,g"},
        {"rooms vip_moon practice", 2, "practice rooms vip_moon "},
        {"practice rooms", 0, "rooms "},
        {"my_room", 5, "practice "},  // there is always somewhere to go
        {"", 5, "practice "},
    };
    for (const auto& c : cases) {
        std::string shown;
        for (const RoomType& room : roomsOfHome(catalogue(c.catalogue), c.skill)) shown += room.name + " ";
        EXPECT_EQ(shown, c.shown);
        EXPECT_EQ(join(roomsWithoutPlace(catalogue(c.catalogue))), c.left);
    }
}

TEST(HomeRooms, TilesStandInTheMiddle) {
    // Three columns of 100 from 330 to 670 leave two gaps of 20. Two rows of 50 with a gap of 5
    // are 105 high, so in a height of 300 from 20 on they begin at 117.5 and leave as much room
    // above as below.
    const std::vector<Rect> six = placesOfTiles(6, {100, 50}, {0, 20, 1000, 300}, 1.78);
    EXPECT_EQ(six[0].x, 330);
    EXPECT_EQ(six[2].right(), 670);
    EXPECT_EQ(six[3].y, six[0].bottom() + 5);
    EXPECT_EQ(six[0].y - 20, 320 - six[5].bottom());
    // The two tiles of the second row are centred by themselves: the right one starts half a gap
    // after the middle at 500, so 500.5 stands for a gap of 1 at this ratio.
    EXPECT_EQ(placesOfTiles(5, {100, 50}, {0, 0, 1000, 300}, 1.33)[4].x, 500.5);
}

TEST(HomeRooms, NoTabCoversARoom) {
    for (const Size size : {Size{1024, 768}, {1280, 800}, {800, 480}, {1280, 720}, {2070, 1080}, {2400, 1080}}) {
        FingerPlayer player({.width = size.width, .height = size.height});
        ASSERT_TRUE(player.goHome());
        player.wait(2);
        // Both are looked up after two seconds, when the tiles and the tab have had time to reach
        // their places.
        const Rect last = stage().find("menu_item_2")->stageBounds(), tab = stage().find("friendsTab")->stageBounds();
        EXPECT_LT(last.right(), tab.x) << size.width;
        // On a width of 1024 the tile has to end beyond 849.92, so tiles that were merely made
        // small enough to clear the tab would fail here.
        EXPECT_GT(last.right(), 0.83 * size.width) << "rooms use the width";
    }
}

/// A new player at home.
struct AtTiles : FingerPlayer {
    // A fatal assertion cannot be used in a constructor, so a failure here is recorded and the
    // test goes on. The bonus is taken after goHome because home is where it is offered.
    AtTiles() {
        EXPECT_TRUE(goHome());
        takeBonus();
    }
    // The words on the screen are read anew at each check, so a message that comes and goes within
    // the time is found too. A part of the text is enough.
    bool waitToRead(double seconds, const std::string& words) {
        return waitFor(seconds, [&] { return seen().find(words) != std::string::npos; });
    }
};

TEST(RoomTiles, ATileThatDoesNotOpenSaysWhy) {
    AtTiles player;
    player.finger().tap("vip_hongkong");
    EXPECT_TRUE(player.waitToRead(1, "Reach level 3"));
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);

    for (const char* way : {"rooms", "friendsTab"}) {
        // Gives the message before time to go. In the second round the old words would otherwise
        // satisfy waitToRead without a new message.
        player.wait(6);
        // Set again in each round, and below the 10 coins that a game in the ordinary rooms costs.
        models().game.account.userBalance = 3;
        player.finger().tap(way);
        EXPECT_TRUE(player.waitToRead(1, "enough coins")) << way;
        player.wait(2);
        player.finger().tap("inbox/close");
    }
}

/// It is paid for, whoever has it open meanwhile.
TEST(RoomTiles, AGameThatTookTheLastCoinsIsComeBackTo) {
    for (const bool isPhoneBusy : {true, false}) {
        AtTiles player;
        localserver::Account account = *player.servers.accounts.member(logic().membershipID);
        // Exactly one game at 10 coins. Once it has begun the balance is 0, so a second game could
        // not be paid for.
        account.balance = 10;
        player.servers.accounts.save(account);
        RoomTypesManager& rooms = RoomTypesManager::instance();
        // An operator may not want open games to be looked for at the start.
        rooms.setRoomTypesXML(*parseXml(replaceAll(rooms.roomTypesXML().write(), ">600<", ">0<")));
        // Comes after the catalogue has been replaced, so that the manager starts from the changed
        // one.
        rooms.init();
        player.finger().tap("rooms");
        ASSERT_TRUE(player.waitFor(60, [] { return models().table.isSelfInGame(); }));
        if (isPhoneBusy) {
            localserver::RawPlayer phone(account);
            // The second client takes over the session of the program instead of logging in. It
            // lives until the end of this block, so it is gone before the player tries to come
            // back.
            phone.token = models().game.token;
            player.wait(1);
            phone.say("GetTableView");
            player.wait(3);
        } else {
            ASSERT_TRUE(player.loseTheGame());
        }
        player.wait(5);
        ASSERT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
        // Shows that the price was taken once. With nothing left, the tap below can lead into a
        // game only if that game is the one already paid for.
        ASSERT_EQ(models().game.account.userBalance, 0);
        player.finger().tap("rooms");
        EXPECT_TRUE(player.waitFor(20, [] { return models().table.isSelfInGame(); })) << isPhoneBusy << player.road;
    }
}

/// The list of the player before says nothing about this one.
TEST(RoomTiles, GiftsAreMarkedOnceTheListHasCome) {
    AtTiles player;
    // Finds the tile anew at each call. The update below replaces the tiles, and a pointer kept
    // from before would still show the old one.
    const auto isMarked = [] { return stage().find("menu_item_1/bonusHolder")->isVisible(); };
    EXPECT_TRUE(player.waitFor(10, isMarked));
    // Puts the manager back to the state before the list has come, while the tiles of a moment ago
    // still carry their marks.
    RoomTypesManager::instance().roomBonusInitiated = false;
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, {.skill = 2});  // builds them anew
    // No time passes after the update, so the tiles have to be rebuilt within send; a tile from
    // before would still be marked.
    EXPECT_FALSE(isMarked());
}

TEST(RoomTiles, LargeSumsStandClearOfTheSigns) {
    FingerPlayer player({.width = 1024, .height = 768});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    RoomTypesManager& rooms = RoomTypesManager::instance();
    // The figures are changed in the written text, and the second replacement works on the result
    // of the first, so one catalogue holds both the price of 12000 and the win of 36000.
    const std::string dear = replaceAll(rooms.roomTypesXML().write(), "<gamePrice>10<", "<gamePrice>12000<");
    rooms.setRoomTypesXML(*parseXml(replaceAll(dear, "<winCredits>25<", "<winCredits>36000<")));
    rooms.init();
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, {.skill = 2});  // builds the tiles anew
    player.wait(2);
    // Each figure is looked up as it is shown, with its comma, and compared with the sign that
    // follows it: a field that ends at 200 needs a sign that starts beyond 203.
    for (const auto& [figure, sign] : {std::pair("12,000", "win"), {"36,000", "jokers"}}) {
        const TextField* field = FingerPlayer::fieldWith(figure, *stage().find("menu_item_1"));
        ASSERT_TRUE(field) << figure;
        const double right = field->stageBounds().right();
        EXPECT_GT(stage().find(std::string("menu_item_1/") + sign)->stageBounds().x, right + 3) << figure;
    }
}

/// Not every way into a room has named it.
TEST(RoomTiles, TheCountdownNamesThePriceOfTheGame) {
    AtTiles player;
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitFor(30, [] { return openPopups().isOpen("staringGame"); }));
    EXPECT_TRUE(player.waitToRead(1, "It costs 10 coins"));
}

/// The room catalogue from now on, when a game in the ordinary rooms costs so much.
localserver::Mishap dearer(const char* price) {
    // Takes the catalogue that the manager has now, so a player has to be home already. The
    // closing bracket in the search text keeps a price of 100 from being changed. Once the manager
    // itself holds 15, there is no 10 left to replace.
    const std::string catalogue = RoomTypesManager::instance().roomTypesXML().write();
    return {.body = replaceAll(catalogue, "<gamePrice>10<", "<gamePrice>" + std::string(price) + "<"),
            .isLasting = true};
}

TEST(RoomTiles, ADearerRoomSaysSo) {
    AtTiles player;
    // The marks have to be there before the loop, which checks that they outlast each new
    // catalogue.
    ASSERT_TRUE(player.waitFor(10, [] { return stage().find("menu_item_1/bonusHolder")->isVisible(); }));
    localserver::Mishap broken = dearer("15");
    broken.cutAt = 900;
    // The answers are all made here, while the catalogue still says 10. The last one shows 15
    // because the case before has set it and five minutes do not lead to a new request. Answers
    // that are cut short, empty or no catalogue leave the old price standing.
    const struct {
        localserver::Mishap answer;
        int minutes;
        const char* price;
    } cases[] = {{{.body = "<html>Log in</html>"}, 11, "10"},
                 {broken, 11, "10"},
                 {{.body = "<content><items/></content>"}, 11, "10"},
                 {dearer("15"), 11, "15"},
                 {dearer("20"), 5, "15"}};  // too early to ask
    for (const auto& c : cases) {
        // Takes away the lasting answer of the round before, so that the new one is the one that
        // is given.
        player.servers.community.endMishaps();
        player.servers.community.mishap("roomTypes", c.answer);
        // The clock is read in each round, so the minutes add up: 11 minutes are 660,000
        // milliseconds on top of what the rounds before have added.
        player.desktop.clock().setWall(wallClock() + c.minutes * 60 * 1000);
        // Coming back to the program is the occasion on which home asks for the catalogue again.
        player.lookAway(5);
        player.wait(2);
        EXPECT_THAT(FingerPlayer::wordsOf(*stage().find("menu_item_1")), testing::HasSubstr(c.price));
        EXPECT_TRUE(stage().find("menu_item_1/bonusHolder")->isVisible());
    }
    player.takeBonus();
    player.finger().tap("rooms");
    EXPECT_TRUE(player.waitToRead(30, "It costs 20 coins"));  // there it is asked for again
}

/// The service has opened it after this program was built.
TEST(RoomTiles, ANewRoomCanBePlayed) {
    AtTiles player;
    const std::string room =
        "<item><key>vip_99</key><name>vip_green_lake</name><gamePrice>15</gamePrice><active>true</active>"
        "<action>vip</action><param>99</param></item>";
    // The new room goes directly behind the opening tag and is therefore the first in the list,
    // where it is sure of a tile.
    const std::string catalogue = RoomTypesManager::instance().roomTypesXML().write();
    player.servers.community.mishap("roomTypes",
                                    {.body = replaceAll(catalogue, "<items>", "<items>" + room), .isLasting = true});
    player.desktop.clock().setWall(wallClock() + 11 * 60 * 1000);
    player.lookAway(5);
    player.wait(1);
    player.takeBonus();
    const NodePtr tile = stage().find("vip_green_lake");
    ASSERT_TRUE(tile);
    // The tile's title is made from the name alone: vip_green_lake loses its prefix, the
    // underscore becomes a space and the first letter a capital.
    EXPECT_THAT(FingerPlayer::wordsOf(*tile), testing::HasSubstr("Green lake"));
    player.finger().tap("vip_green_lake");
    EXPECT_TRUE(player.waitToRead(30, "It costs 15 coins")) << player.seen();
    // The param of the catalogue entry is what the room is entered by.
    EXPECT_EQ(models().game.room.catID, 99);
}

/// A player who has had home open since the morning, or stays in the room for one game after the other.
TEST(RoomTiles, TheCountdownNamesAPriceThatHasJustChanged) {
    AtTiles player;
    // The clock is not moved, so home has no reason to ask again; the new price has to be learnt
    // on the way into the room.
    player.servers.community.mishap("roomTypes", dearer("15"));
    player.finger().tap("rooms");
    ASSERT_TRUE(player.waitToRead(30, "It costs 15 coins"));
    // Read before the game begins, since that is when the price is taken: the 15 of the countdown
    // and not the 10 of the tile.
    const int coins = models().game.account.userBalance;
    ASSERT_TRUE(player.beginGame());
    EXPECT_EQ(models().game.account.userBalance, coins - 15);
    // From here on the service says 10 again, and the countdown to the next game has to follow
    // without a visit to home.
    player.servers.community.endMishaps();
    player.playTurns(1000);
    ASSERT_TRUE(player.waitFor(20, [] { return FingerPlayer::canPress("resultsWindow/btn_ok"); }));
    player.finger().tap("resultsWindow/btn_ok");
    EXPECT_TRUE(player.waitToRead(60, "It costs 10 coins"));
}

TEST(RoomTiles, EachWayThatFailsEndsAtHomeWithAMessage) {
    constexpr const char *NO_ANSWER = "UI_CheckInternet", *NOT_OPENED = "UI_RoomNotOpened";
    // The messages are keys, turned into words by text() when they are looked for. Each fault
    // happens after the tap, so it meets a way into the room that has already begun.
    const struct {
        const char *fault, *tile, *message;
        void (*happen)(FingerPlayer&);
    } cases[] = {
        {"the server is down", "rooms", NOT_OPENED, [](FingerPlayer& player) { player.servers.gamePort.reset(); }},
        {"the server is silent", "rooms", NO_ANSWER, [](FingerPlayer& player) { player.network().silent = {7700}; }},
        {"the room is refused", "rooms", NOT_OPENED,
         [](FingerPlayer& player) { player.servers.games.refuseNext(MethodName::JOIN_ROOM, 1384); }},
        {"the service is silent", "practice", NO_ANSWER,
         [](FingerPlayer& player) {
             // Three times, so that a repeated request finds no answer either.
             for (int i = 0; i < 3; ++i) player.servers.community.mishap("CreateDefaultRoom", {.isSilent = true});
         }},
        {"the art does not come", "practice", NO_ANSWER,
         [](FingerPlayer& player) {
             // The release has to come while the room is still being prepared, hence a short
             // moment after the tap.
             player.wait(0.21);
             GameButtonsPanelStar::i().release();
         }},
    };
    for (const auto& c : cases) {
        AtTiles player;
        player.finger().tap(c.tile);
        EXPECT_FALSE(player.canPress("rooms")) << c.fault;  // one way at a time
        c.happen(player);
        EXPECT_TRUE(player.waitToRead(60, text(c.message))) << c.fault;
        player.wait(10);
        EXPECT_TRUE(player.canPress("rooms")) << c.fault;
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << c.fault;
    }
}

TEST(RoomTiles, ALogoutEndsTheWayIntoARoom) {
    for (const double seconds : {0.1, 0.3, 0.9}) {  // before, during and after the art
        AtTiles player;
        player.finger().tap("rooms");
        player.wait(seconds);
        player.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
        // Long enough for a step that was still under way to bring up the room if the logout had
        // not ended it.
        player.wait(30);
        EXPECT_EQ(ScreenState::currentScreen(), "init") << seconds;
    }
}

TEST(RoomTiles, AFriendWhoWaitsIsFollowedIntoTheirRoom) {
    AtTiles player;
    GeneralModel::instance().showWindow("friendIsOnlinePWF", WindowInfo{.displayName = "Ann", .memID = "ann"});
    player.wait(1);
    player.finger().tap("friendIsOnlinePWF/btn_ok");
    player.wait(5);
    std::string followed;
    // Joins the parameter from all the messages that the server has heard. Exactly "ann" means
    // that it was sent once, and that no other message named somebody to follow.
    for (const MethodObject& message : player.servers.games.heard())
        followed += message.getStringParam(ParamName::FOLLOW_MEM_ID);
    EXPECT_EQ(followed, "ann");
}

TEST(RoomTiles, AFriendWhoWasNotReachedIsNotFollowedLater) {
    AtTiles player;
    generalView().joinFriendRoom("7");
    // The player looks away a moment after setting out, before the friend's room is reached.
    player.wait(0.1);
    player.lookAway(5);
    ASSERT_TRUE(player.waitFor(5, [&] { return player.canPress("rooms"); }));
    // The friend is still noted after the failed way. The tap on another room has to clear the
    // note at once, as no time passes before it is read.
    EXPECT_EQ(models().game.nextRoom.followedMember, "7");
    player.finger().tap("rooms");
    EXPECT_EQ(models().game.nextRoom.followedMember, "");
}

/// The server knows better than the screen how far a player is.
TEST(RoomTiles, ANewSkillOpensOtherRooms) {
    AtTiles player;
    // The name of the room in the last place is that of the tile's first child. It is looked up at
    // each call, because a new skill rebuilds the tiles.
    const auto last = [] { return stage().find("menu_item_5")->children().front()->name(); };
    const std::string before = last();
    // Raises the skill in the program only, while the server's account keeps the old one. The tile
    // of vip_hongkong therefore opens, and the refusal that follows is the server's.
    GeneralModel::instance().updateUserSkill(3, 20);
    player.wait(1);
    EXPECT_FALSE(player.canPress("practice"));
    EXPECT_NE(last(), before);
    player.finger().tap("vip_hongkong");
    EXPECT_TRUE(player.waitToRead(20, "You need level")) << player.seen();
    EXPECT_TRUE(player.waitFor(20, [&] { return player.canPress("button_menu"); }));
}

TEST(ScreenEffects, AllAreThereAndTheBusyOneEndsByItself) {
    AtTiles player;
    ScreenEffects& effects = ScreenEffects::instance();
    using Effect = ScreenEffects::Effect;
    for (const Effect one : {Effect::Busy, Effect::Coins, Effect::Lower, Effect::Space, Effect::DragonSmoke,
                             Effect::SecondDragonSmoke, Effect::DragonFire})
        EXPECT_TRUE(effects.prepare(one)) << static_cast<int>(one);
    // Kept so that the effect can be watched after it has ended.
    const auto busy = effects.prepare(Effect::Busy);
    effects.activatePreloaderEFfect();
    player.wait(10);
    effects.activatePreloaderEFfect();  // begins anew
    player.wait(10);
    // Twenty seconds after the first start and ten after the second. The effect is over within 18
    // seconds of a start, as the count below shows, so it still runs here only because the second
    // call began it anew.
    EXPECT_TRUE(busy->isEmitting());
    player.wait(8);
    EXPECT_EQ(busy->count(), 0);
    effects.activatePreloaderEFfect(false);
    EXPECT_FALSE(busy->isOnStage());
}

}  // namespace
}  // namespace tilvora
