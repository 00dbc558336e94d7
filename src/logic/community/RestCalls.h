/*
 * Describes the calls to the community service as constants that `RESTProtocol` reads to build a
 * request and judge its answer. Each `RestCall` says where the call goes, as whom it is made, and
 * which root element the answer must have. The helpers `pressed`, `own` and `named` take a call by
 * value and return a changed copy, so they can be nested and can derive one constant from another.
 * The number and order of the placeholders are a contract with the callers, who pass the parts by
 * position.
 */
#pragma once

#include <string_view>

namespace tilvora {

/// One kind of call to the community service. "{0}" and "{1}" in its path stand for what is asked about.
struct RestCall {
    /// Every call shows the game's own account at the service. Some also say for whom it acts: the player, or itself.
    enum Shows { Token, Player, Service };

    // The views don't own their text. A call on its way keeps a copy of this struct until it is
    // answered, so the text must live on, as literals do. The name shows up in reports.
    std::string_view name;
    std::string_view method;
    // Put after the service's address and a slash, so it begins without one.
    std::string_view path;
    Shows shows = Token;
    // It also decides what a status from 400 to 499 means: with a name here the call still counts
    // as answered, without one it counts as refused. An `Error` document is recognised in both
    // cases.
    std::string_view reply = {};       // its root element; without one the reply is not read
    // A document with either name is accepted. Left empty, it matches nothing.
    std::string_view otherReply = {};  // some answers have two names
    // Such a call goes to the configured fixed address, is tried just once, and does not move the
    // other calls when it fails.
    bool isAtFixedAddress = false;     // it does not follow when the service moves
    bool isPressed = false;            // a player has pressed something, and sees when the answer takes long
    // Adds the "Rest-Player" header, unless `shows` is `Player`, which names the player already.
    bool isOwn = false;                // about the player's own record: it says who asks, whatever else it shows
};

constexpr RestCall pressed(RestCall call) {
    call.isPressed = true;
    return call;
}

// Can be combined with `pressed` in either order, as each sets its own flag.
constexpr RestCall own(RestCall call) {
    call.isOwn = true;
    return call;
}

/// A call that is made for several purposes: reports tell them apart by this name.
constexpr RestCall named(std::string_view name, RestCall call) {
    call.name = name;
    return call;
}

namespace RestCalls {

// The values follow the order of the fields: name, method, path, shows, reply, other reply.
// Leaving one out in the middle would shift the rest.
constexpr RestCall SERVER_PKEY{"newUserPKey", "GET", "api/site.ashx/serverpkey", RestCall::Token, "PKey"};
constexpr RestCall LOGIN{"login", "POST", "api/membership.ashx/login/{0}", RestCall::Token, "PlayerInfo"};
constexpr RestCall CREATE_USER{"registerNewUser", "POST", "api/membership.ashx/users/{0}", RestCall::Service,
                               "PlayerInfo"};
constexpr RestCall USER_DATA =
    own({"UserInfoRequest", "GET", "api/membership.ashx/playerInfo/{0}", RestCall::Token, "PlayerInfo"});
// Path, reply and the `own` flag are those of `USER_DATA`; a wrong document is reported as
// "RestTypeErr_getSelfUserData" instead of "RestTypeErr_UserInfoRequest".
constexpr RestCall SELF_DATA = named("getSelfUserData", USER_DATA);
constexpr RestCall SELF_BALANCE = named("getSelfUserBalance", USER_DATA);
constexpr RestCall SELF_SKILL = named("getSelfUserSkillData", USER_DATA);
// Acts as the service's user, and through `own` also says which player it is about. With no reply
// named, a status below 400 is the sign of success.
constexpr RestCall SET_USER = own({"setUser", "POST", "api/membership.ashx/playerinfo/{0}", RestCall::Service});
constexpr RestCall FUTURE_SKILL{"checkFutureSkill", "GET", "api/membership.ashx/GetPlayerFutureSkill/{0}/{1}",
                                RestCall::Player, "ArrayOfPlayerSkillRank"};
// The list may come under either of two root names, so a reader must cope with both.
constexpr RestCall FRIENDS_ONLINE = own({"getFriendsOnline", "GET", "api/membership.ashx/users/{0}/friendsonline/",
                                         RestCall::Token, "FriendList", "MinUserList"});
constexpr RestCall REQUEST_FRIENDSHIP =
    own({"requestFriendship", "POST", "api/membership.ashx/users/{0}/friends", RestCall::Service, "Friendship"});
// Needs three parts; the "1" between the first and the second is fixed.
constexpr RestCall KEEP_ALIVE = own({"keepAlive", "GET", "api/membership.ashx/KeepAlive/{0}/1/{1}/{2}"});
constexpr RestCall DELETE_ACCOUNT = own({"deleteAccount", "GET", "api/membership.ashx/deleteuser/{0}"});
// The "1,12" is a fixed part of the path; the caller gives only the player.
constexpr RestCall OWN_ROOMS{"getSelfUserRooms", "GET", "api/membership.ashx/CreateDefaultRoom/{0}/1,12",
                             RestCall::Player, "RoomIDs"};
constexpr RestCall ROOM{"getUserRoom", "GET", "api/rooms.ashx/rooms/{0}", RestCall::Player, "Room"};
constexpr RestCall FRIENDS_ROOM = named("getUserRoom_pwf1", ROOM);
// Shares its name with `ROOM`, so reports by name don't tell the two apart, while the log of
// troubles, which gives the path, does.
constexpr RestCall ROOM_UNCACHED{"getUserRoom", "GET", "api/rooms.ashx/rooms/{0}/nocache", RestCall::Player, "Room"};
constexpr RestCall ROOM_THEME{"getRoomTheme", "GET", "api/rooms.ashx/rooms.ashx/roomtheme/{0}", RestCall::Token,
                              "RoomTheme"};
constexpr RestCall SET_ROOM{"setUserRoom", "POST", "api/rooms.ashx/rooms/", RestCall::Player, "Room"};
constexpr RestCall SET_FRIENDS_ROOM = named("setUserRoom_pwf1", SET_ROOM);

// What the service has for a player.
constexpr RestCall ACTIVE_FEATURES{"getActiveFeatures", "GET", "api/membership.ashx/ActiveFeatures", RestCall::Token,
                                   "ArrayOfFeature"};
constexpr RestCall USER_REQUESTS{"getUserRequestList", "GET", "api/membership.ashx/userRequests/{0}", RestCall::Player,
                                 "UserRequestList"};
// Three parts are needed in this order. As a pressed call it shows the wait sign when the answer
// takes long.
constexpr RestCall UPDATE_USER_REQUEST =
    pressed({"updateUserRequest", "GET", "api/membership.ashx/userrequestupdate/{0}/{1}/{2}", RestCall::Player,
             "UserRequest", "UserRequestFriends"});
// The path has no placeholders, so it also suits `tellUntilHeard`, which passes no parts. As no
// reply is named, a status from 400 on is a refusal, which that method takes as a reason to
// repeat.
constexpr RestCall CREATE_USER_REQUEST{"createUserRequest", "POST", "api/membership.ashx/userrequestscreate",
                                       RestCall::Player};
constexpr RestCall CREATE_USER_REQUEST_BY_ID{"createUserRequest", "POST",
                                             "api/membership.ashx/userrequestscreatebyuserid", RestCall::Player};
// "tn" names the site whose campaigns these are.
constexpr RestCall CAMPAIGNS =
    own({"getUserCampaign", "GET", "api/membership.ashx/usergiftcampaign/{0}/tn", RestCall::Token, "CampaignsData"});
// Both flags are set: the player sees the wait sign, and the header "Rest-Player" goes along,
// since `Token` alone names no player.
constexpr RestCall COLLECT_CAMPAIGN =
    own(pressed({"getCollectCampaign", "GET", "api/membership.ashx/giveusercampaignprize/{0}/{1}/tn", RestCall::Token,
                 "CampaignResult"}));
constexpr RestCall OFFER_POPUP{"getUserOfferPopup", "GET", "api/membership.ashx/popupuseroffer/{0}/mb/{1}/{2}/{3}",
                               RestCall::Player, "UserOfferPopup"};
constexpr RestCall OFFER_AFTER_CANCELED_PAYMENT = named("getUserOfferPopupOnlyCancel", OFFER_POPUP);
constexpr RestCall SAVE_TRIGGER{"saveMobileTrigger", "POST", "api/membership.ashx/MobileSaveTrigger/{0}/{1}",
                                RestCall::Player};
// Asking and collecting are two calls; only the collecting one is marked as pressed.
constexpr RestCall DAILY_BONUS{"checkDailyBonus", "GET", "api/membership.ashx/userdailybonus/{0}", RestCall::Player,
                               "DailyBonusData"};
constexpr RestCall COLLECT_DAILY_BONUS = pressed(
    {"collectDailyBonus", "GET", "api/membership.ashx/collectdailybonus/{0}", RestCall::Player, "DailyBonusCollected"});
// What is checked is fixed in the path, and only the player is filled in.
constexpr RestCall CONNECT_BONUS =
    pressed({"collectFbConnectBonus", "GET", "api/membership.ashx/CheckUserService/{0}/FbConnect/true",
             RestCall::Player, "CheckUserServiceResponseSerialized"});
// The path has no place for a player, so `own` matters here: without it the headers would name
// just the service's user.
constexpr RestCall TIMER_BONUS = own({"callTimerBonusData", "POST", "api/membership.ashx/TimerGift_SetData",
                                      RestCall::Service, "TimerBonus_UserDataPrizes"});
constexpr RestCall TIMER_BONUS_LADDER = named("init_callTimerBonusData", TIMER_BONUS);
constexpr RestCall COLLECT_TIMER_BONUS =
    own(pressed({"collectTimerBonusData", "POST", "api/membership.ashx/TimerGift_Collect", RestCall::Service,
                 "TimerGift_CollectResult"}));

// What can be bought, for coins and for money.
constexpr RestCall ALL_PRODUCTS{"AllProducts", "GET", "api/membership.ashx/products", RestCall::Token,
                                "UserProductList"};
// The same root element as for `ALL_PRODUCTS` and `BUY_PRODUCT`, so the name of the document
// doesn't tell which call it answers.
constexpr RestCall USER_PRODUCTS =
    own({"UserProductList", "GET", "api/membership.ashx/users/{0}/products", RestCall::Token, "UserProductList"});
constexpr RestCall BUY_PRODUCT{"BuyProduct", "POST", "api/membership.ashx/products", RestCall::Player,
                               "UserProductList"};
// The first part is joined directly to "Products": "x" and "7" give "xProducts/7/".
constexpr RestCall MOBILE_PRODUCTS{"getMobileProductsList", "GET", "api/membership.ashx/{0}Products/{1}/",
                                   RestCall::Token, "ArrayOfMobileProduct"};
// The whole last part of the path comes from the caller, and the answer may have either root name.
constexpr RestCall CONFIRM_PURCHASE{"confirmMobilePurchase",   "POST",
                                    "api/membership.ashx/{0}", RestCall::Service,
                                    "Android_Product_Credits", "ios_Product_Credits"};
constexpr RestCall TEST_MESSAGE{"sendTestMessageRequest", "POST", "api/membership.ashx/TestMessage", RestCall::Service};

// What the service knows of the device.
constexpr RestCall MOBILE_USER_DATA{"updateMobileUserRequest", "POST", "api/membership.ashx/MobileUserData/{0}",
                                    RestCall::Service};
// Written with field names because it sets the last flags and leaves out others between. At the
// fixed address it doesn't depend on where the shared base has moved.
constexpr RestCall MOBILE_INIT{.name = "mobileInit",
                               .method = "POST",
                               .path = "api/membership.ashx/mobileinit",
                               .shows = RestCall::Service,
                               .reply = "MobileInitData",
                               .isAtFixedAddress = true};
// No reply is named, so an answer without a document is no trouble here, unlike for `MOBILE_INIT`.
constexpr RestCall PUSH_NOTIFICATION{.name = "updatePushNotification",
                                     .method = "POST",
                                     .path = "api/membership.ashx/UpdateAppNotification",
                                     .shows = RestCall::Service,
                                     .isAtFixedAddress = true};

}  // namespace RestCalls

}  // namespace tilvora
