#pragma once

#include <string_view>

namespace tilvora {

/// Names of the parameters that the client sends. Two are spelled as the server knows them, not as one would think.
namespace ParamName {

constexpr std::string_view RESULT = "Result";
constexpr std::string_view ERROR_CODE = "ErrorCode";
constexpr std::string_view MEMBERSHIP_ID = "MembershipID";
constexpr std::string_view MD5 = "MembershipIDMD5";
constexpr std::string_view GAME_LOGIC_TOKEN = "GLToken";
constexpr std::string_view ROOM_ID = "RoomID";
constexpr std::string_view FOLLOW_MEM_ID = "FollowPlayerMembershipID";
constexpr std::string_view ROOM_LAST_UPDATE = "RoomLastUpdate";
constexpr std::string_view SEAT_NUMBER = "SeatNumber";
constexpr std::string_view ROBOT_MEMBERSHIP = "RobotMembershipID";
constexpr std::string_view ROBOT_ROOM_ID = "RobotRoomNumber";
constexpr std::string_view ROBOT_SEAT_NUMBER = "RobotSeatNumber";
constexpr std::string_view ROBOT_LEVEL = "RobotLavel";
constexpr std::string_view MESSAGE = "Message";
constexpr std::string_view SEND_TO = "SendTo";
constexpr std::string_view USER_INFO_KEY = "UserInfoKey";
constexpr std::string_view NEW_ACCESS_PERMISSION = "NewAccessPermission";
constexpr std::string_view PRODUCT_ID = "ProductID";
constexpr std::string_view GAME_TYPE_ID = "GameTypeID";
constexpr std::string_view USE_ASYNC = "UseAsync";
constexpr std::string_view CATEGORY_ID = "CategoryID";
constexpr std::string_view FROM_SKILL = "FromSkill";
constexpr std::string_view TO_SKILL = "ToSkill";
constexpr std::string_view TABLE_SETS = "TableSets";
constexpr std::string_view TILE_MOVES = "TilesMove";
constexpr std::string_view CURRENT_PLAYER_RACK = "CurrentPlayerRack";
constexpr std::string_view ECHO_METHOD = "EchoMethod";

}  // namespace ParamName

/// What a "PublishToClients" message carries, in its "EchoMethod".
namespace EchoName {

constexpr std::string_view CHAT_MESSAGE = "ChatMessage";
constexpr std::string_view PUBLIC_CHAT = "PublicChat";
constexpr std::string_view FRIENDS_MEETING = "FriendsMeeting";

}  // namespace EchoName

/// Where a table stands. The client sets some itself and takes the others from a table view.
namespace GameStatus {

constexpr std::string_view NONE = "None";                             // no session yet, or reset
constexpr std::string_view LOGIN = "Login";                           // a Login reply was accepted
constexpr std::string_view SESSION_DETERMINED = "SessionDetermined";  // the session to use is known
constexpr std::string_view PROGRESS = "InProgress";                   // a game is running
constexpr std::string_view PENDING = "Pending";                       // a game is about to start
constexpr std::string_view NO_GAME = "NoGame";

}  // namespace GameStatus

}  // namespace tilvora
