/*
 * Drives the community server through its HTTP interface on a scripted platform, where time passes
 * when a test advances the clock. The fixture keeps accounts and rooms beside the server, so a
 * test can send a call as a client would and then compare the answer with what is stored. Each
 * call goes through ask(), which builds the request, lets a tenth of a second pass and leaves the
 * outcome in `reply`. Calling start() again stands for a restart: the objects are new, while saved
 * data and the key carry over. Accounts are numbered from 1001 in the order of registration, and
 * the tests rely on that when they write ids into addresses.
 */
#include "base/Xml.h"
#include "localserver/community/CommunityServer.h"

#include <gmock/gmock.h>

#include <set>
#include <tuple>

#include "base/Clock.h"
#include "base/Coding.h"
#include "base/Loose.h"
#include "base/Platform.h"
#include "base/Socket.h"
#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/RoomFields.h"
#include "localserver/Rooms.h"
#include "localserver/community/Packages.h"

namespace tilvora::localserver {
namespace {

using testing::HasSubstr;
using testing::Not;

/// A client that asks the way the game does.
struct CommunityServerTest : testing::Test, Owner {
    // Made once and shared by all the tests and every start(), so credentials encrypted before a
    // restart can still be read after it, and the cost of making a key pair is paid a single time.
    static const RsaKeyPair& key() {
        static const RsaKeyPair KEY = RsaKeyPair::make();
        return KEY;
    }
    // Encrypts with the public half alone, as a client has to, and writes the result as hex so
    // that it fits into XML.
    static std::string secret(const std::string& text) {
        return toHex(RsaPublicKey(key().modulus(), key().exponent()).encrypt(text));
    }
    static std::string credentials(const std::string& name, const std::string& password) {
        return "<Credentials><Username>" + secret(name) + "</Username><Password>" + secret(password) +
               "</Password><AutoLogin>false</AutoLogin></Credentials>";
    }
    // The display name is wrapped twice: XML turns "Ann%20&amp;%20B%C3%B6" into
    // "Ann%20&%20B%C3%B6", and percent decoding makes "Ann & Bö" of that. A server that skips one
    // of the two steps fails SocialPlayersHaveNamesOfTheirOwn.
    static std::string user(const std::string& name, const std::string& password) {
        return "<User><Username>" + secret(name) +
               "</Username><DisplayName>Ann%20&amp;%20B%C3%B6</DisplayName><Birthday>1990-01-31</Birthday><Settings>" +
               "<Email/><Password>" + secret(password) + "</Password></Settings></User>";
    }

    /// What comes back, or how it failed. `player` is for whom the call is made, "" for nobody; `self` is who makes it.
    std::string ask(const std::string& line, const std::string& player = "", const std::string& body = "") {
        const size_t blank = line.find(' ');
        HttpRequest request{.method = line.substr(0, blank),
                            .address = "http://localhost:" + std::to_string(port) + "/" + line.substr(blank + 1),
                            .headers = {{"Rest-User-Token", toBase64("word:staff")}},
                            .body = body};
        // An empty name leaves the header out instead of sending it empty, so "" really tests a
        // call without it. The same holds for `self` below.
        if (!player.empty()) request.headers.push_back({"Rest-Impersonate-User", player});
        if (!self.empty()) request.headers.push_back({"Rest-Player", self});
        // Cleared first, so that a call still unanswered after the short wait shows status 0 and
        // an empty body and not the answer of the call before.
        reply = {};
        http().send(std::move(request), static_cast<CommunityServerTest*>(this), &CommunityServerTest::onReply);
        // Nothing is delivered until the scripted clock moves. A tenth of a second is enough for
        // an ordinary answer, and short enough that a delayed one is still on its way when ask()
        // returns.
        platform.clock().advance(0.1);
        return reply.body;
    }
    // Keeps a copy, since tests look at the status and the failure after ask() has returned.
    void onReply(HttpReply& itsReply) { reply = itsReply; }
    // Registers a guest, with "pw" as the password, by the same call a client makes, and gives the
    // membership ID. Tests that need the number count instead: the first one registered has 1001,
    // the next 1002.
    std::string registered(const std::string& name) {
        ask("POST api/membership.ashx/users/tl", "staff", user(name, "pw"));
        return accounts->named(name)->membershipID;
    }

    /// The service as it stands after a start; what it knew before is still there.
    void start() {
        // The order matters: the listeners go first, then the clock gives their connections a
        // chance to end while the server they belong to still exists. The server goes before the
        // rooms and accounts it was built on are replaced.
        first.reset();
        second.reset();
        platform.clock().advance(0);  // its connections end
        server.reset();
        rooms.emplace();
        accounts.emplace();
        server.emplace(*accounts, *rooms,
                       CommunitySettings{.user = "staff",
                                         .password = "word",
                                         .key = key(),
                                         .places = {.gamePort = 70, .communityPort = 80},
                                         .console = [this](const std::string& line) { console += line + "\n"; }});
        // Both ports lead to one server, so what is heard on either ends up in the same place.
        first = Network::current().listen(80, server->server());
        second = Network::current().listen(81, server->server());
    }
    CommunityServerTest() { start(); }

    // Members are destroyed from the last to the first, so the order here keeps the listeners from
    // outliving the server, the server from outliving rooms and accounts, and all of them from
    // outliving the platform.
    ScriptedPlatform platform;
    std::optional<Accounts> accounts;
    std::optional<Rooms> rooms;
    std::optional<CommunityServer> server;
    std::unique_ptr<Network::Listening> first, second;
    // The port ask() calls; a test may change it to reach the server through the second listener.
    uint16_t port = 80;
    HttpReply reply;
    // `self` stays set from one ask() to the next, so a test that switches between players has to
    // set or clear it before each change of role.
    std::string console, self;
};

// Follows the avatar address from the account to the picture, as a client would, and compares the
// bytes of two guests. An unknown face gives an empty answer.
TEST_F(CommunityServerTest, GuestsHaveFacesOfTheirOwn) {
    registered("ann@x");
    registered("bo@x");
    std::string faces[2];
    for (int guest = 0; guest < 2; ++guest) {
        const std::string address = accounts->withID(1001 + guest)->avatar;
        // The avatar is stored relative to the root, as "~/" and a path. This stops the test if
        // the form is different, because the next line cuts off those two characters without
        // looking.
        ASSERT_EQ(address.substr(0, 2), "~/");
        faces[guest] = ask("GET " + address.substr(2) + "?width=100&height=100");
        EXPECT_THAT(faces[guest], HasSubstr("PNG"));
    }
    EXPECT_NE(faces[0], faces[1]);
    // The console notes calls and answers, but the bytes of a picture must not land in it.
    EXPECT_THAT(console, Not(HasSubstr("PNG")));
    EXPECT_EQ(ask("GET faces/9999"), "");
}

TEST_F(CommunityServerTest, EachGuestHasAnotherName) {
    // A set drops duplicates, so two guests with the same name would leave fewer than 40 entries.
    std::set<std::string> names;
    for (int guest = 0; guest < 40; ++guest) {
        registered(toText(guest) + "@x");
        names.insert(accounts->withID(1001 + guest)->displayName);
    }
    EXPECT_EQ(names.size(), 40u);
}

// Follows one guest from an unknown login through registration and a restart to later logins. On
// the way it checks that the full record goes to the guest's own registration while another player
// sees the display name without the private fields.
TEST_F(CommunityServerTest, AGuestIsRegisteredOnceAndKnownFromThenOn) {
    const std::string login = "POST api/membership.ashx/login/tl";
    EXPECT_THAT(ask("GET api/site.ashx/serverpkey"), HasSubstr(key().modulus()));
    EXPECT_THAT(ask(login, "", credentials("dev@x", "pw")), HasSubstr("User not exists"));
    const std::string created = ask("POST api/membership.ashx/users/tl", "staff", user("dev@x", "pw"));
    EXPECT_THAT(created, HasSubstr("<Username>dev@x</Username>"));
    const std::string hash = accounts->named("dev@x")->hash;
    EXPECT_THAT(created, HasSubstr(hash));
    EXPECT_THAT(created, HasSubstr("1990"));
    // A guest's password follows from the name, so others read neither that nor the hash.
    registered("other@x");
    // Reading one's letters must not make friends by itself; the friendship is made by hand in the
    // next step, so that what follows depends on that alone.
    ask("GET api/membership.ashx/userRequests/1002", "other@x");
    EXPECT_FALSE(Accounts::areFriends(*accounts->withID(1001), *accounts->withID(1002))) << "by a greeting";
    accounts->befriend(1001, 1002);
    // Marks 1001 as present, since otherwise the list of friends online for 1002 would not contain
    // the account whose details are being checked.
    accounts->noteHere(1001, 2);
    self = "other@x";
    for (const char* call : {"playerInfo/1001", "users/1002/friendsonline"}) {
        const std::string told = ask(std::string("GET api/membership.ashx/") + call);
        // The display name has to be there, which shows that the answer is about 1001 at all;
        // without it the checks for absent details would also pass on an empty answer.
        EXPECT_THAT(told, AllOf(HasSubstr(accounts->withID(1001)->displayName), Not(HasSubstr("dev@x")),
                                Not(HasSubstr(hash)), Not(HasSubstr("1990")), Not(HasSubstr("PlayNowMinPref"))))
            << call;
    }

    // Works on a copy, so the balance of 777 reaches the account through save(). After start() it
    // can come only from what was saved.
    Account account = *accounts->named("dev@x");
    account.balance = 777;
    accounts->save(account);
    start();
    EXPECT_THAT(ask(login, "", credentials("dev@x", "pw")), HasSubstr("<UserBalance>777</UserBalance>"));
    EXPECT_THAT(ask(login, "", credentials("dev@x", "other")), HasSubstr("Invalid Credentials"));
    // Registering a known name with another password is refused as a login would be, so nobody
    // takes over an account by registering it again.
    EXPECT_THAT(ask("POST api/membership.ashx/users/tl", "staff", user("dev@x", "other")),
                HasSubstr("Invalid Credentials"));
    // "00ff" is proper hex but not something the key can decrypt, so this reaches the check behind
    // the hex decoding.
    EXPECT_THAT(ask(login, "", "<Credentials><Username>00ff</Username></Credentials>"),
                HasSubstr("not a valid encrypted credentials"));
    // Covers the whole test: the user name must not be in any line the console received, whether
    // the call succeeded or failed.
    EXPECT_EQ(console.find("dev@x"), std::string::npos);
}

// Names from the social network get a suffix, so "77" is stored as "77_fb" and cannot meet a guest
// called "77". Their login also succeeds with another password than the one registered, while the
// same name is unknown to the guests' login.
TEST_F(CommunityServerTest, SocialPlayersHaveNamesOfTheirOwn) {
    EXPECT_THAT(ask("POST api/membership.ashx/users/fb", "staff", user("77", "pw")),
                AllOf(HasSubstr(">77_fb<"), HasSubstr("<DisplayName>Ann &amp; Bö</DisplayName>")));
    EXPECT_THAT(ask("POST api/membership.ashx/login/fb", "", credentials("77", "other")), HasSubstr("PlayerInfo"));
    EXPECT_THAT(ask("POST api/membership.ashx/login/tl", "", credentials("77", "pw")), HasSubstr("User not exists"));
}

TEST_F(CommunityServerTest, AnswersItsCalls) {
    const std::string member = registered("dev@x");
    self = "dev@x";
    // The rows run in order against one server and each looks for a part of the answer. An account
    // can be asked for by number or by membership ID, and doubled or trailing slashes in the path
    // make no difference. Changing the turn preferences works when the call is made for staff and
    // is refused when made for the player; a range of 60 to 60 is accepted, one of 1 to 60 is not.
    const struct {
        std::string call, player, body, answer;
    } cases[] = {
        {"GET api/membership.ashx/playerInfo/1001", "", "", member},
        {"GET /api//membership.ashx/playerInfo/" + member + "/", "", "", "<UserID>1001</UserID>"},
        {"GET api/membership.ashx/playerInfo/5", "", "", "User not exists"},
        {"POST api/membership.ashx/playerinfo/1001", "staff",
         "<PlayerInfo><PlayNowMaxPref>60</PlayNowMaxPref><PlayNowMinPref>60</PlayNowMinPref></PlayerInfo>",
         "<PlayNowMaxPref>60</PlayNowMaxPref>"},
        {"POST api/membership.ashx/playerinfo/1001", "dev@x", "<PlayerInfo/>", "headers"},
        {"POST api/membership.ashx/playerinfo/1001", "staff",
         "<PlayerInfo><PlayNowMaxPref>60</PlayNowMaxPref><PlayNowMinPref>1</PlayNowMinPref></PlayerInfo>", "No turn"},
        {"GET api/membership.ashx/GetPlayerFutureSkill/" + member + "/40", "dev@x", "", "<NewRank>50</NewRank>"},
        {"GET api/membership.ashx/GetPlayerFutureSkill/" + member + "/40", "", "", "headers"},
        {"GET api/rooms.ashx/rooms/1/nocache", "dev@x", "", "<RoomID>1</RoomID>"},
        {"GET api/rooms.ashx/rooms/99", "dev@x", "", "Room not exists"},
        {"GET api/rooms.ashx/rooms.ashx/roomtheme/19", "", "", "<ID>19</ID>"},
        {"GET mobile/config/roomTypes_AndNew.xml", "", "", "<gamePrice>10</gamePrice>"},
        {"GET uddi/UDDI.xml?version=0.1234567", "", "", "address=\"http://127.0.0.1:80\""},
        {"GET friend/1002", "", "", "url=tilvora:1002"},  // asked by a browser
    };
    for (const auto& c : cases) EXPECT_THAT(ask(c.call, c.player, c.body), HasSubstr(c.answer)) << c.call;

    // Emptied so that the comparison below sees the line of this one call and nothing earlier.
    console.clear();
    EXPECT_EQ(ask("GET api/site.ashx/News/device-7?token=8"), "");
    EXPECT_TRUE(reply.isOk());
    // A call the server does not know still succeeds with an empty body, and the console names it
    // without the device and the token that followed in the address.
    EXPECT_EQ(console, "api/site.ashx/News: nothing, nobody knows it yet\n");
}

// Plays through the calls around a new player. The rows depend on each other: a letter can be
// activated once, the daily bonus is too early after it was collected, and a service pays its
// reward a single time. Moving or removing a row changes what later ones should expect.
TEST_F(CommunityServerTest, ANewPlayerFindsAWorldWithGifts) {
    registered("dev@x");
    self = "dev@x";
    // Builds the body of a purchase. The transaction decides whether it counts: "a" is credited in
    // one store and then refused as already credited in the other, while "b" goes through.
    const auto product = [](const std::string& root, const std::string& id, const std::string& transaction) {
        return "<" + root + "><userID>1001</userID><productID>" + id + "</productID><transactionId>" + transaction +
               "</transactionId></" + root + ">";
    };
    const std::string member = "dev@x", staff = "staff", time = "<TimerGiftData><UserID>1001</UserID><PlayTime>";
    const struct {
        std::string call, player, body, answer;
    } cases[] = {
        {"GET users/1001/friendsonline/", "", "", "<FriendList"},
        {"POST users/1001/friends", staff, "<Friendship><FriendshipState>Approved</FriendshipState></Friendship>",
         "Approved"},
        {"GET userRequests/1001", member, "", "<Amt>15</Amt>"},
        {"GET userrequestupdate/1001/1/activated", member, "", "<Status>activated</Status>"},
        {"GET userrequestupdate/1001/1/activated", member, "", "No such request"},
        {"POST userrequestscreate", member,
         "<UserRequestFriends><UserID>1001</UserID><RSV_ID>98</RSV_ID></UserRequestFriends>", ""},
        {"POST userrequestscreatebyuserid", member, "<UserRequestFriendByUserID/>", ""},
        {"GET usergiftcampaign/1001/tn", "", "", "<WinRoom_1>2</WinRoom_1>"},
        {"GET giveusercampaignprize/1001/500/tn", "", "", "<IsWinner>false</IsWinner>"},
        {"GET ActiveFeatures", "", "", "<ID>11</ID>"},
        {"GET popupuseroffer/1001/mb/us/home/ios", member, "", "<PopupID>-1</PopupID>"},
        {"GET popupuseroffer/1001/mb/us/gameLost_21/ios", member, "", "<PopupID>21</PopupID>"},
        {"GET popupuseroffer/1001/mb/us/gameLost_20", member, "", "<PopupID>20</PopupID>"},
        {"POST MobileSaveTrigger/1001/9", member, "<MobileTrigger/>", ""},
        {"GET userdailybonus/1001", member, "", "amount=\"25\""},
        {"GET collectdailybonus/1001", member, "", "USRC_OK"},
        {"GET userdailybonus/1001", member, "", "<TimerToNextDailyBonus>11"},
        {"GET collectdailybonus/1001", member, "", "USRC_TOO_EARLY"},
        {"GET CheckUserService/1001/FbConnect/true", member, "", "<result>true</result>"},
        {"GET CheckUserService/1001/FbConnect/true", member, "", "<result>false</result>"},  // once
        {"POST TimerGift_SetData", staff, time + "999</PlayTime></TimerGiftData>", "<PlayTime>0</PlayTime>"},
        {"POST TimerGift_SetData", staff, time + "3</PlayTime></TimerGiftData>", "<PlayTime>3</PlayTime>"},
        {"POST TimerGift_Collect", staff, time + "999</PlayTime></TimerGiftData>", "<Result>false</Result>"},
        {"GET products", "", "", "<ProductID>71</ProductID>"},
        {"GET users/1001/products", "", "", "<UserProductList"},
        {"POST products", member, "<UserProduct><ProductID>71</ProductID></UserProduct>", "UserBalance="},
        {"GET androidProducts/US/", "", "", "package_005"},
        {"GET iosProducts/US/", "", "", "mobile_offer_100"},
        {"POST Android_BuyProduct", staff, product("Android_Product", "package_001", "a"), "<Credits>100</Credits>"},
        {"POST ios_BuyProduct", staff, product("ios_Product", "package_001", "b"), "<ios_Product_Credits>"},
        {"POST ios_BuyProduct", staff, product("ios_Product", "package_001", "a"), "Already credited"},
        {"POST TestMessage", staff, "<TestMessage/>", ""},
        {"POST MobileUserData/1001", staff, "<MobileUserData/>", ""},
        {"POST mobileinit", staff, "<MobileUserData/>", "<CountryCode>US</CountryCode>"},
        {"POST UpdateAppNotification", staff, "<AppNotificationsResponse/>", ""},
    };
    for (const auto& c : cases) {
        // Puts the common part of the path behind the method, so "GET products" is sent as "GET
        // api/membership.ashx/products".
        const size_t name = c.call.find(' ') + 1;
        const std::string answer =
            ask(c.call.substr(0, name) + "api/membership.ashx/" + c.call.substr(name), c.player, c.body);
        EXPECT_THAT(answer, HasSubstr(c.answer)) << c.call;
        // An empty expectation is contained in every answer, so the check above says nothing for
        // such rows. This one demands that an answer is empty exactly where the table says so.
        EXPECT_EQ(answer.empty(), c.answer.empty()) << c.call;
    }
    // A call without a handler also gives an empty answer, which would satisfy the rows that
    // expect none; the console tells the two apart.
    EXPECT_THAT(console, Not(HasSubstr("nobody knows")));
}

/// Clients take a bonus of more than 20 coins for that of a new player.
TEST_F(CommunityServerTest, OnlyTheFirstDailyBonusIsThatOfANewPlayer) {
    registered("dev@x");
    self = "dev@x";
    // One round for each day. The restart at its beginning shows that the server learns from the
    // saved account, not from memory, whether the first bonus was taken.
    for (const char* coins : {"25", "20", "20"}) {
        start();
        EXPECT_THAT(ask("GET api/membership.ashx/userdailybonus/1001", "dev@x"),
                    HasSubstr("amount=\"" + std::string(coins) + "\""));
        // Taken before collecting, so the balance has to grow by exactly the amount announced: 25
        // on the first day and 20 on the next two.
        const int before = accounts->withID(1001)->balance;
        EXPECT_THAT(ask("GET api/membership.ashx/collectdailybonus/1001", "dev@x"),
                    HasSubstr("<DailyBonusAmount>" + std::string(coins)));
        EXPECT_EQ(accounts->withID(1001)->balance, before + toInt(coins));
        // Lets a full day pass, so the next bonus is due when the following round asks for it.
        platform.clock().advance(24 * 60 * 60);
    }
}

// A second player tries each call on the account of the first, once under his own name and once as
// staff. Every attempt must be refused and must leave the account as it was.
TEST_F(CommunityServerTest, NobodyReadsOrChangesWhatIsAnothers) {
    const std::string member = registered("dev@x");
    registered("thief@x");
    // The letters are read once before the state is taken, so that anything a first reading sets
    // off is already part of it and is not mistaken for a change by the thief.
    ask("GET api/membership.ashx/userRequests/1001", "dev@x");
    // Collects what the calls below could alter. The tuple holds copies, so an earlier state does
    // not change along with the account it was taken from.
    const auto state = [&] {
        const Account& victim = *accounts->withID(1001);
        return std::tuple(victim.balance, victim.nextBonus, victim.longestTurn, victim.counters, victim.friends,
                          accounts->isOnline(1001), ask("GET api/membership.ashx/userRequests/1001", "dev@x"));
    };
    const auto before = state();
    const std::string times =
        "<PlayerInfo><PlayNowMaxPref>30</PlayNowMaxPref><PlayNowMinPref>30</PlayNowMinPref>"
        "</PlayerInfo>";
    const struct {
        std::string call, body;
    } cases[] = {{"GET userRequests/1001", ""},
                 {"GET userrequestupdate/1001/1/activated", ""},
                 {"GET userdailybonus/1001", ""},
                 {"GET collectdailybonus/1001", ""},
                 {"GET CheckUserService/1001/FbConnect/true", ""},
                 {"GET usergiftcampaign/1001/tn", ""},
                 {"GET giveusercampaignprize/1001/6842/tn", ""},
                 {"GET popupuseroffer/1001/mb/us/home/ios", ""},
                 {"GET users/1001/friendsonline", ""},
                 {"GET GetPlayerFutureSkill/" + member + "/40", ""},
                 {"GET CreateDefaultRoom/1001/1,12", ""},
                 {"GET KeepAlive/1001/1/2/device", ""},
                 {"GET deleteuser/1001", ""},
                 {"POST playerinfo/1001", times},
                 {"POST users/1001/friends", "<Friendship><Requestor Id=\"1002\"/></Friendship>"},
                 {"POST MobileSaveTrigger/1001/9", "<MobileTrigger/>"},
                 {"POST userrequestscreate", "<Request><UserID>1001</UserID><RSV_ID>98</RSV_ID></Request>"}};
    for (const auto& c : cases) {
        const size_t name = c.call.find(' ') + 1;
        const std::string call = c.call.substr(0, name) + "api/membership.ashx/" + c.call.substr(name);
        // The header about the caller says "thief@x" in both rounds; only the player the call is
        // made for changes. Claiming to act for staff must not open another player's account.
        for (const char* shown : {"thief@x", "staff"}) {
            self = "thief@x";
            EXPECT_THAT(ask(call, shown, c.body), AnyOf(HasSubstr("Not your account"), HasSubstr("headers"))) << c.call;
            // state() asks for the victim's letters through ask() too, and with the thief still
            // set as the caller that request would be refused and look like a change.
            self.clear();
        }
        EXPECT_TRUE(state() == before) << c.call;
    }
    self = "thief@x";
    // Here the thief agrees to a friendship on his own account, which he may do. That makes 1001 a
    // friend from the side of 1002, while the friends stored with 1001 stay as they were.
    ask("POST api/membership.ashx/users/1002/friends", "staff", "<Friendship><Requestor Id=\"1001\"/></Friendship>");
    self.clear();
    EXPECT_TRUE(Accounts::areFriends(*accounts->withID(1002), *accounts->withID(1001)));
    EXPECT_TRUE(state() == before) << "nobody agrees for another player";
}

// Shows that amount, status and sender in a request do not decide what a letter brings, and that
// repeating a request does not multiply the gifts. Two guests, 1001 and 1002, are compared with
// the social player 1003.
TEST_F(CommunityServerTest, LettersBringWhatTheServiceGivesAndNoMore) {
    registered("dev@x");
    registered("thief@x");
    ask("POST api/membership.ashx/users/fb", "staff", user("77", "pw"));
    // Always sends for 1002, whatever the body claims about the sender. The suffix picks between
    // the two calls that create letters.
    const auto send = [&](const std::string& call, const std::string& rest) {
        ask("POST api/membership.ashx/userrequestscreate" + call, "thief@x", "<Request>" + rest + "</Request>");
    };
    // Reads the letters as their owner and writes each as kind and amount, so a letter of kind 153
    // over 15 coins becomes "153:15 ". A comparison thus also covers number and order.
    const auto inbox = [&](int id) {
        std::string letters;
        // Held in a variable of its own, because the loop walks over children that belong to the
        // parsed document.
        const auto list =
            parseXml(ask("GET api/membership.ashx/userRequests/" + toText(id), accounts->withID(id)->userName));
        for (const Xml& letter : list->children("UserRequest"))
            letters += letter.child("RSV_ID").text() + ":" + letter.child("Amt").text() + " ";
        return letters;
    };
    EXPECT_EQ(inbox(1001), "153:15 153:5 ") << "no boosters for guests, and nothing of a lottery";
    EXPECT_EQ(inbox(1003), "153:15 98:0 98:0 ");
    // An amount below zero and a finished status, neither of which may find its way into a letter.
    const std::string coins = "<RSV_ID>153</RSV_ID><Amount>-400</Amount><Status>given</Status>";
    send("", "<UserID>0</UserID><FBFriendsList>1001</FBFriendsList>" + coins);
    send("", "<UserID>1002</UserID><FBFriendsList>1001</FBFriendsList>" + coins);
    EXPECT_EQ(inbox(1001), "153:15 153:5 ");
    // Nine rounds over two days: the clock moves after the letters of the fifth were sent, which
    // leaves four rounds for the second day. The list names 1003 twice, so doubled recipients are
    // tried as well.
    for (int times = 0; times < 9; ++times) {
        send("byuserid", "<UserID>7950</UserID><FriendUserID>1001</FriendUserID>" + coins);
        send("", "<UserID>1002</UserID><FBFriendsList>1003,1003,</FBFriendsList><RSV_ID>152</RSV_ID>");
        if (times == 4) platform.clock().advance(24 * 60 * 60);
        // Tries every number a letter could have by now; those that do not exist or were used
        // already are simply refused.
        for (int letter = 1; letter < 20; ++letter)
            ask("GET api/membership.ashx/userrequestupdate/1003/" + toText(letter) + "/activated", "77_fb");
    }
    // Nine requests have added a single letter, and its 19 coins are the server's choice, not the
    // -400 that was asked for.
    EXPECT_EQ(inbox(1001), "153:15 153:5 153:19 ");
    EXPECT_EQ(accounts->withID(1003)->lottery, 1 + 3) << "two letters of the first day were the greeting";
}

TEST_F(CommunityServerTest, GuestsGetCoinsInPlaceOfBoostersAndTickets) {
    registered("dev@x");
    ask("POST api/membership.ashx/users/fb", "staff", user("77", "pw"));
    // Calls for the player and gives the coins gained, followed by the boosters and lottery
    // tickets the account now has. The first of these is a difference because new accounts already
    // hold coins.
    const auto prize = [&](const std::string& player, const char* call) {
        self = player;
        // A copy, since the call changes the account and the old balance is needed afterwards.
        const Account before = *accounts->named(player);
        ask("GET api/membership.ashx/" + replaceFirst(call, "ID", toText(before.id)), player);
        const Account& after = *accounts->named(player);
        return std::tuple(after.balance - before.balance, after.boosters, after.lottery);
    };
    // The same prize for both kinds of player: 15 coins for the guest, three boosters and no coins
    // for the social player.
    EXPECT_EQ(prize("dev@x", "giveusercampaignprize/ID/6842/tn"), std::tuple(15, 0, 0));
    EXPECT_EQ(prize("77_fb", "giveusercampaignprize/ID/6842/tn"), std::tuple(0, 3, 0));
    self = "dev@x";
    for (const char* call : {"GET usergiftcampaign/1001/tn", "POST TimerGift_SetData"}) {
        const std::string told = ask(replaceFirst(call, " ", " api/membership.ashx/"), "staff", "<TimerGiftData/>");
        // The fields must still be present, but no element whose name begins with Booster or
        // Lottery may have a value that starts with 1 to 9. So a 0 passes, and a 3 or a 10 does
        // not.
        EXPECT_THAT(told,
                    AllOf(HasSubstr("Lottery"), Not(testing::ContainsRegex("<(Booster|Lottery)[A-Za-z]*>[1-9]"))));
    }
}

/// Clients know them by their ids: of two with the same, one could not be collected.
TEST_F(CommunityServerTest, AMissionThatWasDoneOftenMeetsNoOther) {
    registered("ann@x");
    Account ann = *accounts->named("ann@x");
    // A high count, so that the missions offered are those of somebody who has finished this one
    // many times.
    ann.counters["Round_500"] = 200;
    accounts->save(ann);
    std::set<std::string> ids;
    const auto missions = parseXml(ask("GET api/membership.ashx/usergiftcampaign/1001/tn", "ann@x"));
    // insert() reports false for an id that is already in the set, which names the first
    // duplicate.
    for (const Xml& mission : missions->children("Campaign"))
        EXPECT_TRUE(ids.insert(mission.attribute("CampaignID")).second) << mission.attribute("CampaignID");
    // Without any missions the loop would check nothing and the test would pass.
    EXPECT_FALSE(ids.empty());
}

TEST_F(CommunityServerTest, LargeRequestsAreForgottenSooner) {
    // Twenty bodies of 1 MiB each. Between four and eight of the requests may remain in the
    // server's memory, so it forgets by size but still keeps the latest for inspection.
    for (int calls = 0; calls < 20; ++calls) ask("POST x", "", std::string(1 << 20, ' '));
    EXPECT_LE(server->heard().size(), 8u);
    EXPECT_GE(server->heard().size(), 4u);
}

TEST_F(CommunityServerTest, APlayerWhoFallsSilentIsAway) {
    registered("dev@x");
    self = "dev@x";
    // Asks through the server, which also shows that reading one's own info is no sign of life:
    // the question after 190 seconds does not keep the player online for the 20 that follow.
    const auto isOnline = [&] {
        return ask("GET api/membership.ashx/playerInfo/1001").find("<IsOnline>true") != std::string::npos;
    };
    EXPECT_FALSE(isOnline());
    EXPECT_EQ(ask("GET api/membership.ashx/KeepAlive/1001/1/-3/phone"), "");
    EXPECT_EQ(ask("GET api/membership.ashx/KeepAlive/1001/1/2/desktop"), "");
    EXPECT_EQ(accounts->presence(1001), Accounts::WAITS_FOR_FRIENDS) << "though another device was left at home";
    // The limit lies between these two steps: about 190 seconds after the last KeepAlive the
    // player still counts as online, about 210 seconds after it no longer.
    platform.clock().advance(190);
    EXPECT_TRUE(isOnline());
    platform.clock().advance(20);
    EXPECT_FALSE(isOnline());
    ask("GET api/membership.ashx/deleteuser/1001");
    registered("other@x");
    EXPECT_EQ(accounts->named("other@x")->id, 1002);  // nobody inherits a number
}

// Goes from the rooms a new account receives to a change by a stranger, which is refused, and one
// by the owner, of which the name and the extra data are taken but not everything else.
TEST_F(CommunityServerTest, OnlyTheOwnerChangesARoom) {
    const std::string member = registered("dev@x");
    registered("other@x");
    // A copy, so the room numbers stay usable across the restart further down, which replaces the
    // accounts.
    const Account owner = *accounts->named("dev@x");
    EXPECT_THAT(ask("GET api/membership.ashx/CreateDefaultRoom/1001/1,12", "dev@x"),
                HasSubstr(toText(owner.roomID) + "," + toText(owner.practiceRoomID)));
    EXPECT_EQ(rooms->find(owner.roomID)->owner, member);
    EXPECT_THAT(rooms->find(owner.practiceRoomID)->owner, HasSubstr("00000000"));

    // The traps are values an owner may send but not set: the room must keep turns of 60 seconds
    // and category 1 although the request says 1 and 10.
    const std::string extra = "<RoomExData><a b=\"1\" /></RoomExData>", traps =
                                                                            "<TurnTimeOut>1</TurnTimeOut>"
                                                                            "<RoomCategoryID>10</RoomCategoryID>";
    const std::string room =
        "<Room><RoomID>" + toText(owner.roomID) + "</RoomID><RoomName>Ours</RoomName>" + traps + extra + "</Room>";
    EXPECT_THAT(ask("POST api/rooms.ashx/rooms/", "other@x", room), HasSubstr("Not the owner"));
    EXPECT_THAT(ask("POST api/rooms.ashx/rooms/", "dev@x", room), HasSubstr("<RoomName>Ours"));
    // Restarts before reading, so the extra data and the owner have to come from what was saved.
    start();
    EXPECT_THAT(ask("GET api/rooms.ashx/rooms/" + toText(owner.roomID), "dev@x"), HasSubstr("<a b=\"1\" />"));
    EXPECT_EQ(rooms->find(owner.roomID)->owner, member);
    EXPECT_EQ(rooms->find(owner.roomID)->turnSeconds, 60) << "nobody can play a turn of a second";
    EXPECT_EQ(rooms->find(owner.roomID)->category, 1);
}

// The counterpart to the test above: a room opened with 90 seconds keeps them over a restart, and
// when its owner sends it back unchanged they are not reset to the usual 60.
TEST_F(CommunityServerTest, ARoomKeepsItsOwnTurns) {
    const std::string member = registered("dev@x");
    HostedRoom room = rooms->open(1, 90);
    room.owner = member;
    rooms->save(room);
    start();
    EXPECT_EQ(rooms->find(room.id)->turnSeconds, 90);
    ask("POST api/rooms.ashx/rooms/", "dev@x", writeRoom(room).write());
    EXPECT_EQ(rooms->find(room.id)->turnSeconds, 90) << "the owner has not changed them";
}

/// Clients keep them.
TEST_F(CommunityServerTest, PackagesHaveNumbersOfTheirOwn) {
    std::set<int> numbers;
    for (const Package& package : packages()) EXPECT_TRUE(numbers.insert(package.id).second) << package.name;
    // Pins a few numbers, since being unique is not enough: adding or moving packages must not
    // give an existing one another number.
    const std::pair<const char*, int> known[] = {
        {"package_001_paymentcanceled_1", 13}, {"mobile_offer_100_paymentcanceled_2", 36}, {"no_ads1", 39}};
    for (const auto& [name, number] : known) EXPECT_EQ(packageNamed(name)->id, number);
}

TEST_F(CommunityServerTest, MishapsHappenOnce) {
    // One row for each way an answer can go wrong, with what the client should see. Cut off after
    // 100 bytes, the status 200 has arrived but the body is lost; cut off at 0, not even the
    // status is known. Text set to come before the body reaches the client untouched.
    const struct {
        Mishap mishap;
        HttpFailure failure;
        std::string body;
        int status;
        // Seconds until the outcome is there; 0 means that it is known by the time ask() returns.
        double after;
    } cases[] = {
        {{.body = "<Mine/>"}, HttpFailure::None, "<Mine/>", 200, 0},
        {{.body = "<Mine/>", .before = "\uFEFF"}, HttpFailure::None, "\uFEFF<Mine/>", 200, 0},
        {{.body = "x", .status = 503}, HttpFailure::None, "x", 503, 0},
        {{.body = "late", .delay = 5}, HttpFailure::None, "late", 200, 5},
        {{.cutAt = 100}, HttpFailure::BrokenOff, "", 200, 0},
        {{.cutAt = 0}, HttpFailure::BrokenOff, "", 0, 0},
        {{.isSilent = true}, HttpFailure::Silent, "", 0, 30},
    };
    for (const auto& c : cases) {
        server->mishap("serverpkey", c.mishap);
        ask("GET api/site.ashx/serverpkey");
        if (c.after > 0) {
            // Nothing may have arrived yet. The clock then moves on by the whole delay, after
            // which the late answer or the failure for silence must be there.
            EXPECT_EQ(reply.status, 0);
            platform.clock().advance(c.after);
        }
        EXPECT_EQ(reply.failure, c.failure);
        EXPECT_EQ(reply.body, c.body);
        EXPECT_EQ(reply.status, c.status);
        // The same call again, now without a mishap: the first one has used it up, and a broken
        // connection does not hinder the next request.
        EXPECT_THAT(ask("GET api/site.ashx/serverpkey"), HasSubstr("PKey"));
    }
}

TEST_F(CommunityServerTest, AConnectionStaysUntilItsClientGoesOrForgetsIt) {
    struct Talker : Owner {
        // Counts the pieces of data that begin with a successful status line; the comparison gives
        // 0 or 1 to add.
        void onData(std::string_view bytes) { answers += bytes.starts_with("HTTP/1.1 200"); }
        Socket socket{this, {.data = &Talker::onData}};
        int answers = 0;
    };
    // Kept apart because the empty line ends a request; a further header can be put between the
    // two.
    const std::string request = "GET /here HTTP/1.1\r\n", end = "\r\n";
    const struct {
        std::string bytes;
        int answers;
        bool stays;
    } cases[] = {{"", 0, true},
                 {request + end, 1, true},
                 {request + "Connection: Close\r\n" + end, 1, false},
                 {request + end + request + end, 1, false}};  // the second did not wait
    // Each row runs over 30 seconds. Whatever connection remains after 10 gets another request and
    // must still be open at 20, so the wait starts anew with each request; at 30, after 20 seconds
    // of silence, it is closed.
    for (const auto& c : cases) {
        Talker talker;
        talker.socket.connect("a", port);
        // Lets the connection come about before anything is written to it.
        platform.clock().advance(0);
        talker.socket.write(c.bytes);
        platform.clock().advance(10);
        EXPECT_EQ(talker.answers, c.answers) << c.bytes;
        EXPECT_EQ(talker.socket.isConnected(), c.stays) << c.bytes;
        if (c.stays) talker.socket.write(request + end);
        platform.clock().advance(10);
        // `stays` counts as 1 here: a connection that was kept has answered one request more, so
        // the second row expects 2 and the third still 1.
        EXPECT_EQ(talker.answers, c.answers + c.stays) << c.bytes;
        EXPECT_EQ(talker.socket.isConnected(), c.stays) << c.bytes;
        platform.clock().advance(10);
        EXPECT_FALSE(talker.socket.isConnected()) << c.bytes;
    }
}

// Closing one listener refuses new calls on its port but leaves the server running for the other.
// The request arriving there is recorded by its path alone, without host and port.
TEST_F(CommunityServerTest, OnePortServesOnWhenTheOtherCloses) {
    first.reset();
    ask("GET here");
    EXPECT_EQ(reply.failure, HttpFailure::NotConnected);
    port = 81;
    EXPECT_THAT(ask("GET api/site.ashx/serverpkey"), HasSubstr("PKey"));
    EXPECT_EQ(server->heard().back().address, "/api/site.ashx/serverpkey");
}

}  // namespace
}  // namespace tilvora::localserver
