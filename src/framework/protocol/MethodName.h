#pragma once

#include <string_view>

namespace tilvora {

/// The game channel's vocabulary. A request is answered under its own name.
namespace MethodName {

// Requests, answered by the server; most answers go to everybody in the room.
constexpr std::string_view LOGIN = "Login";
constexpr std::string_view LOGOUT = "Logout";
constexpr std::string_view JOIN_ROOM = "JoinRoom";
constexpr std::string_view GET_TABLE_VIEW = "GetTableView";
constexpr std::string_view LEAVE_ROOM = "LeaveRoom";
constexpr std::string_view JOIN_GAME = "JoinGame";
constexpr std::string_view LEAVE_GAME = "LeaveGame";
constexpr std::string_view JOIN_TABLE = "JoinTable";
constexpr std::string_view LEAVE_TABLE = "LeaveTable";
constexpr std::string_view PUBLISH_TO_CLIENTS_MESSAGE = "PublishToClients";
constexpr std::string_view KEEP_ALIVE = "KeepAlive";
constexpr std::string_view CHANGE_ROOM_ACCESS_PERMISSION = "ChangeRoomAccessPermission";
constexpr std::string_view SEND_A_GIFT = "SendAGift";
constexpr std::string_view RESHUFFLE = "ReShuffleMessage";
constexpr std::string_view FIND_NEXT_TURN = "FindNextTurn";
constexpr std::string_view START_ROBOT = "StartTilvoraRobot";
constexpr std::string_view TILES_MOVE = "MoveTile";
constexpr std::string_view GET_TILE_FROM_POOL = "GetTileFromPool";
constexpr std::string_view MELD = "Meld";

// Only the server sends these.
constexpr std::string_view START_NEW_GAME = "StartNewGame";
constexpr std::string_view TIMER_EXPIRATION = "TimerExpiration";
constexpr std::string_view ADMIN_RECONNECT = "AdminReconnect";

// The client makes these up when the channel fails; they never travel.
constexpr std::string_view HANDSHAKE_FAILED = "HandshakeFailed";
constexpr std::string_view CONNECTION_FAILED = "ConnectionFailed";
constexpr std::string_view WRONG_PATTERN = "WrongPattern";

// The sibling game's.
constexpr std::string_view START_DOMINO_ROBOT = "StartDominoRobot";
constexpr std::string_view GET_BONE = "GetBoneFromPool";
constexpr std::string_view START_NEW_LEVEL = "StartNewLevel";

/// Whether the message names the game type in its "mid"; the others carry "0".
bool isGameMethod(std::string_view name);

}  // namespace MethodName

}  // namespace tilvora
