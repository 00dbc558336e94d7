#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/protocol/GameResult.h"

namespace tilvora {

struct MethodObject;

/// A wait in seconds (of a session, minutes): from 0 to 86,400, whatever was sent.
struct Wait {
    int32_t length = 0;
    operator int() const { return length; }  // NOLINT: a wait is a number with limits
};

/// Whatever the game server tells. A message brings news of one or more subjects, each a part here: a player who leaves
/// may pass the turn on, and a turn may end the game. What a message does not bring is empty, 0 or false.
struct ServerMessage {
    using List = std::vector<std::string>;

    std::string methodName;
    bool isRefused = false;  // the answer to a wish that was not granted
    struct Refusal {
        int32_t code = 0;  // see Refusal.h
        std::string text;  // the token of another game that is open
    } refusal;

    /// The player of the new session, or the one who moved, drew or reshuffled.
    std::string playerID;

    /// "Login": the new session, and those that the player has left open, side by side. "Logout": which one ended.
    struct Session {
        std::string token;
        Wait minutes;  // without a word from us, then it ends
        List openTokens, openRooms;
        std::string switchToToken;

        /// That session is at a table. Others are listed with the room "-1", or with none.
        bool hasRoom(std::string_view token) const;
    } session;

    /// "JoinRoom" and "JoinTable": who came.
    struct Arrival {
        std::string playerID, membershipID, roomID;
        int32_t seat = 0;  // from 1; 0 is none
    } arrival;

    /// "JoinGame": who wants to play, and when the game begins. A game's result may tell when the next one does.
    struct Countdown {
        std::string playerID;
        Wait seconds, levelSeconds;
    } countdown;

    /// "LeaveGame", "LeaveTable", "LeaveRoom", "Logout", "TimerExpiration": who is gone, and how far.
    struct Departure {
        std::string fromGame, fromTable, fromRoom;  // the player's id
        bool isForced = false;                      // by the server
    } departure;

    /// The players at the table, side by side. Views name them by seat, turns and new games by id.
    struct Players {
        List seats, ids, memberships;
        List haveJoined, arePlaying;  // "true" or "false"
        List tiles;                   // how many; -1 without a game
    } players;

    struct Table {
        std::string status;  // see GameStatus; "" without a game
        Wait secondsLeft;    // of the turn, or until the game begins
        int32_t gameID = 0;
        int32_t access = 0;
        std::string sets;   // what lay on the table when the turn began
        std::string moves;  // since then; also "MoveTile"
        int32_t pool = 0;   // tiles in it
    } table;

    /// The player's own tiles; others are never told.
    struct Rack {
        std::string tiles;   // after a turn, in no order
        std::string places;  // "GetTableView" and "ReShuffleMessage": each with its place
        std::string drawn;
    } rack;

    struct Turn {
        std::string nextPlayerID;
        Wait secondsAdded;  // the turn begins that much later
        Wait seconds;       // "StartNewGame": how long each turn takes
    } turn;

    /// A turn that ended badly.
    struct Penalty {
        std::string skippedPlayerID;  // "TimerExpiration"
        std::string refusedPlayerID;  // "Meld"
        std::string tiles;            // for the player alone
        int32_t count = 0;            // for all
    } penalty;

    /// The end of a game: who played, with which scores, and who gets coins.
    GameResult result;
    bool isGameOver() const { return !result.scores.empty(); }

    /// "PublishToClients": what another client says to all. The sender is who the server says.
    struct Echo {
        std::string kind;  // see EchoName
        std::string senderMembershipID;
        std::string text;  // the numbers of its letters
    } echo;

    /// "FindNextTurn": the turn that the server would play, as the texts that we are to send.
    List ownTurn;

    int32_t newAccess = 0;  // "ChangeRoomAccessPermission"
    std::string routerUrl;  // "AdminReconnect"
};

/// The client's door.
ServerMessage readServerMessage(const MethodObject& method);
/// The server's. Empty fields stay away.
MethodObject writeServerMessage(const ServerMessage& message);

}  // namespace tilvora
