/*
 * Runs a whole client against a local server to test how a player logs in, changes between a
 * guest's and a connected account, and deals with gifts, boosters and pushes. Wishes go in as the
 * UI sends them, wait moves the time on, and the outcome is read from `road`, from the server's
 * accounts and from the requests it heard. The network's answers come from `phone`, or from a
 * SlowNetwork where a test decides itself when a login ends. What the network knows, such as its
 * user ID, has to be set before the step that asks for it.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "base/ScriptedServices.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/InboxEvents.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using testing::EndsWith;

struct SocialTest : testing::Test, TestClient {
    // The client's user ID is looked up among the server's accounts, so a name shows both whom the
    // client takes itself for and that this account exists. An ID without an account gives an
    // empty name.
    std::string playerName() const {
        const auto* account = servers.accounts.withID(toInt(CommunityManager::instance().userID));
        return account ? account->userName : "";
    }
    /// What the service was asked to note for friends.
    std::string noted() const {
        std::string all;
        // Bodies are strung together in the order in which they were heard. To see what a single
        // step added, keep the length from before it and cut there.
        for (const HttpRequest& call : servers.community.heard()) {
            if (call.address.find("userrequestscreate") != std::string::npos) all += call.body;
        }
        return all;
    }

    // The bool counts as 0 or 1, so an update that came by itself leaves the sum as it was.
    void onInbox(GeneralModelEvent::InboxUpdate& inbox) { inboxes += inbox.isByUser; }

    ScriptedServices phone;
    int inboxes = 0;  // that have opened for the player's own wish
};

TEST_F(SocialTest, AGuestConnectsOrChoosesAgain) {
    ASSERT_TRUE(goHome());
    const std::string guest = playerName();
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_action"});
    EXPECT_THAT(road, EndsWith("init2 "));
    using End = SocialNetwork::LoginEnd;
    // Both ends must lead back to the choice of logins exactly once. The road is emptied before
    // the wish, and the 30 quiet seconds after it would reveal a second try.
    for (const End end : {End::Cancelled, End::Failed}) {
        phone.network.loginEnd = end;
        road.clear();
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
        EXPECT_EQ(road, "init2 ");
        EXPECT_EQ(wait(30), "") << "one try for each touch";
    }
    phone.network.loginEnd = End::LoggedIn;
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
    ASSERT_TRUE(waitFor(10, ScreenState::atHome));
    EXPECT_EQ(playerName(), "7_fb");

    // The scripted network belongs to the fixture and outlives this end, so the next start can
    // find the player still logged in there.
    end();
    ASSERT_TRUE(goHome());
    EXPECT_EQ(playerName(), "7_fb") << "known at the next start";
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
    EXPECT_THAT(road, EndsWith("init2 "));
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    wait(10);
    // The name from the beginning must come back: a guest who returns gets the old account and not
    // a fresh one.
    EXPECT_EQ(playerName(), guest);
}

TEST_F(SocialTest, AConnectedPlayersAccountIsDeletedThoughTheGameEndsAtOnce) {
    phone.network.id = "7";
    ASSERT_TRUE(goHome());
    // Kept now, because the lookup at the end needs the number of the deleted account, whatever
    // the client holds by then.
    const int player = toInt(CommunityManager::instance().userID);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    // No time passes between the wish and the end, so the deletion has to survive the end of the
    // game or be made up for after the start.
    end();
    start();
    EXPECT_EQ(wait(5), "init2 ");
    EXPECT_FALSE(servers.accounts.withID(player));
}

TEST_F(SocialTest, AConnectedPlayerOnADeadLineIsNotLedToAGuestsLogin) {
    phone.network.id = "7";
    // The mishap lasts until endMishaps, so the login fails for the whole 40 seconds. An empty
    // road means that neither the choice of logins nor home was shown. Afterwards home must be
    // reached without another touch.
    servers.community.mishap("login/fb", {.cutAt = 0, .isLasting = true});
    start();
    EXPECT_EQ(wait(40), "");
    servers.community.endMishaps();
    EXPECT_TRUE(waitFor(60, ScreenState::atHome));
    EXPECT_EQ(playerName(), "7_fb");
}

TEST_F(SocialTest, AfterARefusedLoginThePlayerChoosesFreely) {
    // `known` is the ID that the network has at the start, `login` the request that is refused,
    // `choice` the wish that follows, and `becomes` the end of the name that the player then has.
    const struct {
        const char *known, *login, *reason, *choice, *becomes;
    } cases[] = {
        {"7", "login/fb", "Invalid Credentials", "guest_login", "@guest.tilvora"},
        {"7", "login/fb", "Not now", "guest_login", "@guest.tilvora"},
        {"", "login/tl", "Not now", "fb_login", "7_fb"},
    };
    for (const auto& c : cases) {
        phone.network.id = c.known;
        servers.community.mishap(c.login, localserver::Mishap::refusal(c.reason));
        start();
        // With nobody known the start stops at the choice, so the guest's login that is to be
        // refused must be wished for first. With "7" the start itself sends the login.
        if (!*c.known) {
            EXPECT_EQ(wait(5), "init2 ");
            wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
        }
        EXPECT_THAT(wait(5), EndsWith("init2 tooltip:UI_ServerProblem "));
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {c.choice});
        wait(10);
        EXPECT_THAT(playerName(), EndsWith(c.becomes)) << c.reason;
        end();
    }
}

TEST_F(SocialTest, AnotherChoiceEndsALoginThatIsStillUnderWay) {
    phone.network.id = "7";
    // The login gets no answer and is still pending when the guest's login is wished for five
    // seconds later.
    servers.community.mishap("login/fb", {.isSilent = true});
    start();
    wait(5);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    wait(5);
    EXPECT_THAT(playerName(), EndsWith("@guest.tilvora"));
}

/// Its window stays open until a test answers for it.
struct SlowNetwork : SocialNetwork {
    // One callback for each logIn, in the order of the calls. They are not removed, so an old
    // window can still answer after a newer one has opened.
    std::vector<Callback<LoginEnd>> open;
    std::string id;
    bool isAvailable() const override { return true; }
    std::string userId() const override { return id; }
    void logIn(const std::vector<std::string>&, const Callback<LoginEnd>& ended) override { open.push_back(ended); }
    void logOut() override { id.clear(); }
    // The ID is set before the callback runs, since whoever hears of the login may ask for the
    // user at once. The window must have been opened before.
    void enter(size_t window) {
        id = "7";
        open[window](LoginEnd::LoggedIn);
    }
    void loadProfile(const Callback<std::optional<Profile>>& loaded) override { loaded(Profile{.name = "Ann"}); }

    // The reference is taken before the move, which leaves `made` empty. The services own the
    // network, so the reference ends when they get another one.
    static SlowNetwork& install() {
        auto made = std::make_unique<SlowNetwork>();
        SlowNetwork& network = *made;
        services().socialNetwork = std::move(made);
        return network;
    }
};

TEST_F(SocialTest, TheLastChoiceOfALoginCounts) {
    for (const bool isConnectLast : {true, false}) {
        SlowNetwork& slow = SlowNetwork::install();
        start();
        ASSERT_EQ(wait(5), "init2 ");
        // If connecting comes last, the guest's answer is due one second into the wait of five and
        // must show nothing. If the guest comes last, the same answer leads home while the
        // network's window is still open.
        servers.community.mishap("login/tl", {.delay = 2});
        if (isConnectLast) wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
        wait(1);
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
        if (!isConnectLast) wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
        EXPECT_EQ(wait(5), isConnectLast ? "" : "user home ");
        slow.enter(0);
        wait(5);
        EXPECT_THAT(playerName(), EndsWith(isConnectLast ? "7_fb" : "@guest.tilvora"));
        // Only logOut clears the ID, so an empty one shows that the late login was ended at the
        // network too.
        EXPECT_EQ(slow.id, isConnectLast ? "7" : "") << "nobody awaits that login any more";
        end();
    }
}

TEST_F(SocialTest, ALoginWhosePlayerIsNamedLaterCounts) {
    SlowNetwork& slow = SlowNetwork::install();
    start();
    ASSERT_EQ(wait(5), "init2 ");
    // A login without an ID is given up somewhere between 3 and 10 seconds. The second pass stops
    // at 3, while the client still waits, so the ID that is set after the loop comes in time.
    for (const double seconds : {10, 3}) {  // the first time nobody is named, and the player chooses again
        wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
        // The second pass has opened a second window, so the answer must go to the last one.
        slow.open.back()(SocialNetwork::LoginEnd::LoggedIn);
        EXPECT_EQ(wait(seconds), seconds > 5 ? "init2 " : "");
    }
    slow.id = "7";
    wait(5);
    EXPECT_EQ(playerName(), "7_fb");
}

/// The network's window went away without a word: the next try counts, and the next absence is one.
TEST_F(SocialTest, ALoginThatNeverEndsHoldsNobodyUp) {
    ASSERT_TRUE(goHome());
    SlowNetwork* const network = &SlowNetwork::install();
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_action"});
    // The first window has not answered, yet the second wish must open another. From then on an
    // end of the first is out of date, and only the end of the second may show the choice again.
    for (int i = 0; i < 2; ++i) wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
    ASSERT_EQ(network->open.size(), 2U);
    road.clear();
    network->open.front()(SocialNetwork::LoginEnd::Cancelled);
    EXPECT_EQ(road, "");
    network->open.back()(SocialNetwork::LoginEnd::Cancelled);
    EXPECT_EQ(road, "init2 ");
    // This third window stays unanswered, and the guest's login must uncover the screen all the
    // same.
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"fb_login"});
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
    EXPECT_FALSE(ScreenState::isCovered);
}

TEST_F(SocialTest, TheServiceLearnsWhichFriendsPlayToo) {
    phone.network.id = "7";
    phone.network.friends = {"8", "9"};
    ASSERT_TRUE(goHome());
    wait(12);
    const auto names = [](const HttpRequest& call) {
        // A comma follows each friend, also the last one.
        return call.body.find("<appFriends>8,9,</appFriends>") != std::string::npos;
    };
    EXPECT_TRUE(std::ranges::any_of(servers.community.heard(), names));
}

TEST_F(SocialTest, WhatFriendsGetIsNotedOnceItWasSent) {
    // `friends` are those whom the player picks in the network's window, `title` is the window
    // expected, and `noted` is status, RSV_ID and friends as the service hears them. An empty
    // title means that no window may open.
    const struct {
        const EventType<>* wish;  // none for a gift back to the friend 6
        std::string id;
        std::vector<std::string> friends;
        const char *title, *noted;
    } cases[] = {
        {&GeneralViewEvent::TYPE_UI_ASK_BOOSTERS, "7", {"8", "9"}, "Ask for boosters", "opened 98 8,9"},
        {&GeneralViewEvent::TYPE_UI_SEND_BOOSTERS, "7", {"8"}, "Send boosters", "given 98 8"},
        {&GeneralViewEvent::TYPE_UI_SEND_LOTTERY, "7", {"8"}, "Send lottery tickets", "given 152 8"},
        {&GeneralViewEvent::TYPE_UI_SEND_LOTTERY, "7", {}, "Send lottery tickets", ""},  // broken off
        {&GeneralViewEvent::TYPE_UI_SEND_LOTTERY, "", {"8"}, "", ""},                    // a guest
        {nullptr, "7", {"8"}, "Send boosters", "given 98 6"},
        {nullptr, "", {"8"}, "", ""},
    };
    ASSERT_TRUE(goHome());
    for (const auto& c : cases) {
        phone.network.id = c.id;
        phone.network.friends = c.friends;
        phone.network.wishes.clear();
        const std::string before = noted();
        if (c.wish) {
            wish(*c.wish);
        } else {
            // The gift goes to the 6 named here, though the network would offer 8: the note must
            // say "given 98 6".
            wish(GeneralViewEvent::TYPE_UI_CREATE_USER_REQUEST, {{.rsvId = 98, .requestType = 2}, {"6"}});
        }
        wait(1);
        EXPECT_EQ(phone.network.wishes, c.title + std::string(*c.title ? " " : ""));
        const std::string added = noted().substr(before.size());
        // Skips the opening tag by its name and two brackets, so "Status" begins 8 characters
        // after the find. The tag must be there, which is why an empty text is not searched below.
        const auto part = [&](const std::string& name) {
            const size_t start = added.find("<" + name + ">") + name.size() + 2;
            return added.substr(start, added.find("</" + name + ">") - start);
        };
        EXPECT_EQ(added.empty() ? "" : part("Status") + " " + part("RSV_ID") + " " + part("FBFriendsList"), c.noted);
    }
}

TEST_F(SocialTest, ABoosterIsUsedUpByAGame) {
    // Without an ID both boosters stay. With "7" one of the two is used, and the road shows it.
    for (const std::string id : {"", "7"}) {
        ASSERT_TRUE(enterRoom());
        phone.network.id = id;
        models().game.account.activeBoosters = 2;
        road.clear();
        ASSERT_TRUE(beginGame());
        EXPECT_EQ(models().game.account.activeBoosters, id.empty() ? 2 : 1);
        EXPECT_EQ(road.find("UI_logic_WithBooster") != std::string::npos, !id.empty());
        ASSERT_TRUE(goHome());
    }
}

/// Pushes as the two kinds of phones bring them.
struct PlayedPushes final : Pushes {
    void start(const Callback<Push>& itsPushed) override { pushed = itsPushed; }
    Callback<Push> pushed;
};

TEST_F(SocialTest, APushLeadsToWhatItPromises) {
    // Must be in place before the client starts, because the client hands over its callback then,
    // and `open` calls that callback.
    services().pushes = std::make_unique<PlayedPushes>();
    ASSERT_TRUE(goHome());
    wait(20);
    const auto open = [](const char* payload) {
        static_cast<PlayedPushes&>(*services().pushes).pushed({.isOpened = true, .payload = payload});
    };
    // Counted after 20 seconds at home, so that what was loaded until then is left out.
    const int loads = callsTo("userRequests/");
    open(R"({"notification":{"category":"AppNotifications_22","externalAppUserID":"5"}})");
    wait(6);
    EXPECT_EQ(callsTo("userRequests/"), loads + 1);
    EXPECT_EQ(callsTo("UpdateAppNotification"), 1);
    app().setActive(false);
    wait(5);
    open(R"({"aps":{"category":"AppNotifications_22"}})");
    app().setActive(true);
    wait(6);
    EXPECT_EQ(callsTo("userRequests/"), loads + 2) << "it waits for the return";
    // Text that is no JSON must be borne: after three pushes there are two updates.
    open("rubbish");
    wait(6);
    EXPECT_EQ(callsTo("UpdateAppNotification"), 2);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &SocialTest::onInbox);
    // A short absence from a game leads back into it, and the inbox stays closed. After 200
    // seconds, or without an absence, it does open, at the latest once the player is home.
    const struct {
        bool isInGame;
        double away;  // seconds
        bool opens;
    } cases[] = {{false, 0, true}, {false, 5, true}, {true, 0, true}, {true, 5, false}, {true, 200, true}};
    for (const auto& c : cases) {
        ASSERT_TRUE(c.isInGame ? enterRoom() : goHome());
        inboxes = 0;
        if (c.away > 0) app().setActive(false);
        wait(c.away);
        open(R"({"aps":{"category":"AppNotifications_22"}})");
        if (c.away > 0) app().setActive(true);
        wait(5);
        ASSERT_TRUE(goHome());
        wait(10);
        EXPECT_EQ(inboxes > 0, c.opens) << c.isInGame << ' ' << c.away;
    }
}

}  // namespace
}  // namespace tilvora
