/*
 * Plays sessions on a test client and checks what the game answers when its interface sends a
 * wish, a link arrives or the player leaves. The outcomes gather as text in the road, while
 * desktop.outside records which links were opened and what was copied. Where a device service
 * matters, a test puts its own small implementation into services(), which then owns it; most of
 * these write into a variable of the test by reference, so the result stays readable. Road and
 * clipboard keep their old content, so it has to be cleared before a step that is judged alone.
 */
#include <gmock/gmock.h>

#include "base/Device.h"
#include "base/Services.h"
#include "framework/RoomTypesManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/StoreEvents.h"
#include "tests/AppWith.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

// The fold expression asks the view about one type after the other and appends the text of those
// without a listener, so an empty result means that all are heard. The types may differ in their
// parameters, which is why they come as a pack and not as a list.
template <class... Types>
std::string unheard(const EventSource& view, const Types&... types) {
    std::string names;
    ((names += view.hasListener(types) ? "" : types.text()), ...);
    return names;
}

TEST_F(GameTest, EveryWishIsHeard) {
    namespace Wish = GeneralViewEvent;
    const std::string missing =
        unheard(view, Wish::TYPE_UI_NAVIGATE, Wish::TYPE_UI_LOGIN, Wish::TYPE_NET_RECONNECT, Wish::TYPE_STAND_UP,
                Wish::TYPE_CHECK_CONNECTION, Wish::LOGOUT_AND_RESET, Wish::TYPE_UI_SEND_CHAT,
                Wish::TYPE_UI_FRIEND_IS_ONLINE_CANCELED, Wish::SHARE_PWF, Wish::TYPE_UI_SHARE_EVENT,
                Wish::TYPE_UI_INVITE_FRIENDS, Wish::SEND_EMAIL, Wish::TYPE_DAILY_BONUS, Wish::TYPE_DAILY_BONUS_CHECK,
                Wish::TYPE_FB_CONNECT_BONUS, Wish::TYPE_UI_BONUS_COUNTDOWN, Wish::TYPE_UI_INBOX_CLICK,
                Wish::TYPE_UI_INBOX_REQUEST_UPDATE, Wish::TYPE_UI_CREATE_USER_REQUEST, Wish::TYPE_UI_ASK_BOOSTERS,
                Wish::TYPE_UI_SEND_BOOSTERS, Wish::TYPE_UI_SEND_LOTTERY, Wish::TYPE_UI_INBOX_CAMPAIGNS,
                Wish::TYPE_UI_CAMPAIGN_COLLECT, Wish::TYPE_PURCHASE_ITEM, Wish::TYPE_QUENLA_REOPEN_LAST_PURCHASE,
                Wish::ON_PAYMENT_CLOSED, Wish::OPEN_APP_IN_STORE, Wish::TYPE_UI_OFFER_CLOSED, Wish::TYPE_UI_OFFER_READY,
                Wish::TYPE_UI_PLAY_REWARD_VIDEO, Wish::TYPE_UI_SETTINGS_UPDATE, Wish::TYPE_UI_SELF_USER_WINDOW,
                Wish::TYPE_OPEN_LANG_OPTIONS, Wish::TYPE_OPEN_CONSENT_FORM, Wish::TYPE_UI_CHECK_MOBILE_INIT,
                Wish::TYPE_UI_ADD_CAMERA_IMAGE, Wish::TYPE_UI_SEND_ANALYTICS);
    // Comparing texts instead of a flag lets a failure print the wishes that nobody hears.
    EXPECT_EQ(missing, "");
}

TEST_F(GameTest, WhatTheDeviceLacksIsSaid) {
    // Clears the road first, so that the returned copy holds only what this one wish has brought.
    const auto heard = [&](auto&&... wished) {
        road.clear();
        wish(wished...);
        return road;
    };
    namespace Wish = GeneralViewEvent;
    constexpr const char* NO = "tooltip:UI_notAvailable ";
    EXPECT_EQ(heard(Wish::TYPE_PURCHASE_ITEM, Wish::Purchase{"package_1"}), NO);
    // One list can hold these because they are all EventType<> without parameters; the purchase
    // above carries a value and needs its own line.
    for (const EventType<>& type :
         {Wish::TYPE_UI_PLAY_REWARD_VIDEO, Wish::TYPE_OPEN_CONSENT_FORM, Wish::SEND_EMAIL, Wish::TYPE_UI_INVITE_FRIENDS,
          Wish::OPEN_APP_IN_STORE, Wish::TYPE_UI_ADD_CAMERA_IMAGE, Wish::TYPE_UI_ASK_BOOSTERS}) {
        EXPECT_EQ(heard(type), NO) << type.text();
    }
    EXPECT_EQ(heard(Wish::TYPE_UI_SHARE_EVENT, Wish::Share{"WINNER", ""}), "") << "nobody asked for it";
}

TEST_F(GameTest, ALinkThatNoProgramTakesCanBePasted) {
    // While programs are at hand the letter goes out as a link, which the next lines read from the
    // list of opened ones.
    wish(GeneralViewEvent::SHARE_PWF, {"email"});
    ASSERT_EQ(desktop.outside.opened.size(), 1U);
    EXPECT_THAT(desktop.outside.opened[0], HasSubstr("mailto:?subject="));
    // From here on no program takes a link, so the same wish has to end in a tooltip and a copied
    // text, whatever the channel.
    desktop.outside.hasPrograms = false;
    for (const char* channel : {"email", "sms", "whatsapp", "share"}) {
        // Cleared in every round, or the text of the channel before would satisfy the check for
        // this one.
        desktop.outside.copied.clear();
        road.clear();
        wish(GeneralViewEvent::SHARE_PWF, {channel});
        EXPECT_THAT(road, HasSubstr("tooltip:")) << channel;
        EXPECT_THAT(desktop.outside.copied, HasSubstr(CommunityManager::instance().userID)) << channel;
    }
    // Without a share address there is nothing to paste either: the player is told so, and the
    // clipboard stays empty.
    RoomTypesManager::instance().pwf_shareURL.clear();
    desktop.outside.copied.clear();
    road.clear();
    wish(GeneralViewEvent::SHARE_PWF, {"share"});
    EXPECT_EQ(road, "tooltip:UI_notAvailable ");
    EXPECT_EQ(desktop.outside.copied, "") << "there is no link to send";
}

/// At the start of a game whose players can write to somebody.
struct Writer : TestClient {
    // The support address comes from the service settings in the app directory, so it has to be in
    // place before start() reads them.
    Writer()
        : TestClient({.platform = {.appDirectory =
                                       appWith("<service><supportMail>help@here.example</supportMail></service>")}}) {
        start();
        wait(2);
    }
};

TEST(SupportMailTest, WithoutAMailProgramTheAddressCanBePasted) {
    Writer client;
    // The round with programs must come first: nothing clears the clipboard in between, and it is
    // expected to be empty in that round and filled in the next.
    for (const bool hasPrograms : {true, false}) {
        client.desktop.outside.hasPrograms = hasPrograms;
        client.wish(GeneralViewEvent::SEND_EMAIL);
        EXPECT_THAT(client.desktop.outside.opened.back(), HasSubstr("mailto:help@here.example?"));
        EXPECT_EQ(client.desktop.outside.copied, hasPrograms ? "" : "help@here.example");
    }
}

TEST(SupportMailTest, ALetterWrittenInTheGameNamesThePlayerButNotTheDevice) {
    // Reports that it is available, so letters come here instead of leaving as mailto links. It
    // keeps a reference to the letter of the test, because services() owns the composer itself.
    struct Composer : MailComposer {
        explicit Composer(Letter& itsLetter) : letter(itsLetter) {}
        bool isAvailable() const override { return true; }
        void compose(const Letter& written) override { letter = written; }
        Letter& letter;
    };
    Writer client;
    MailComposer::Letter letter;
    services().mail = std::make_unique<Composer>(letter);
    // A fixed id lets the expected texts below be spelled out.
    CommunityManager::instance().userID = "1001";
    client.wish(GeneralViewEvent::SEND_EMAIL);
    // Right after the wish no letter has been composed yet; it arrives during the wait that
    // follows.
    EXPECT_EQ(letter.address, "") << "the player reads first what comes";
    client.wait(3);
    EXPECT_EQ(letter.address, "help@here.example");
    EXPECT_EQ(letter.subject, "Feedback | Support");
    EXPECT_THAT(letter.html, HasSubstr("userID:1001<br/>"));
    EXPECT_THAT(letter.html, Not(HasSubstr(device().id())));
    // The player's id is appended to this address, so the invitation contains the address followed
    // by 1001.
    RoomTypesManager::instance().pwf_shareURL = "https://play.example/?with=";
    client.wish(GeneralViewEvent::SHARE_PWF, {"email"});
    // The support letter before had filled in an address, so an empty one shows that the
    // invitation has replaced it and leaves the receiver open.
    EXPECT_EQ(letter.address, "");
    EXPECT_THAT(letter.html, HasSubstr("https://play.example/?with=1001"));
}

/// A device that reminds players of the game when it does not run.
TEST(RemindersTest, WaitForWhoHasLeftAndEndAtTheReturn) {
    // Keeps the pending reminders by number, with the delay turned from seconds into days: 172800
    // becomes 2. Setting a number again replaces its entry, as the map holds one per number.
    struct Calendar : Notifications {
        explicit Calendar(std::map<int, double>& itsDays) : days(itsDays) {}
        bool remind(int number, double after, const std::string&, const std::string&) override {
            days[number] = after / 86400;
            return true;
        }
        void forgetReminders() override { days.clear(); }
        std::map<int, double>& days;
    };
    // Reminder 5 is due after two days and reminder 6 after seven.
    const std::map<int, double> both = {{5, 2}, {6, 7}};
    std::map<int, double> days;
    TestClient client;
    services().notifications = std::make_unique<Calendar>(days);
    ASSERT_TRUE(client.goHome());
    app().setActive(false);
    EXPECT_EQ(days, both);
    app().setActive(true);
    EXPECT_TRUE(days.empty());
    app().send(EXITING);  // the window is closed as soon as it is seen again
    EXPECT_EQ(days, both);
    // The map belongs to the test and outlives the end of the session, so finding it empty at home
    // shows that forgetReminders() has been called in the meantime.
    client.end();
    ASSERT_TRUE(client.goHome());
    EXPECT_TRUE(days.empty());
    client.wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    app().setActive(false);
    EXPECT_TRUE(days.empty());  // of a player who wants no more of the game
}

TEST_F(GameTest, APlayerWhoLooksAwayIsCalledBack) {
    struct Noticeboard : Notifications {
        explicit Noticeboard(std::vector<std::string>& itsTitles) : titles(itsTitles) {}
        void show(const std::string& title, const std::string&) override { titles.push_back(title); }
        std::vector<std::string>& titles;
    };
    // Remembers only the last sound. Nothing hands this object over to the game, so constructing
    // it has to be enough for it to be told.
    struct Ears : UiRoot {
        void playSound(const std::string& key) override { heard = key; }
        std::string heard;
    } ears;
    std::vector<std::string> titles;
    services().notifications = std::make_unique<Noticeboard>(titles);
    ASSERT_TRUE(enterRoom());
    desktop.clock().advance(1);
    app().setActive(false);
    // The app is inactive during these seconds, so the start of the game has to reach the player
    // as a notice and a sound.
    desktop.clock().advance(20);
    EXPECT_THAT(titles, Contains("Game has started"));
    EXPECT_EQ(ears.heard, "bubble");
    app().setActive(true);
    desktop.clock().advance(3);
    // Drops the notices from the room, because the last check demands an exact list.
    titles.clear();
    ASSERT_TRUE(goHome());
    lookAway(1);
    app().setActive(false);
    // Eight days pass in one step, yet exactly two notices may come out of them, not one for each
    // day.
    desktop.clock().advance(8 * 24 * 60 * 60);
    EXPECT_THAT(titles, ElementsAre("Free gifts every day", "Free gifts every day"));
}

// Keeps the callback that the game hands over at its start, so a test can open a link at a moment
// of its choice.
struct Links : DeepLinks {
    void start(const Callback<std::string>& itsOpened) override { opened = itsOpened; }
    Callback<std::string> opened;
};

TEST(FollowLinkTest, ALinkNamesAFriendWhomThePlayerFollows) {
    // The id may come as text or as a number, but it counts only if the clicked flag is there and
    // true. The long id is 4294967296 + 42, so cutting it to 32 bits would wrongly lead to friend
    // 42.
    const struct {
        const char *parameters, *friendId;
    } cases[] = {
        {R"({"+clicked_branch_link":true,"FollowMe":"42"})", "42"},
        {R"({"+clicked_branch_link":true,"FollowMe":42})", "42"},
        {R"({"+clicked_branch_link":false,"FollowMe":"42"})", ""},
        {R"({"FollowMe":"42"})", ""},
        {R"({"+clicked_branch_link":true,"FollowMe":""})", ""},
        {R"({"+clicked_branch_link":true,"FollowMe":"4294967338"})", ""},  // 42, with more than 32 bits
        {"rubbish", ""},
    };
    for (const auto& c : cases) {
        TestClient client;
        services().deepLinks = std::make_unique<Links>();
        // The callback exists only after the game has called Links::start(), so the client has to
        // run before a link is opened.
        client.start();
        client.desktop.clock().advance(2);
        // The cast is valid because the service was set to a Links object a few lines above.
        static_cast<Links&>(*services().deepLinks).opened(std::string(c.parameters));
        EXPECT_EQ(FriendsOnline::instance().followID, c.friendId) << c.parameters;
    }
}

TEST(FollowLinkTest, ALinkThatWaitsForHomeLeadsNobodyElseToTheFriend) {
    // The same link is opened once before and once after the logout. Only the second may lead the
    // guest who comes next to the friend, since the first belonged to the player who has left.
    for (const bool isOpenedBeforeLogout : {true, false}) {
        TestClient client;
        services().deepLinks = std::make_unique<Links>();
        localserver::Accounts& accounts = client.servers.accounts;
        const int ann = accounts.open({.userName = "ann"}, "pw").id;
        // Ann has to wait for friends, or even a link that is followed could not bring the event
        // that the last check looks for.
        accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
        ASSERT_TRUE(client.enterRoom());
        const auto open = [&] {
            static_cast<Links&>(*services().deepLinks)
                .opened(R"({"+clicked_branch_link":true,"FollowMe":")" + std::to_string(ann) + "\"}");
        };
        if (isOpenedBeforeLogout) open();
        // Opened in a room, the link cannot be followed at once, and the player is told so; in the
        // other round no link has been opened yet.
        EXPECT_EQ(client.road.ends_with("tooltip:UI_pwf_flow1 "), isOpenedBeforeLogout);
        BasicSessionManager::instance().goToLoginScreen();
        client.wait(2);
        if (!isOpenedBeforeLogout) open();
        TestClient::comeAsGuest();
        // The event has to be absent exactly when the link came before the logout, so the
        // comparison covers both rounds.
        EXPECT_EQ(client.wait(5).find("friendIsOnlinePWF") == std::string::npos, isOpenedBeforeLogout);
    }
}

/// On phones the link brings them back to the game.
TEST(FollowLinkTest, WhoOpensALinkWhileTheyWaitForFriendsHearsOfThatFriendAtOnce) {
    TestClient client;
    services().deepLinks = std::make_unique<Links>();
    localserver::Accounts& accounts = client.servers.accounts;
    const int ann = accounts.open({.userName = "ann"}, "pw").id;
    ASSERT_TRUE(client.goHome());
    client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"pwf", 1});
    // The links below are meant for somebody who already sits at a table, so the test must not go
    // on before that.
    ASSERT_TRUE(client.waitFor(30, [] { return ScreenState::inGame() && models().table.isSelfPlayer(); }));
    // Opens the link with the app inactive or active, makes it active in either case and returns
    // what the wait brings. The link is thus delivered before the return to the game, as on a
    // phone.
    const auto follow = [&](const std::string& id, bool isAway) {
        app().setActive(!isAway);
        static_cast<Links&>(*services().deepLinks).opened(R"({"+clicked_branch_link":true,"FollowMe":")" + id + "\"}");
        app().setActive(true);
        return client.wait(8);
    };
    for (const bool isAway : {false, true}) {
        // Undoes the state that the round before left behind, or Ann would already be waiting for
        // friends when the second round asks about her.
        accounts.noteHere(ann, 2);
        EXPECT_THAT(follow(CommunityManager::instance().userID, isAway), EndsWith("selfFollowMe:UI_pwf_follow3 "));
        EXPECT_THAT(follow(std::to_string(ann), isAway), EndsWith("tooltip:UI_pwf_follow2 "))
            << "she may be on her way";
        accounts.noteHere(ann, localserver::Accounts::WAITS_FOR_FRIENDS);
        EXPECT_THAT(follow(std::to_string(ann), isAway), EndsWith("friendIsOnlinePWF "));
    }
}

}  // namespace
}  // namespace tilvora
