#pragma once

#include <string_view>

namespace tilvora {

/// One kind of call to the community service. "{0}" and "{1}" in its path stand for what is asked about.
struct RestCall {
    /// What it shows: the service's account, and that with the player or the account itself for whom it is made.
    enum Shows { Token, Player, Service };

    std::string_view name;
    std::string_view method;
    std::string_view path;
    Shows shows = Token;
    std::string_view reply = {};  // its root element; without one nobody reads it
};

namespace RestCalls {

constexpr RestCall SERVER_PKEY{"getServerPKey", "GET", "api/site.ashx/serverpkey", RestCall::Token, "PKey"};
constexpr RestCall LOGIN{"login", "POST", "api/membership.ashx/login/{0}", RestCall::Token, "PlayerInfo"};
constexpr RestCall CREATE_USER{"createNewUser", "POST", "api/membership.ashx/users/{0}", RestCall::Service,
                               "PlayerInfo"};
constexpr RestCall USER_DATA{"getUserData", "GET", "api/membership.ashx/playerInfo/{0}", RestCall::Token, "PlayerInfo"};
constexpr RestCall SET_USER{"setUser", "POST", "api/membership.ashx/playerinfo/{0}", RestCall::Service};
constexpr RestCall FUTURE_SKILL{"checkFutureSkill", "GET", "api/membership.ashx/GetPlayerFutureSkill/{0}/{1}",
                                RestCall::Player, "ArrayOfPlayerSkillRank"};
constexpr RestCall FRIENDS_ONLINE{"getFriendsOnline", "GET", "api/membership.ashx/users/{0}/friendsonline/",
                                  RestCall::Token, "FriendList"};
constexpr RestCall KEEP_ALIVE{"keepAlive", "GET", "api/membership.ashx/KeepAlive/{0}/1/{1}/{2}"};
constexpr RestCall DELETE_ACCOUNT{"deleteAccount", "GET", "api/membership.ashx/deleteuser/{0}"};
constexpr RestCall OWN_ROOMS{"getSelfUserRooms", "GET", "api/membership.ashx/CreateDefaultRoom/{0}/1,12",
                             RestCall::Player, "RoomIDs"};
constexpr RestCall ROOM{"getUserRoom", "GET", "api/rooms.ashx/rooms/{0}", RestCall::Player, "Room"};
constexpr RestCall ROOM_UNCACHED{"getUserRoom", "GET", "api/rooms.ashx/rooms/{0}/nocache", RestCall::Player, "Room"};
constexpr RestCall ROOM_THEME{"getRoomTheme", "GET", "api/rooms.ashx/rooms.ashx/roomtheme/{0}", RestCall::Token,
                              "RoomTheme"};
constexpr RestCall SET_ROOM{"setUserRoom", "POST", "api/rooms.ashx/rooms/", RestCall::Player, "Room"};

}  // namespace RestCalls

}  // namespace tilvora
