/*
 * Plays the whole program with a finger, against local servers and a scripted phone, to see how
 * offers, bonuses, the inbox and questions about waiting friends take turns at home. Friendly
 * serves the tests of offers, windows and sharing: it comes back as a known player, records the
 * events of home in its story, and its rest() presses bonuses away until the inbox comes. The
 * tests of links and waiting friends use a plain FingerPlayer, where letAnnWait enters a friend,
 * openRoom brings them into a room that can be joined, and openLink follows their link.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <map>

#include "base/ScriptedServices.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "game/lookbook/Gallery.h"
#include "game/match/GameEnd.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/store/PurchasingManager.h"
#include "tests/game/FingerPlayer.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

using testing::HasSubstr;

/// A player who has been here before, with a phone that has everything.
struct Friendly : FingerPlayer {
    explicit Friendly(const std::string& offer = "-1", const std::string& networkId = "") {
        goHome();
        // Set between a first visit and a restart, so that the second start meets a player whose
        // first steps are over and home goes straight to offers and bonuses.
        models().game.account.setFirstStep(UserAccount::FirstStep::None);
        end();
        start();
        connect(networkId);
        GeneralModel& general = GeneralModel::instance();
        general.listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &Friendly::onInbox);
        generalView().listen(GeneralViewEvent::TYPE_UI_OFFER_READY, this, &Friendly::onReady);
        generalView().listen(GeneralViewEvent::TYPE_UI_OFFER_CLOSED, this, &Friendly::onClosed);
        generalView().listen(GeneralViewEvent::TYPE_UI_LOGIN, this, &Friendly::onLogin);
        generalView().listen(GeneralViewEvent::OPEN_APP_IN_STORE, this, &Friendly::onStore);
        // The server's answer about offers is replaced by one that names this id, so a case
        // chooses its window: 86 brings inviteWindow, 87 beSocialWindow.
        servers.community.mishap("popupuseroffer",
                                 {.body = "<UserOfferPopup><PopupID>" + offer + "</PopupID></UserOfferPopup>"});
    }
    /// The player of this device, whom the network knows by now.
    void connect(const std::string& networkId) {
        // The id stays empty until the guest is loaded, and only then is the network given one. An
        // empty networkId leaves the player a guest for the whole test.
        phone.network.id.clear();
        waitFor(10, [] {
            comeAsGuest();
            return models().game.account.wasSelfUserLoaded();
        });
        phone.network.id = networkId;
    }
    // Loading for adverts alone does not count as the inbox. Once set, the flag stays set, so
    // rest() returns at once when the inbox has come before it was called.
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) { hasInbox |= !inbox.loadingOnlyForAdverts; }
    void onReady() { story += "ready "; }
    void onClosed() { story += "closed "; }
    void onLogin(GeneralViewEvent::Login& login) { story += login.action + " "; }
    void onStore() { story += "store "; }

    /// Collects what comes until the inbox does.
    std::string rest() {
        std::string seen;
        for (int seconds = 0; seconds < 40 && !hasInbox; ++seconds) {
            // Looks once a second and presses OK each time, so a window that stayed open for
            // longer would be listed twice. The title tells the two kinds apart: the one with
            // UI_Bonus_Title3 is the thanks for connecting, any other counts as a bonus.
            if (openPopups().isOpen("BonusWindow")) {
                seen += wordsOf(*openPopups().find("BonusWindow")).find(text("UI_Bonus_Title3")) == std::string::npos
                            ? "bonus "
                            : "thanks ";
                finger().tap("btnOK");
            }
            wait(1);
        }
        return seen + (hasInbox ? "inbox" : "nothing");
    }

    // Built before the body of the constructor runs, so its first visit of home already finds
    // these services.
    ScriptedServices phone;
    std::string story;  // what home and the device were told
    bool hasInbox = false;
};

TEST(Friends, WhateverBecomesOfAnOfferTheBonusAndTheInboxFollow) {
    // How the window of an offer goes away: by its close button, by closing before the player does
    // anything, by another window in its place, or by its button after the player has looked away.
    // None is for an offer whose window is not waited for.
    enum End { Closed, Failed, Replaced, Left, None };
    const struct {
        const char *offer, *window;
        End end;
        const char* story;
    } cases[] = {{"86", "inviteWindow", Closed, "ready closed "},
                 {"86", "inviteWindow", Failed, "ready closed "},
                 {"86", "inviteWindow", Left, "ready closed "},
                 {"86", "inviteWindow", Replaced, "ready closed ready closed "},
                 {"87", "beSocialWindow", Closed, "ready closed "},
                 {"87", "beSocialWindow", Failed, "ready closed "},
                 {"87", "beSocialWindow", Left, "ready closed "},
                 {"88", "rateUsWindow", None, "ready closed "}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.window) + " ended by " + std::to_string(c.end));
        Friendly player(c.offer);
        // For None the condition holds at once, so the case goes on without its window, and the
        // story alone shows that the offer was announced and closed.
        ASSERT_TRUE(player.waitFor(30, [&] { return openPopups().isOpen(c.window) || c.end == None; }));
        if (c.end == Failed) {
            openPopups().close(c.window);
        } else if (c.end != None) {
            // Time enough for a bonus to push itself over the offer, which it must not do.
            player.wait(4);
            EXPECT_FALSE(openPopups().isOpen("BonusWindow"));
        }
        if (c.end == Left) player.lookAway(5);
        // These players have no network id, so instead of inviting, the button closes this window
        // and brings another one. That is the second "ready closed " of the story, and the window
        // that the next tap closes.
        if (c.end == Replaced) player.finger().tap("via_facebook");
        player.wait(3);
        if (c.end == Closed || c.end == Left || c.end == Replaced) player.finger().tap("button_close");
        EXPECT_EQ(player.rest(), "bonus inbox");
        EXPECT_EQ(player.story, c.story);
    }
}

TEST(Friends, WhoIsConnectedIsThankedOnceAfterTheDailyBonus) {
    Friendly player("87", "7");
    EXPECT_EQ(player.rest(), "bonus thanks inbox");
    // Offer 87 would open beSocialWindow. For a connected player home still hears ready and
    // closed, as it has to go on to the bonus.
    EXPECT_EQ(player.story, "ready closed ") << "there is nothing to connect";
    player.wait(40);
    // The 500 coins of the start and two bonuses make 545. The long wait before gives a bonus that
    // came twice the time to show up here.
    EXPECT_EQ(models().game.account.userBalance, 500 + 25 + 20);
    player.end();
    player.start();
    // The same id on the same account: both bonuses have been collected, so neither window may
    // come back after the restart.
    player.connect("7");
    player.hasInbox = false;
    player.wait(20);
    EXPECT_FALSE(openPopups().isOpen("BonusWindow"));
}

TEST(Friends, WhoIsConnectedDecidesWhetherFriendsHearOfTheBonus) {
    Friendly player("-1", "7");
    ASSERT_TRUE(player.waitFor(30, [] { return openPopups().isOpen("BonusWindow"); }));
    player.wait(1);
    // One tap has to turn sharing off without closing the window. The bonus is collected by OK
    // alone, hence exactly one call to the server below.
    player.finger().tap("btn_share");
    EXPECT_TRUE(openPopups().isOpen("BonusWindow"));
    player.finger().tap("btnOK");
    player.wait(1);
    EXPECT_FALSE(models().game.playerSettings.share_daily);
    EXPECT_EQ(player.callsTo("collectdailybonus"), 1);
}

/// One may fail to be drawn.
TEST(Friends, TheInboxFollowsABonusThatNobodyCollects) {
    Friendly player("-1", "7");
    // A connected player gets two, the daily one and the thanks. Each is closed without its
    // button, and the inbox may come only after the second.
    for (int bonus = 0; bonus < 2; ++bonus) {
        ASSERT_TRUE(player.waitFor(30, [] { return openPopups().isOpen("BonusWindow"); }));
        EXPECT_FALSE(player.hasInbox);
        openPopups().close("BonusWindow");
    }
    EXPECT_EQ(player.rest(), "inbox");
}

/// It would only say that it is not available.
TEST(Friends, AGuestWhoCanNotConnectSeesNoFriendFinder) {
    Friendly player;
    player.rest();
    // The order matters: emptying the room types is not undone, so the case that can connect has
    // to come first.
    for (const bool canConnect : {true, false}) {
        if (!canConnect) RoomTypesManager::instance().setRoomTypesXML({});
        openPopups().closeAll();
        player.wait(1);
        openExhibit("inviteWindow");
        player.wait(1);
        EXPECT_EQ(player.canPress("via_facebook"), canConnect);
    }
}

/// A desktop sends no short messages, and the services without an address are not there.
TEST(Friends, OnlyWaysToShareThatTheDeviceHasAreShown) {
    Friendly player;
    player.rest();
    openPopups().closeAll();
    player.wait(1);
    openExhibit("inviteWindow");
    player.wait(1);
    std::string ways;
    for (const std::string way : {"whatsapp", "email", "sms", "share", "twitter"}) {
        // A button that is absent and one that is out of reach both count as not there. The result
        // keeps the order of the list, hence email before share.
        if (player.canPress("via_" + way)) ways += way + " ";
    }
    EXPECT_EQ(ways, "email share ");
}

TEST(Friends, NoCoinsArePromisedWhereInvitationsBringNone) {
    Friendly player;
    player.rest();
    // The windows are closed and opened again for each amount, so that their words are made with
    // the new one.
    for (const int coins : {19, 0}) {
        RoomTypesManager::instance().pwf_bonus = coins;
        openPopups().closeAll();
        player.wait(1);
        openExhibit("inviteWindow");
        WindowsManager::i().setupGeneralWindow({.name = "WaitingForGameWindowPWF", .stays = true});
        player.wait(1);
        // Both windows are open at once. Their words are read from the tree of nodes and not
        // through the finger, so it does not matter which one covers the other.
        for (const char* window : {"inviteWindow", "WaitingForGameWindowPWF"}) {
            const std::string words = Friendly::wordsOf(*openPopups().find(window));
            EXPECT_EQ(words.find("coins") != std::string::npos, coins > 0) << words;
        }
    }
}

TEST(Friends, EachButtonLeadsSomewhere) {
    const struct {
        const char *window, *button, *story;
        bool isOpen;
    } cases[] = {{"inviteWindow", "via_email", "ready ", true},
                 {"inviteWindow", "via_facebook", "ready closed ", false},
                 {"beSocialWindow", "button_connect", "ready closed fb_action ", false},
                 {"rateUsWindow", "button_rateUs_ok", "ready closed store ", false},
                 {"rateUsWindow", "button_rateUs_cancel", "ready closed ", false}};
    for (const auto& c : cases) {
        // A new player for each button, as a tap may leave a window, a wish or a story behind.
        // This one is connected, so via_facebook invites right away, unlike for the guests with
        // offer 86.
        Friendly player("-1", "7");
        ASSERT_TRUE(player.goHome());
        player.rest();
        openPopups().closeAll();
        player.wait(1);
        // What home has told by itself until now is dropped, so the story holds only what the
        // window and its button cause.
        player.story.clear();
        openExhibit(c.window);
        player.wait(1);
        player.finger().tap(c.button);
        player.wait(1);
        EXPECT_EQ(player.story, c.story) << c.button;
        EXPECT_EQ(openPopups().isOpen(c.window), c.isOpen) << c.button;
        EXPECT_EQ(player.phone.network.wishes, c.button == std::string("via_facebook") ? "invite " : "");
    }
}

/// That user opens their own room, as long as the result lives.
std::unique_ptr<localserver::RawPlayer> openRoom(FingerPlayer& player, int who) {
    // This is a copy, and the user must exist. The room is opened on the copy and saved back, so
    // that the server's account knows it before the owner logs in.
    localserver::Account owner = *player.servers.accounts.withID(who);
    player.servers.rooms.openOwn(owner);
    player.servers.accounts.save(owner);
    auto host = std::make_unique<localserver::RawPlayer>(owner);
    // The short waits let the server take up the connection, the login and the joining one after
    // the other. The caller has to keep the result, even if it never uses it, or the owner leaves.
    player.wait(0.2);
    host->login();
    player.wait(0.2);
    host->say("JoinRoom", {{"RoomID", owner.roomID}});
    player.wait(0.2);
    return host;
}

/// The coins, the lesson and the bonus of a new player wait until then.
TEST(Friends, WhoComesByALinkIsAskedToJoinBeforeAllElse) {
    struct Link : DeepLinks {
        explicit Link(int who) : id(who) {}
        // Answers at once, within the call. For user 12 the text is
        // {"+clicked_branch_link":true,"FollowMe":"12"}, with the id as a string.
        void start(const Callback<std::string>& opened) override {
            std::string parameters = R"({"+clicked_branch_link":true,"FollowMe":")" + std::to_string(id) + "\"}";
            opened(parameters);
        }
        int id;
    };
    constexpr int WAITS = -3, PLAYS = 1;
    const struct {
        int friendDoes;
        const char* answer;
    } cases[] = {{WAITS, "btn_cancel"}, {WAITS, "btn_ok"}, {PLAYS, ""}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.answer);
        FingerPlayer player;
        localserver::Accounts& accounts = player.servers.accounts;
        const int id = accounts.open({.userName = "ann", .displayName = "Ann"}, "pw").id;
        accounts.noteHere(id, c.friendDoes);
        // In place before the first visit of home, so that the link is known before the coins and
        // the lesson have their turn.
        services().deepLinks = std::make_unique<Link>(id);
        ASSERT_TRUE(player.goHome());
        ASSERT_TRUE(player.waitFor(10, [] { return openPopups().isAnyOpen(); }));
        // Only a friend who waits is worth a question. For one who plays, the first window is
        // another one, and there is nothing to answer.
        EXPECT_EQ(openPopups().isOpen("friendIsOnlinePWF"), c.friendDoes == WAITS);
        // The room is there before the answer, so that OK finds a table to join. The host lives to
        // the end of this case.
        const auto host = openRoom(player, id);
        player.wait(1);
        if (*c.answer) player.finger().tap(c.answer);
        if (c.answer == std::string("btn_ok")) {
            ASSERT_TRUE(player.waitFor(30, ScreenState::inGame));
            EXPECT_FALSE(openPopups().isOpen("BonusWindow"));
            ASSERT_TRUE(player.goHome());
        }
        // Whatever the answer, the welcome with its 500 coins still comes: after the question when
        // declined, after the return from the table when accepted.
        ASSERT_TRUE(player.waitFor(30, [] { return openPopups().isOpen("BonusWindow"); }));
        const std::string welcome = FingerPlayer::wordsOf(*openPopups().find("BonusWindow"));
        EXPECT_THAT(welcome, testing::AllOf(HasSubstr("Welcome!"), HasSubstr("500")));
        if (c.answer != std::string("btn_cancel")) continue;
        player.takeBonus();
        player.wait(15);
        EXPECT_FALSE(openPopups().isOpen("friendIsOnlinePWF")) << "has been answered";
    }
}

/// Ann has a room of her own, which others may join. Gives her user id.
int letAnnWait(FingerPlayer& player) {
    // This writes her into the accounts only. Where a test wants to reach her table, openRoom has
    // to follow with the id given here.
    localserver::Accounts& accounts = player.servers.accounts;
    const int ann = accounts.open({.userName = "ann", .displayName = "Ann"}, "pw").id;
    accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
    return ann;
}

/// Follows the link of that user, for a player who is at home.
void openLink(int who) {
    // Comes first, as the call below takes no argument and so can't be told whom to follow.
    FriendsOnline::instance().followID = std::to_string(who);
    HomePopups::instance().followFriend();
}

TEST(Friends, WhoFollowsALinkDuringTheLessonIsAskedAtOnceAndLosesNoLesson) {
    for (const char* answer : {"btn_cancel", "btn_ok"}) {
        FingerPlayer player;
        const int ann = letAnnWait(player);
        ASSERT_TRUE(player.goHome());
        player.wait(2);
        player.finger().tap("btnOK");
        player.wait(2);
        ASSERT_TRUE(openPopups().isOpen("tutorial"));
        openLink(ann);
        player.wait(2);
        // The window is part of the name, because other windows have a btn_ok, too.
        player.finger().tap(std::string("friendIsOnlinePWF/") + answer);
        player.wait(10);
        // Ann is noted as waiting, but nobody sits in her room here, so the test takes either
        // outcome of OK and only wants to be at home again.
        if (ScreenState::inGame()) {
            ASSERT_TRUE(player.goHome());
        }
        player.wait(2);
        // Being open is not enough: the lesson has to be on top again, where a finger reaches its
        // close button.
        ASSERT_TRUE(player.canPress("tutorial/txtClose")) << answer;
        player.leaveTutorial();
        player.takeBonus();
        EXPECT_FALSE(openPopups().isOpen("tutorial")) << answer;
    }
}

TEST(Friends, WhoFollowsALinkWithTheInboxOpenIsAskedAtOnce) {
    for (const char* answer : {"btn_cancel", "btn_ok"}) {
        FingerPlayer player;
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        // Opened by the player, the inbox stays. One that opens by itself would be closed at once
        // by FingerPlayer.
        player.finger().tap("button_inbox");
        player.wait(2);
        ASSERT_TRUE(FingerPlayer::canPress("inbox/close"));
        const int ann = letAnnWait(player);
        const auto host = openRoom(player, ann);
        openLink(ann);
        player.wait(2);
        player.finger().tap(std::string("friendIsOnlinePWF/") + answer);
        player.wait(15);
        // Here Ann's room is really open, so OK must lead to the table. After a refusal the inbox
        // is still there to be closed, and nothing else follows it.
        EXPECT_EQ(ScreenState::inGame(), answer == std::string("btn_ok"));
        if (ScreenState::inGame()) continue;
        player.finger().tap("inbox/close");
        player.wait(15);
        EXPECT_FALSE(openPopups().isAnyOpen());
    }
}

/// Their return begins no visit of home.
TEST(Friends, WhoComesFromThePlatformsStoreByALinkIsAsked) {
    FingerPlayer player;
    const ScriptedServices phone;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.wait(10);
    PurchasingManager::instance().purchaseProduct("package_001");
    // The purchase sends the app to the background, and the link arrives while it is there. The
    // question has to come soon after the return, without the steps that a new visit of home would
    // take.
    app().setActive(false);
    player.wait(5);
    openLink(letAnnWait(player));
    app().setActive(true);
    EXPECT_TRUE(player.waitFor(5, [] { return openPopups().isOpen("friendIsOnlinePWF"); }));
}

/// Whatever comes at home while the link does: each alone, and nothing is lost.
TEST(Friends, WhoFollowsALinkAtHomeIsAskedInTurn) {
    constexpr std::pair<const char*, const char*> WINDOWS[] = {{"friendIsOnlinePWF", "friendIsOnlinePWF/btn_cancel"},
                                                               {"BonusWindow", "BonusWindow/btnOK"},
                                                               {"offer", "offer/close"}};
    for (const double moment : {0.1, 0.4, 1.5, 8.0, 12.0}) {
        FingerPlayer player;
        const ScriptedServices phone;
        const int ann = letAnnWait(player);
        player.servers.community.offer(84);
        ASSERT_TRUE(player.goHome());
        std::map<std::string, int> seen;
        for (int second = 0; second < 40; ++second) {
            // Brings the link at a fraction of a second: for 1.5 the second round waits another
            // 0.5 seconds and then follows it. The moments are spread so that it meets different
            // steps of home.
            if (second == std::floor(moment)) {
                player.wait(moment - second);
                openLink(ann);
            }
            player.wait(1);
            // Names of windows that are open together are joined, so two at once would make a key
            // of their own and fail the comparison. A window that one tap does not close would be
            // counted again in the next second.
            std::string open;
            for (const auto& [window, button] : WINDOWS) {
                if (!openPopups().isOpen(window)) continue;
                open += window;
                if (FingerPlayer::canPress(button)) player.finger().tap(button);
            }
            if (!open.empty()) ++seen[open];
            player.leaveTutorial();
        }
        // Two bonuses, for a new player gets the welcome coins and the daily one. The question and
        // the offer come once each, at whatever moment the link was followed.
        EXPECT_EQ(seen, (std::map<std::string, int>{{"friendIsOnlinePWF", 1}, {"BonusWindow", 2}, {"offer", 1}}))
            << moment;
    }
}

/// The friend still waits.
TEST(Friends, WhoLooksAwayOnTheWayToOneIsAskedAgain) {
    FingerPlayer player;
    const int ann = letAnnWait(player);
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    openLink(ann);
    // Accepting and then looking away breaks off the way to the friend, so the second round must
    // find the question again. Declining settles it, even though the player looks away once more.
    for (const char* answer : {"btn_ok", "btn_cancel"}) {
        ASSERT_TRUE(player.waitFor(15, [] { return openPopups().isOpen("friendIsOnlinePWF"); })) << answer;
        player.wait(1);
        player.finger().tap(std::string("friendIsOnlinePWF/") + answer);
        player.wait(1);
        player.lookAway(1);
    }
    player.wait(15);
    EXPECT_FALSE(openPopups().isOpen("friendIsOnlinePWF")) << "has been declined";
}

/// The player would pay for a game in a service that has closed.
TEST(Friends, NobodyIsAskedToJoinOneBeforeTheServiceIsOpen) {
    FingerPlayer player;
    const int ann = letAnnWait(player);
    player.servers.community.mishap("mobileinit",
                                    {.body = "<MobileInitData><CountryCode>DE</CountryCode><IsActive>false</IsActive>"
                                             "<Text>Closed</Text></MobileInitData>",
                                     .isLasting = true});
    player.start();
    ASSERT_TRUE(player.waitFor(10, [] { return openPopups().isOpen("mobileInitText"); }));
    player.takeBonus();  // it may have been quicker
    openLink(ann);
    // In the first round the service is still closed, and OK only brings the notice back. In the
    // second it is open, but the question still waits until the player has pressed OK and the
    // notice has gone.
    for (const bool isOpen : {false, true}) {
        if (isOpen) player.servers.community.endMishaps();
        player.wait(2);
        EXPECT_FALSE(openPopups().isOpen("friendIsOnlinePWF"));
        player.finger().tap("mobileInitText/btn_ok");
        player.wait(2);
        EXPECT_EQ(openPopups().isOpen("mobileInitText"), !isOpen);
    }
    EXPECT_TRUE(openPopups().isOpen("friendIsOnlinePWF"));
}

/// With several friends online the server can't know whom each of them waits for.
TEST(Friends, WhoWaitsForThemInTheirOwnRoomIsAskedToJoinOneWhoWaitsToo) {
    for (const char* answer : {"btn_cancel", "btn_ok"}) {
        FingerPlayer player;
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        const int ann = letAnnWait(player);
        const auto host = openRoom(player, ann);
        // The two must be friends before the tab is pressed, as no link names Ann here: the player
        // learns of her only as a friend who is online.
        player.servers.accounts.accept(toInt(CommunityManager::instance().userID), ann);
        player.finger().tap("friendsTab");
        ASSERT_TRUE(player.waitFor(15, [] { return openPopups().isOpen("friendIsOnlinePWF"); }));
        player.wait(1);
        player.finger().tap(std::string("friendIsOnlinePWF/") + answer);
        player.wait(5);
        const bool hasAgreed = answer == std::string("btn_ok");
        const std::string theirs = toText(player.servers.accounts.withID(ann)->roomID);
        // Agreeing moves the player into Ann's room. Declining leaves them in their own, with the
        // window that waits for others still in reach.
        EXPECT_EQ(models().game.room.roomID == theirs, hasAgreed);
        EXPECT_EQ(FingerPlayer::canPress("WaitingForGameWindowPWF/btn_cancel"), !hasAgreed) << "invites others";
    }
}

/// Of several who wait there, each for another one, the player may mean any.
TEST(Friends, WhoWaitsForThemIsAskedAboutTwoWhoWaitTooAndNoMore) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    localserver::Accounts& accounts = player.servers.accounts;
    for (const char* name : {"Ann", "Bob", "Cleo"}) {
        const int id = accounts.open({.userName = name, .displayName = name}, "pw").id;
        accounts.noteHere(id, localserver::Accounts::WAITS_FOR_FRIENDS);
        accounts.accept(toInt(CommunityManager::instance().userID), id);
    }
    player.finger().tap("friendsTab");
    const auto isAsked = [] { return openPopups().isOpen("friendIsOnlinePWF"); };
    std::string asked;
    // Ends when no question has come for 30 seconds, so one question too many would be collected
    // as well and show up in the comparison.
    while (player.waitFor(30, isAsked)) {
        const std::string words = FingerPlayer::wordsOf(*openPopups().find("friendIsOnlinePWF"));
        for (const char* name : {"Ann", "Bob", "Cleo"}) asked += contains(words, name) ? std::string(name) + " " : "";
        player.wait(1);
        player.finger().tap("friendIsOnlinePWF/btn_cancel");
        player.wait(1);
    }
    // The one who was entered last is asked about first, and Ann, the third in that order, not at
    // all.
    EXPECT_EQ(asked, "Cleo Bob ");
}

TEST(Friends, AQuestionAboutOneClosesSoonAfterTheyHaveGone) {
    FingerPlayer player;
    const int ann = letAnnWait(player);
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    openLink(ann);
    const auto isAsked = [] { return openPopups().isOpen("friendIsOnlinePWF"); };
    ASSERT_TRUE(player.waitFor(5, isAsked));
    // The question has to outlast these 20 seconds, or its closing below could have another cause
    // than Ann's leaving.
    player.wait(20);  // home's first steps look for friends, too
    ASSERT_TRUE(isAsked());
    player.servers.accounts.noteHere(ann, 0);
    EXPECT_TRUE(player.waitFor(12, [&] { return !isAsked(); }));
}

TEST(Friends, AQuestionAboutOneStandsWhileTheyWaitAndNotTheNextDay) {
    FingerPlayer player;
    const int ann = letAnnWait(player);
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.servers.accounts.befriend(toInt(CommunityManager::instance().userID), ann);
    // No link this time. Home is entered anew after the two have become friends, and finds her by
    // itself.
    GeneralModel::instance().updateScreen(ScreenState::SCREEN_HOME);
    const auto isAsked = [] { return openPopups().isOpen("friendIsOnlinePWF"); };
    ASSERT_TRUE(player.waitFor(15, isAsked));
    for (int glance = 0; glance < 5; ++glance) {
        // Her presence is noted afresh before each glance away, so that the server goes on
        // counting her as online.
        player.servers.accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
        player.lookAway(20);
        // Expects the wait to fail: the question has to stand for the full 10 seconds after the
        // return.
        EXPECT_FALSE(player.waitFor(10, [&] { return !isAsked(); })) << glance;
    }
    // Ann is not noted again before this long absence, so a day later she is no longer online. The
    // question may close only late, once the server can be asked again.
    player.network().isUnreachable = true;  // it comes back a little later than the player
    player.lookAway(24 * 60 * 60);
    player.wait(5);
    player.network().isUnreachable = false;
    EXPECT_TRUE(player.waitFor(5, [&] { return !isAsked(); })) << "nobody is online";
    EXPECT_TRUE(player.waitFor(5, [] { return openPopups().isOpen("BonusWindow"); })) << "it is another day";
}

TEST(Friends, HearOfANewLevelUnlessThePlayerMinds) {
    const struct {
        const char* id;
        bool minds;
        const char* wishes;
    } cases[] = {{"7", false, "share "}, {"7", true, ""}, {"", false, ""}};
    FingerPlayer player;
    ASSERT_TRUE(player.enterGame());
    ScriptedNetwork& network = ScriptedServices().network;
    for (const auto& c : cases) {
        network.id = c.id;
        // The network is shared by all cases, so the wish of the first would otherwise still be
        // there in the second.
        network.wishes.clear();
        openExhibit("resultsNewLevel");
        player.wait(1);
        // Without an id there is nobody to share with, so the checkbox is not offered. With one it
        // starts ticked: the case without a tap shares, the one with a tap does not.
        EXPECT_EQ(FingerPlayer::canPress("shareCheckboxMC"), !network.id.empty());
        if (c.minds) player.finger().tap("shareCheckboxMC");
        // Sharing is decided when the result goes away, so the wishes can be looked at only after
        // this.
        GameEnd::i().cancel();
        player.wait(1);
        EXPECT_EQ(network.wishes, c.wishes);
    }
}

}  // namespace
}  // namespace tilvora
