/*
 * Puts the whole program at a table with other clients of the same local server and checks what
 * its four places show: people, robots, free chairs, tiles, coins, turns and chat. Company enters
 * a room in its constructor; guest then seats further people over connections of their own, and
 * seats() turns what can be read at the places into one line for comparison. Some tests change the
 * models directly and redraw, where a server's message would be a long way round. The countdown
 * lasts 6 seconds, so a wait of 8 after the last guest means that the game has begun.
 */
#include "game/seats/Seats.h"

#include <gmock/gmock.h>

#include <fstream>

#include "base/TextTools.h"
#include "base/Xml.h"
#include "device/FlatPicture.h"
#include "device/Picture.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "device/Touches.h"
#include "device/text/Layout.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "game/board/TilesContainer.h"
#include "game/chat/QuickChat.h"
#include "game/match/GameEnd.h"
#include "game/seats/SeatName.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "tests/game/FingerPlayer.h"
#include "tests/localserver/RawPlayer.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {
namespace {

using localserver::RawPlayer;

/// The whole program at a table with other people, who speak to the same server from clients of their own.
class Company : public FingerPlayer {
public:
    /// `atHome` changes what the room catalogue said.
    explicit Company(int category = 1, const std::function<void(Company&)>& atHome = {},
                     const std::vector<std::vector<Tile>>& racks = {}, double toldWithResult = 0)
        : FingerPlayer({.rules = {.countdown = 6, .toldWithResult = toldWithResult, .seed = 7, .racks = racks}}) {
        EXPECT_TRUE(goHome());
        // Runs when the catalogue and the account are there, but before the room is entered, so
        // that the table is built from what it changes.
        if (atHome) atHome(*this);
        generalView().navigatorClicked("rooms", category);
        EXPECT_TRUE(waitFor(20, [] { return models().table.isSelfPlayer(); }));
        wait(1);
    }

    /// Somebody sits down there and wants to play.
    RawPlayer& guest(const std::string& name, int seat, int category = 1) {
        // The account has to exist before the client can be made from it. Its skill of 3 is the
        // star's number in the expected lines, as in "3 Ann 500".
        servers.accounts.open({.userName = name, .displayName = name, .country = "JP", .skill = 3}, "pw");
        guests.push_back(std::make_unique<RawPlayer>(*servers.accounts.named(name)));
        // The client is owned through a pointer, so this reference stays valid when further guests
        // make the list grow.
        RawPlayer& guest = *guests.back();
        wait(0.2);
        guest.login();
        // The order is that of the server's steps: the room first, then its table, a chair, and
        // last the wish to play. The pause before each gives the answer to the one before time to
        // arrive.
        for (const MethodObject& wish :
             {MethodObject{"JoinRoom", {{"CategoryID", category}}}, MethodObject{"GetTableView", {}},
              MethodObject{"JoinTable", {{"SeatNumber", seat}}}, MethodObject{"JoinGame", {}}}) {
            wait(0.2);
            guest.say(wish.methodName, wish.methodParams);
        }
        wait(0.5);
        return guest;
    }
    /// Like `guest`; the game has begun, and it is their turn.
    RawPlayer& guestOnTurn(const std::string& name, int seat) {
        RawPlayer& player = guest(name, seat);
        wait(8);
        // With just these two at the table, a turn that is not the guest's is the player's own,
        // and one turn taken passes it on.
        if (player.turn() != player.id) takeTurn();
        wait(1);
        return player;
    }
    void hear(RawPlayer& guest, const std::string& line, const std::string& sender = "") {
        // The sender is whatever the caller claims, empty by default. The line travels as numbers
        // and is turned back with fromNumbers.
        guest.say("PublishToClients",
                  {{"EchoMethod", "ChatMessage"}, {"MembershipID", sender}, {"Message", toNumbers(line)}});
        wait(0.3);
    }

    /// What can be read at the four places: a star's number, name, coins, the tiles' two digits, and what is said.
    static std::string seats() {
        std::string all;
        // The places are those on the screen, with the player first while seated. "1 4 3 Ann 490"
        // reads as 14 tiles, star 3, the name and 490 coins; a hidden place is "-".
        for (const char* name : {"seat1", "seat2", "seat3", "seat4"}) {
            const NodePtr seat = stage().find(name);
            all += (all.empty() ? "" : " | ") + (seat->isVisible() ? wordsOf(*seat) : "-");
        }
        return all;
    }
    // Empty both when nothing is said and when the bubble holds only a face, which has no words.
    static std::string bubble(const char* seat) {
        const NodePtr talk = stage().find(std::string(seat) + "/talk");
        return talk->isVisible() ? wordsOf(*talk) : "";
    }

    // Destroyed before the base class and the servers in it, so the clients go while their server
    // still exists. The references that guest returns last until then.
    std::vector<std::unique_ptr<RawPlayer>> guests;
};

TEST(Seats, FourPeopleAtOneTable) {
    Company company;
    RawPlayer& ann = company.guest("Ann", 2);
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | Add a robot | Add a robot");
    RawPlayer& bob = company.guest("Bob", 3);
    company.guest("Cleo", 4);
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | 3 Bob 500 | 3 Cleo 500");
    company.wait(8);
    // The game has taken 10 of the 500 coins and dealt 14 tiles.
    EXPECT_EQ(company.seats(), "1 4 1 Bison 490 | 1 4 3 Ann 490 | 1 4 3 Bob 490 | 1 4 3 Cleo 490");

    // Whoever is on turn draws a tile, once round the table.
    for (int turn = 0; turn < 4; ++turn) {
        company.takeTurn();
        for (const auto& guest : company.guests) {
            if (guest->turn() == guest->id) guest->say("GetTileFromPool");
        }
        company.wait(1);
    }
    // One tile drawn by each makes 15.
    EXPECT_EQ(company.seats(), "1 5 1 Bison 490 | 1 5 3 Ann 490 | 1 5 3 Bob 490 | 1 5 3 Cleo 490");

    company.hear(ann, "word_good_luck");
    company.hear(bob, "emoji_wink");
    // A bubble takes the place of the star, so the 3 is missing for Ann and Bob. Bob's bubble
    // holds a face and adds no words.
    EXPECT_EQ(company.seats(), "1 5 1 Bison 490 | 1 5 Ann 490 Good Luck! | 1 5 Bob 490 | 1 5 3 Cleo 490");
    company.finger().tap("chatIcon");
    company.wait(1);
    company.finger().tap("word_thanks");
    company.wait(0.5);
    // What the player says has to reach each guest, still in its encoded form.
    for (const auto& guest : company.guests)
        EXPECT_EQ(fromNumbers(guest->last("PublishToClients").getStringParam("Message")), "word_thanks");

    ann.say("LeaveRoom");
    company.wait(1);
    EXPECT_EQ(company.seats(), "1 5 Bison 490 Thanks | Invite | 1 5 Bob 490 | 1 5 3 Cleo 490");
}

/// It was called, and the player left before the game; then the line broke.
TEST(Seats, ARobotThatIsPaidForCostsNothingTheNextTime) {
    // The skill is raised in the server's account after the program has read it, so the star still
    // says 1 on this visit and 3 on the next.
    Company company(8, [](Company& player) {
        localserver::Account account = player.servers.accounts.all().begin()->second;
        account.skill = 3;
        player.servers.accounts.save(account);
    });
    EXPECT_EQ(company.seats(), "1 Bison 500 | 50 Add a robot | 50 Add a robot | Invite");
    company.finger().tap("seat2");
    EXPECT_TRUE(company.waitFor(5, [] { return models().table.numberOfPlayers() == 2; }));
    // Leaves before a game has begun. The 50 coins stay spent, and in return one robot is offered
    // without a price next time.
    ASSERT_TRUE(company.goHome());
    company.wait(1);
    generalView().navigatorClicked("rooms", 8);
    ASSERT_TRUE(company.waitFor(20, [] { return models().table.isSelfPlayer(); }));
    // The second round comes after the line was broken: the balance stays at 450 and the paid
    // robot stays free.
    for (int visit = 0; visit < 2; ++visit) {
        company.wait(5);
        EXPECT_EQ(company.seats(), "3 Bison 450 | Add a robot | 50 Add a robot | Invite") << visit;
        company.network().breakAll();
    }
}

TEST(Seats, FriendsInARoomForTwoSeeOtherChairsOnlyWhileOneSitsAlone) {
    Company company;
    // The room itself has four chairs; only the limit of the friends' room is set to two. While
    // the player is alone and no game is on, all four places are still shown.
    models().game.tmpUserRoom.maxNumOfPlayers = 2;  // friends meet there
    Seats::i().locatePlayers();
    EXPECT_EQ(company.seats(), "1 Bison 500 | Add a robot | Add a robot | Invite");
    models().game.gameStatus = GameStatus::PROGRESS;  // the friend has just left it
    Seats::i().locatePlayers();
    EXPECT_EQ(company.seats(), "1 Bison 500 | Invite | - | -");
    models().game.gameStatus.clear();
    company.guest("Ann", 4);
    // Ann sits on the server's fourth chair but appears in the second place, as the two others are
    // hidden.
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | - | -");
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(1);
    EXPECT_EQ(company.seats(), "Sit here | 3 Ann 500 | - | -");
}

TEST(Seats, FriendsAreInvitedOnlyWhileNoneIsThere) {
    Company company;
    ScreenState::isPWFmode = true;
    models().game.ownerMemID = "1";
    WindowsManager::i().setupWaitingForGameWindow(2);
    EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindowPWF"));
    company.guest("Ann", 2);
    // The guest's wish to play has opened the countdown, which is put away before the window for
    // waiting is asked for again.
    openPopups().close("staringGame");
    company.wait(1);
    WindowsManager::i().setupWaitingForGameWindow(2);
    EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindow"));
    EXPECT_FALSE(openPopups().isOpen("WaitingForGameWindowPWF"));
    // Empties the chair in the model alone. The two calls after it let the table take note of the
    // change and redraw, which brings the window for inviting back.
    models().table.players()[1].updateEmptySeat();
    models().table.updateJoinOrLeaveTable();
    models().refresh();
    EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindowPWF"));
}

TEST(Seats, AnEmptyChairIsNotOnTurn) {
    Company company;
    RawPlayer& ann = company.guestOnTurn("Ann", 2);
    const auto isOnTurn = [] { return stage().find("seat2/stop_raster_turn_frame")->isVisible(); };
    EXPECT_TRUE(isOnTurn());
    // Ann leaves while it is her turn, so the frame has to go with her and not wait for the next
    // turn.
    ann.say("LeaveRoom");
    company.wait(0.5);
    EXPECT_FALSE(isOnTurn());
}

TEST(Seats, TilesAreCountedWhileTheyAreLaidAndTakenBack) {
    Company company;
    RawPlayer& ann = company.guestOnTurn("Ann", 2);
    // The rack is a list of tiles separated by semicolons, and the first of them is enough here.
    const std::string rack = ann.last("StartNewGame").getStringParam("PlayerRack");
    const std::string tile = rack.substr(0, rack.find(';'));
    // The message puts one tile on the table, which leaves 13. The second one names the same two
    // places in reverse and brings the count back to 14.
    ann.say("MoveTile", {{"TilesMove", tile + ",1/0/0/5/2;"}});
    company.wait(1);
    EXPECT_THAT(company.seats(), testing::HasSubstr("| 1 3 3 Ann"));
    ann.say("MoveTile", {{"TilesMove", tile + ",3/5/2/0/0;"}});
    company.wait(1);
    EXPECT_THAT(company.seats(), testing::HasSubstr("| 1 4 3 Ann"));
}

TEST(Seats, ALineStandsAtTheSeatOfWhoSentIt) {
    Company company;
    RawPlayer& ann = company.guest("Ann", 2);
    company.guest("Bob", 3);
    // Ann sends the line under Bob's id. It has to appear at her place, since it came over her
    // connection.
    company.hear(ann, "word_fun", company.servers.accounts.named("Bob")->membershipID);
    EXPECT_EQ(company.bubble("seat2") + "/" + company.bubble("seat3"), "It was FUN/");
}

TEST(Seats, WhatIsSaid) {
    Company company;
    RawPlayer& ann = company.guest("Ann", 2);
    // The lines come one after the other at the same place. A known phrase is shown in its own
    // words, an unknown one as its name without the prefix and with spaces for underscores. Tags
    // and text keys inside it stay plain letters. An unknown face or a line without a prefix
    // leaves the bubble as it was.
    const struct {
        const char *line, *shown;
    } cases[] = {{"word_good_luck", "Good Luck!"},
                 {"word_no_such_phrase", "no such phrase"},
                 {"word_<b>UI_Yes</b>", "<b>UI Yes</b>"},
                 {"emoji_no_such_face", "<b>UI Yes</b>"},  // nothing new
                 {"hello", "<b>UI Yes</b>"},
                 {"emoji_wink", ""}};
    for (const auto& c : cases) {
        company.hear(ann, c.line);
        EXPECT_EQ(company.bubble("seat2"), c.shown) << c.line;
    }
    // The known face is there as a picture, although the bubble has no words.
    EXPECT_TRUE(stage().find("seat2/talk/wink"));
    company.wait(5);
    EXPECT_FALSE(stage().find("seat2/talk")->isVisible());
}

TEST(Seats, NothingThatAnotherPlayerSendsTakesTheTableAway) {
    Company company;
    RawPlayer& ann = company.guest("Ann", 2);
    company.wait(8);
    std::vector<MethodParam> most{{"EchoMethod", "ChatMessage"}};
    while (most.size() < 999) most.emplace_back("more" + std::to_string(most.size()), "");
    // Counted before the messages, since entering the room has already caused some of each.
    const int views = company.messages("GetTableView"), logins = company.messages("Login");
    for (int i = 0; i < 5; ++i) {
        ann.say("PublishToClients", most);
        // Some servers pass on what they got as it is.
        LogicProtocol::instance().send(
            ProtocolEvent::MESSAGE_RECEIVED,
            {{"PublishToClients", {{"Result", "Error"}, {"ErrorCode", 901}, {"EchoMethod", "ChatMessage"}}}});
        company.wait(2);
    }
    // Neither the oversized message nor the error may make the program fetch the table again or
    // log in anew, and the game goes on.
    EXPECT_EQ(company.messages("GetTableView"), views);
    EXPECT_EQ(company.messages("Login"), logins);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST(Seats, WhoIsLeftAloneInTheCountdownReadsThatOthersAreAwaited) {
    for (const char* way : {"LeaveGame", "LeaveTable", "Logout"}) {
        Company company;
        RawPlayer& ann = company.guest("Ann", 2);
        EXPECT_TRUE(openPopups().isOpen("staringGame"));
        ann.say(way);
        company.wait(1);
        EXPECT_FALSE(openPopups().isOpen("staringGame")) << way;
        EXPECT_TRUE(openPopups().isOpen("WaitingForGameWindow")) << way;
    }
}

/// The others wish for it while the winner is celebrated and reads the results. Its countdown may run since the last
/// game's end; whoever says nothing until then neither plays nor pays.
TEST(Seats, AWinnerIsInTheNextGameToo) {
    // The numbers 1 to 7 in two colours are 14 tiles, a full rack that can be laid down in one
    // turn.
    std::vector<Tile> winning;
    for (int number = 1; number <= 7; ++number) winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
    const struct {
        bool isTold, playsOn;
    } cases[] = {{false, true}, {true, true}, {true, false}};
    for (const auto& c : cases) {
        // The flag becomes 0 or 1 second, so the result either leaves the start of the next game
        // open or names it.
        Company company(1, {}, {winning}, c.isTold);
        const RawPlayer& ann = company.guest("Ann", 2);
        company.guest("Bob", 3);
        ASSERT_TRUE(company.waitForTurn());
        company.wait(2);
        company.takeTurn();
        company.wait(3);
        EXPECT_EQ(ann.last("Meld").getIntParam("NewGameStartIN") > 0, c.isTold);
        // The guests ask for the next game while the player is still looking at the win.
        for (const auto& guest : company.guests) guest->say("JoinGame");
        ASSERT_TRUE(company.waitFor(12, [] { return Company::canPress("resultsWindow/btn_ok"); }));
        company.wait(2);
        const std::string self = logic().membershipID;
        // Read before the button is pressed, as that may already bring the next game and its
        // price.
        const int coins = company.servers.accounts.member(self)->balance, games = ann.count("StartNewGame");
        if (c.playsOn) company.finger().tap("resultsWindow/btn_ok");
        ASSERT_TRUE(company.waitFor(15, [&] { return ann.count("StartNewGame") > games; })) << c.isTold;
        // Three players if the winner joined, otherwise the two guests. The balance agrees: 10
        // coins less, or unchanged.
        EXPECT_EQ(split(ann.last("StartNewGame").getStringParam("PlayerIDs"), ",").size(), c.playsOn ? 3 : 2);
        EXPECT_EQ(company.servers.accounts.member(self)->balance, coins - (c.playsOn ? 10 : 0)) << c.isTold;
    }
}

/// The others have joined the next game already: a winner still reads the results, and isn't told that it starts.
TEST(Seats, OnlyWhoHasJoinedReadsThatTheGameIsAboutToStart) {
    Company company;
    PlayerModel& self = *models().table.selfPlayer();
    // Stands for a winner who has not joined the next game yet.
    self.playerIsActive = false;
    GameEnd::i().show({.selfWin = true, .skill_2 = 1, .selfPlace = 1});
    company.guest("Ann", 2);
    // The window exists in both cases and is only hidden, so its visibility is asked for and not
    // whether it is open.
    const auto isTold = [] { return openPopups().find("staringGame")->isVisible(); };
    EXPECT_FALSE(isTold());
    company.wait(1.5);
    EXPECT_TRUE(company.canPress("resultsWindow/btn_ok"));
    self.updateJoinGame(true);
    self.refresh();
    EXPECT_TRUE(isTold());
}

TEST(Seats, ATurnStaysWithItsPlayerWhenPlacesChange) {
    Company company;
    company.guest("Ann", 2);
    company.wait(8);
    GameModel& game = models().game;
    // Makes sure that it is Ann's turn, whoever was drawn to begin.
    if (game.isSelfTurn()) company.takeTurn();
    company.wait(1);
    const auto onTurn = [] {
        std::string names;
        for (const char* name : {"seat1", "seat2", "seat3", "seat4"}) {
            if (stage().find(std::string(name) + "/stop_raster_turn_frame")->isVisible())
                names += Company::wordsOf(*stage().find(name));
        }
        return names;
    };
    EXPECT_EQ(onTurn(), "1 4 3 Ann 490");
    auto& players = models().table.players();
    const PlayerModel::Seat self{.isInGame = true, .tiles = 14, .playerID = game.playerID};
    // Moves the player from the first place to the last while Ann stays. The places are redrawn
    // only after both changes, so no state in between with the player missing is shown.
    players[0].updateEmptySeat();
    players[3].updateAllProperties(self);
    for (PlayerModel& player : players) player.refresh();
    EXPECT_EQ(onTurn(), "1 4 3 Ann 490");
}

TEST(Seats, LinesAreKeptWhileTheTableIsEnlarged) {
    Company company;
    RawPlayer& ann = company.guest("Ann", 2);
    TilesContainer::i().bigTable.makeTableBigger(true);
    company.wait(1.2);
    // While the table is enlarged the lines are not shown; a strip at the seat counts them
    // instead.
    for (const char* line : {"word_thanks", "word_wow", "word_fun", "word_ha_ha"}) company.hear(ann, line);
    EXPECT_EQ(Company::wordsOf(*stage().find("seat2/strip")), "4");
    TilesContainer::i().bigTable.makeTableBigger(false);
    std::string told;
    for (int i = 0; i < 50; ++i) {
        company.wait(0.1);
        const std::string now = company.bubble("seat2");
        // The bubble is looked at ten times a second for five seconds. A line is added only if it
        // differs from the one noted last, so a bubble that stays for many looks counts once.
        if (!now.empty() && !told.ends_with(now + ".")) told += now + ".";
    }
    EXPECT_EQ(told, "Thanks.WOW.Ha Ha.");
    EXPECT_EQ(company.bubble("seat2"), "");
}

TEST(Seats, AfterALineTheIconRests) {
    Company company;
    const auto opens = [&] {
        company.finger().tap("chatIcon");
        company.wait(0.5);
        return Seats::i().chat.isPanelOpen();
    };
    ASSERT_TRUE(opens());
    // This touch is not lifted until the end, so the tap on the face comes from a second finger.
    touch().down({stage().width() / 4, stage().height() / 2});  // a hand comes to rest beside it
    company.wait(1);
    company.finger().tap("emoji_cool");
    company.wait(0.5);
    EXPECT_FALSE(Seats::i().chat.isPanelOpen());
    // Directly after a line the icon does not open the panel; it does so again once the bubble has
    // gone.
    EXPECT_FALSE(opens());
    company.wait(4.5);  // the bubble has gone
    // The panel closes by its own button as well as by a tap on the table beside it.
    for (const bool isBeside : {false, true}) {
        EXPECT_TRUE(opens());
        const Point table{stage().width() / 4, stage().height() / 2};
        company.finger().tap(isBeside ? table : TestFinger::reachable("emoji_close"));
        company.wait(0.5);
        EXPECT_FALSE(Seats::i().chat.isPanelOpen()) << isBeside;
    }

    // Two uses put wink before cool, which was said once above. The faces that were not used
    // follow in their usual order, and the number stays the same because a favourite is moved and
    // not repeated.
    countEmoji("wink");
    countEmoji("wink");
    const std::vector<std::string> faces = chatOffer().emoji;
    EXPECT_EQ(faces[0] + " " + faces[1] + " " + faces[2], "wink cool hearts_smiley");
    EXPECT_EQ(faces.size(), EMBEDED_EMOJI_ARR.size());
}

TEST(Seats, APullBringsMoreToSayAndSaysNothing) {
    Company company;
    company.finger().tap("chatIcon");
    company.wait(0.5);
    const struct {
        const char *first, *last;
        // The words are pulled upwards and the faces to the left, each list along its own
        // direction.
        Point pull;
    } cases[] = {{"word_great_move", "word_this_is_it", {0, -200}}, {"emoji_cool", "emoji_tears_laugh", {-150, 0}}};
    for (const auto& c : cases) {
        // Taken before the list moves and used for all the pulls, since the first entry itself is
        // soon out of reach.
        const Point from = TestFinger::reachable(c.first);
        for (int i = 0; i < 20; ++i) {
            company.finger().drag(from, {from.x + c.pull.x, from.y + c.pull.y});
            company.wait(0.1);
        }
        // The search for a point to tap throws when there is none, so this says that the last
        // entry has come into sight.
        EXPECT_NO_THROW(TestFinger::reachable(c.last));
    }
    const Point from = TestFinger::reachable("emoji_tears_laugh");
    company.finger().drag(from, {from.x + 50, from.y});
    // So short that the faces are still gliding when the tap comes; that tap stops them and sends
    // nothing.
    company.wait(0.05);
    company.finger().tap(from);                           // it only stops the faces
    company.finger().drag(from, {from.x, from.y + 200});  // it thinks better of it
    company.wait(0.5);
    EXPECT_EQ(company.messages("PublishToClients"), 0);
    // A move of 4 in each direction still counts as a tap, and this is the one line that is sent.
    company.finger().drag(from, {from.x + 4, from.y + 4});  // it only wanders while it presses
    company.wait(0.5);
    EXPECT_EQ(company.messages("PublishToClients"), 1);
}

TEST(Seats, ArrowsAndTheWheelBringMoreToSay) {
    Company company;
    company.finger().tap("chatIcon");
    company.wait(0.5);
    const struct {
        const char *arrow, *first, *last;
    } cases[] = {{"down_arrow_c", "word_good_luck", "word_this_is_it"},
                 {"right_arrow_c", "emoji_hearts_smiley", "emoji_tears_laugh"}};
    for (const auto& c : cases) {
        EXPECT_FALSE(company.canPress(c.last));
        // The pause stands in the loop's last part, so it follows each tap and lets the list come
        // to rest before the next.
        for (int i = 0; i < 10; ++i, company.wait(0.4)) company.finger().tap(c.arrow);
        EXPECT_TRUE(company.canPress(c.last)) << c.arrow;
        // Far more than the list is long, so it goes back all the way to the first entry.
        touch().wheel(TestFinger::reachable(c.last), 99);
        company.wait(0.4);
        EXPECT_TRUE(company.canPress(c.first)) << c.arrow;
    }
    EXPECT_EQ(company.messages("PublishToClients"), 0);
}

TEST(Seats, TheCatalogueSwitchesTheChatOff) {
    Company company(1, [](Company&) { RoomTypesManager::instance()._isEmojiActive = false; });
    company.hear(company.guest("Ann", 2), "word_fun");
    EXPECT_EQ(company.bubble("seat2"), "");
    EXPECT_FALSE(stage().find("chatIcon"));
    // Without the icon, the first seat begins directly at the left edge of the table.
    EXPECT_EQ(stage().find("seat1")->stageBounds().x, std::round(SizeManager::i().table.x));
}

TEST(Seats, TheCataloguesOwnFaceComesFirst) {
    Company company(1, [](Company& it) {
        // Makes a real picture file from a symbol of the program and reads it back as bytes, so
        // that the service has something valid to give out for the face.
        const std::string path = testing::TempDir() + "tilvora-face.png";
        writePng(bitmapOf(symbol("obj_Credit")), path);
        std::ifstream file(path, std::ios::binary);
        const std::string png(std::istreambuf_iterator<char>(file), {});
        it.servers.community.mishap("GeneralResources/emoji/flower.png", {.body = png});
        RoomTypesManager::instance()._specialEmoji = "flower";
    });
    EXPECT_EQ(Seats::i().chat.emoji.special(), "flower");
    countEmoji("flower");  // a favourite stands there once all the same
    company.finger().tap("chatIcon");
    company.wait(0.5);
    // Counts by name among the neighbours, as the face could be listed both as the catalogue's own
    // and as a favourite.
    EXPECT_EQ(std::ranges::count(stage().find("emoji_flower")->parent()->children(), "emoji_flower", &Node::name), 1);
    EXPECT_LT(stage().find("emoji_flower")->stageBounds().x, stage().find("emoji_bored")->stageBounds().x);
    company.finger().tap("emoji_flower");
    company.wait(0.5);
    EXPECT_TRUE(stage().find("seat1/talk")->isVisible());
}

TEST(Seats, FreeChairs) {
    Company company;
    const auto tap = [&](const char* seat) {
        company.finger().tap(std::string(seat) + "/panel");
        company.wait(1);
        return company.seats();
    };
    EXPECT_EQ(company.seats(), "1 Bison 500 | Add a robot | Add a robot | Invite");
    // A finger that was on its way to what stood there before pays neither for a game nor for a robot.
    const auto tapUnseen = [&] {
        company.wait(0.3);
        company.finger().tap(TestFinger::reachable("seat3/panel"));
        company.wait(0.5);
        return company.seats();
    };
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    EXPECT_EQ(tapUnseen(), "1 Bison 500 | Sit here | Sit here | Sit here");
    company.finger().tap("seat3/panel");
    EXPECT_EQ(tapUnseen(), "1 Bison 500 | Add a robot | Add a robot | Invite");
    // The chair is the server's third, yet the line above shows the player first: the places on
    // the screen turn so that the player's own comes first.
    EXPECT_EQ(models().table.selfSeatNumber(), 3);
    EXPECT_EQ(tap("seat2"), "1 Bison 500 | 10 Nova | Add a robot | Invite");
    // The fourth place invites and calls no robot, so the seats stay the same and a message
    // appears instead.
    EXPECT_EQ(tap("seat4"), "1 Bison 500 | 10 Nova | Add a robot | Invite");
    EXPECT_THAT(company.seen(), testing::HasSubstr(text("UI_pwf_flow1")));
    // Nor does one that holds a seat while it becomes something else.
    openPopups().closeAll();
    company.wait(1);
    const Point seat = TestFinger::reachable("seat4/panel");
    // The finger goes down on a place for inviting and is lifted when it has become a free chair.
    // A seat number of -1 says that the player has not sat down.
    touch().down(seat);
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(0.5);
    touch().up(seat);
    company.wait(1);
    EXPECT_EQ(models().table.selfSeatNumber(), -1);
}

TEST(Seats, OnlyWhoGetsNoChairIsToChooseOne) {
    for (const bool isRefused : {false, true}) {
        // The slow answers give the words for a free chair time to appear by mistake while the
        // seat is still being asked for.
        FingerPlayer player({.delay = isRefused ? 0.05 : 0.6});
        ASSERT_TRUE(player.goHome());
        // Registered before the room is entered, so that it meets the request for a chair.
        if (isRefused) player.servers.games.refuseNext(MethodName::JOIN_TABLE, 1406);
        generalView().navigatorClicked("rooms", 1);
        // Without a refusal the full 20 seconds pass, and the words must not appear at any moment
        // in them.
        EXPECT_EQ(player.waitFor(20, [] { return contains(FingerPlayer::seen(), "Sit here"); }), isRefused);
        EXPECT_EQ(models().table.isSelfPlayer(), !isRefused);
    }
}

TEST(Seats, TwoPlayOneOnOne) {
    Company company(13);
    EXPECT_EQ(company.seats(), "1 Bison 500 | Invite | - | -");
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(1);
    EXPECT_EQ(company.seats(), "1 Bison 500 | Sit here | - | -");
    company.finger().tap("seat2/panel");
    company.wait(1);
    EXPECT_EQ(company.seats(), "1 Bison 500 | Invite | - | -");
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(1);
    // Ann takes the first chair while the player stands, so the free one moves to the first place.
    company.guest("Ann", 1, 13);
    EXPECT_EQ(company.seats(), "Sit here | 3 Ann 500 | - | -");
    company.finger().tap("seat1/panel");
    company.wait(1);
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | - | -");
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(1);
    company.guest("Bob", 2, 13);
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | 3 Bob 500 | -") << "who only watches";
}

TEST(Seats, TheOnlyFreeChairIsInSight) {
    Company company;
    company.wish(GeneralViewEvent::TYPE_STAND_UP);
    company.wait(1);
    company.guest("Ann", 2);
    company.guest("Bob", 3);
    // A player who stands is still shown in the first place as long as a free chair fits into
    // another. When Cleo takes the last of the others, the free chair gets the first place
    // instead.
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | 3 Bob 500 | Sit here");
    company.guest("Cleo", 4);
    EXPECT_EQ(company.seats(), "Sit here | 3 Ann 500 | 3 Bob 500 | 3 Cleo 500");
    company.finger().tap("seat1/panel");
    company.wait(1);
    EXPECT_EQ(company.seats(), "1 Bison 500 | 3 Ann 500 | 3 Bob 500 | 3 Cleo 500");
}

TEST(Seats, NamesStayInTheirPlace) {
    // A name that fits stays whole. Otherwise a part of it is shown: in 185, "Mobile Barbara Anne"
    // becomes "Barbara". Where no part fits, letters are cut off and a full stop added, as in
    // "Maximil.".
    const struct {
        const char *name, *narrow, *wide;  // as it is shown
    } cases[] = {
        {"Kenji", "Kenji", "Kenji"},
        {"Mobile Barbara Anne", "Barbara", "Mobile Barbara Anne"},
        {"Maximilian Papadopoulos", "Maximil.", "Maximilian Papadopoulos"},
        {"Maximiliane Papadopoulo Jr", "Papado.", "Maximiliane Papadopoulo Jr"},
        {"Abcdefghijklmnopqrstuvwxyzabcdefghijklmn", "Abcdef.", "Abcdefghijklm."},
        {"박지성이라는아주아주긴이름입니다", "박지성이.", "박지성이라는아주아."},
        {"محمد عبد الرحمن بن عبد العزيز آل سعود الكبير", "محمد", "محمد"},
        {"🎲🎉🍀🎲🎉🍀🎲🎉🍀", "🎲🎉🍀.", "🎲🎉🍀🎲🎉🍀."},
        {"A\nB", "A B", "A B"},
    };
    const ScriptedDesktop desktop;
    // Widths depend on the font, so the expected cuts hold only with the fonts that the program
    // brings along.
    useOwnFonts();
    for (const auto& c : cases) {
        for (const double width : {185.0, 350.0}) {
            const SeatName shown = fitName(c.name, {.font = Font::FIGURES, .size = 52, .wraps = false}, width);
            EXPECT_EQ(shown.text, width < 200 ? c.narrow : c.wide);
            // Measured with the style that fitName returns, which need not be the one it was
            // given.
            EXPECT_LE(measure(shown.text, shown.style).width, width) << shown.text;
        }
    }
}

/// They stand in the middle of a line that whole names fill.
TEST(Seats, NamesKeepTheMarksAboveAndBelowTheirLetters) {
    const ScriptedDesktop desktop;
    useOwnFonts();
    const TextStyle style{.font = Font::FIGURES, .size = 52, .wraps = false};
    // The height of a plain name is the measure for the others.
    const double line = measure("Ann", style).height;
    for (const char* name : {"ปู่น้ำญี่ปุ่น", "श्रीकृष्ण कुँवर", "محمد إبراهيم", "Ẩn Ậy"}) {
        const SeatName shown = fitName(name, style, 500);
        const TextRun letters{.text = shown.text, .font = shown.style.font, .size = shown.style.size};
        const TextPicture ink = draw({.runs = {letters}}, 1);
        // The text is centred in the line, and the ink begins some way below the text's own top.
        // In a line of 60, a text 70 high starts at -5, so its ink has to begin at least 4 further
        // down to stay within the tolerance of 1.
        const double top = (line - measure(shown.text, shown.style).height) / 2 + ink.place.y;
        EXPECT_GE(top, -1) << name;
        EXPECT_LE(top + ink.bitmap.height, line + 1) << name;
    }
}

TEST(Seats, TheStarStaysInItsSeatOnANearlySquareScreen) {
    FingerPlayer player({.width = 1200, .height = 1000});
    ASSERT_TRUE(player.enterGame());
    const Rect panel = stage().find("seat1/stop_raster_pannel_self")->stageBounds();
    EXPECT_LE(stage().find("seat1/star_mc")->stageBounds().right(), panel.right());
}

TEST(Seats, ARobotStandsBesideItsPrice) {
    for (const Size& screen : {Size{1024, 768}, Size{1280, 800}, Size{2400, 1080}}) {
        FingerPlayer player({.width = screen.width, .height = screen.height});
        ASSERT_TRUE(player.goHome());
        generalView().navigatorClicked("rooms", 1);
        ASSERT_TRUE(player.waitFor(20, [] { return models().table.isSelfPlayer(); }));
        player.wait(1);
        // Changed in the model only, so the seats have to be placed again before the new price is
        // shown.
        models().game.room.catID = 10;  // a robot costs the most there
        Seats::i().locatePlayers();
        const NodePtr button = stage().find("seat2/btn_add_robot");
        const auto price = std::dynamic_pointer_cast<TextField>(button->children().back());
        ASSERT_EQ(price->text(), "250");
        // The field can be wider than its figures, so the left edge of the text itself is
        // converted to the stage and compared with the robot.
        EXPECT_GT(price->toStage({price->textBounds().x, 0}).x, stage().find("seat2/robot_1")->stageBounds().right());
    }
}

TEST(Seats, APlayerIsShownAsTheServiceSaysAndNoFurther) {
    Company company;
    // The name looks like markup and like a text key at once and has to be shown letter by letter,
    // at the seat as well as in the message about new tiles.
    company.guest("<b>UI_Yes</b>", 2);
    EXPECT_THAT(company.seats(), testing::HasSubstr("| 3 <b>UI_Yes</b> 500 |"));
    models().game.nextTurnPlayerID = models().table.players()[0].playerID;
    models().table.players()[1].onReshuffle();
    company.wait(0.5);
    EXPECT_EQ(Company::wordsOf(*stage().find("onReshuffle")), "<b>UI_Yes</b> got new tiles");
    const struct {
        // Only a code of two letters becomes a flag, in lower case. Digits, other lengths and
        // signs that belong to paths give none.
        const char *code, *flag;
    } cases[] = {{"DE", "de"}, {"", ""}, {"A1", ""}, {"DEU", ""}, {"..", ""}, {"/x", ""}};
    for (const auto& c : cases) {
        PlayerModel& guest = models().table.players()[1];
        CommunityUser profile = *guest.profile();
        profile.countryCode = c.code;
        guest.updateCommunity(profile);
        EXPECT_EQ(seatLooks()[1].countryCode, c.flag) << c.code;
    }
}

TEST(Seats, APictureIsAskedForByTheAddressThatItsPlayerHas) {
    Company company;
    company.guest("Ann", 2);
    PlayerModel& ann = models().table.players()[1];
    CommunityUser profile = *ann.profile();
    // The tilde stands for the service's own root, and what follows the question mark has to be
    // sent along unchanged.
    profile.avatarURL = "~/Avatars/ann.png?signed=3";
    ann.updateCommunity(profile);
    company.wait(0.5);
    EXPECT_THAT(company.servers.community.heard().back().address, testing::EndsWith("/Avatars/ann.png?signed=3"));
}

TEST(Seats, AnOfferOfAnotherRoomStaysWhenOthersMove) {
    Company company;
    models().game.showPlayOtherRoomPopup(false);
    company.wait(1);
    // A change at another player's place updates the table, which must not close the offer.
    models().table.players()[1].updateNumberOfItems(7);
    EXPECT_TRUE(openPopups().isOpen("fullRoom"));
}

TEST(Seats, WhoIsLeftOutOfAGameIsOnlyOfferedAnotherRoom) {
    Company company;
    company.guest("ann", 2);
    company.guest("bob", 3);
    localserver::Account spent = *company.servers.accounts.member(logic().membershipID);
    // Less than the 10 coins that the game costs, so it begins without this player.
    spent.balance = 4;
    company.servers.accounts.save(spent);
    ASSERT_TRUE(company.beginGame());
    company.wait(1);
    EXPECT_TRUE(openPopups().isOpen("fullRoom"));
    EXPECT_FALSE(openPopups().isOpen("stillInGame"));
}

/// It ended as one of the two players left.
TEST(Seats, WhoWatchedAGameThatEndedWhileTheyWereAwayFindsFreeSeats) {
    Company company;
    logic().leaving.leaveTable();
    company.wait(1);
    company.guest("ann", 2);
    company.guest("bob", 3);
    company.wait(8);
    // The player watches a game of the other two, and the offer of another room is open: both have
    // to be gone at the end.
    ASSERT_TRUE(models().game.isGameProgressStatus() && openPopups().isOpen("fullRoom"));
    TilesContainer::i().bigTable.makeTableBigger(true);
    // A pinned size is one the player has chosen, and it has to give way all the same when the
    // game is over.
    SizeManager::i().bigTableModePinned = true;  // by two taps
    app().setActive(false);
    company.wait(5);
    // One of two players leaves while the program is inactive, which ends the game unseen.
    company.guests.front()->say("LeaveGame");
    company.wait(5);
    app().setActive(true);
    // Looks twice a second for ten seconds, so that a message shown only briefly or a table
    // enlarged for too long is noticed.
    for (int i = 0; i < 20; ++i) {
        company.wait(0.5);
        EXPECT_EQ(company.seen().find(text("UI_PlayerLeft")), std::string::npos) << i;
        EXPECT_TRUE(models().game.isGameProgressStatus() || !SizeManager::i().isBigTableMode())
            << "it covers the seats";
    }
    EXPECT_FALSE(openPopups().isOpen("fullRoom"));
}

TEST(Seats, TheBalanceRisesWhenTheWinnersCoinsLand) {
    Company company;
    const auto shown = [&](double after) {
        company.wait(after);
        // Redraws the seats on purpose: a redraw must not bring out the new balance before the
        // coins have landed.
        Seats::i().locatePlayers();
        return Company::wordsOf(*stage().find("seat1"));
    };
    GameEnd::i().show({.selfWin = true, .skill_2 = 1});
    models().game.account.userBalance = 900;
    // The seat shows the balance without the coins in flight: 900 less 400 is 500.
    models().game.account.flyingCoins = 400;
    EXPECT_EQ(shown(1), "1 Bison 500");
    openPopups().close("WinnerWindow");
    EXPECT_EQ(shown(0.5), "1 Bison 500");
    // One and a half seconds after the window has closed, the coins have landed and the full 900
    // are shown.
    EXPECT_EQ(shown(1), "1 Bison 900");
}

TEST(Seats, RobotsThatComeTogetherAreGreetedOnce) {
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    // Several robots sit down on the way into this game, and the sound of their coming is played a
    // single time.
    EXPECT_EQ(std::ranges::count(player.desktop.audio->plays, "AddingRobot", &RecordedAudio::Play::key), 1);
}

TEST(Seats, CoinsThatComeAtTheTableCountWhenTheyLand) {
    Company company;
    models().game.account.updateUserBalance(900);
    EXPECT_EQ(Company::wordsOf(*stage().find("seat1")), "1 Bison 500");
    models().game.account.updateUserBalance(890);  // something was bought meanwhile
    company.wait(1.5);
    // The seat ends at the newest balance and not at the 900 for which the coins set out.
    EXPECT_EQ(Company::wordsOf(*stage().find("seat1")), "1 Bison 890");
}

TEST(Seats, WhatTheCatalogueLacksIsNotToldInEveryFrame) {
    Company company(1, [](Company&) {
        RoomTypesManager& rooms = RoomTypesManager::instance();
        const char* words = "<r><mobile><analtyics_extra_words>emj,robot</analtyics_extra_words></mobile></r>";
        rooms.setRoomTypesXML(*parseXml(words));
        // A face that the program does not have, so that opening the chat meets a gap too.
        rooms._emojiList["50"] = "no_such_face";
    });
    models().products.allProducts = {};
    auto& labels = company.desktop.platform.analytics().hits;
    labels.clear();
    Seats::i().locatePlayers();
    // Proves that a gap is reported at all; without this, the empty list below would say little.
    EXPECT_GT(labels.size(), 0U);  // no price of a robot
    models().game.account.updateUserBalance(900);
    labels.clear();
    company.finger().tap("chatIcon");
    company.wait(1.5);  // the coins land
    // The first entry is read only when the check fails, and then the list is not empty.
    EXPECT_EQ(labels.size(), 0U) << labels.front().screen;
}

TEST(Seats, ANewLevelIsThereWhenTheResultsHaveToldIt) {
    for (const bool hasWon : {false, true}) {
        Company company;
        GameEnd::i().show({.selfWin = hasWon, .skill_1 = 1, .skill_2 = 2, .selfPlace = 2, .totalBonus = 25});
        ASSERT_TRUE(company.waitFor(15, [] { return openPopups().isOpen("resultsWindow"); }));
        company.wait(6);
        // Six seconds after the results have opened the star still has the old number, two seconds
        // later the new one. No tiles are dealt, so the star comes first in the words.
        EXPECT_EQ(Company::wordsOf(*stage().find("seat1")).front(), '1');
        company.wait(2);
        EXPECT_EQ(Company::wordsOf(*stage().find("seat1")).front(), '2');
    }
}

TEST(Seats, ADoubleTapEnlargesTheTable) {
    Company company;
    company.wait(3);  // the way in ends with a table of the usual size
    // Worked out once at the usual size; the same point on the screen is tapped again when the
    // table is large.
    const Point free = TilesContainer::i().boxOf(Side::Table, {0, 7}).centre();
    for (const bool isBig : {true, false}) {
        company.finger().tap(free);
        company.finger().tap(free);
        company.wait(1.2);
        EXPECT_EQ(SizeManager::i().isBigTableMode(), isBig);
        // Two taps also pin the large size, and two more release it together with the table.
        EXPECT_EQ(SizeManager::i().bigTableModePinned, isBig);
    }
}

}  // namespace
}  // namespace tilvora
