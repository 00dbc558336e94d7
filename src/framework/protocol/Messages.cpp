/*
 * Translates between the flat parameters of a `MethodObject` and the nested parts of a
 * `ServerMessage`. Tables tie parameter names to fields; `forEachPart` hands each part with its
 * table to a visitor, and the field's type picks the overload of `Reader` or `Writer` that
 * converts it. Both directions share the tables, so one new row is both read and written. The
 * method's name, the refusal flag and the numbered orders of `ownTurn` have no row; the two public
 * functions handle them.
 */
#include "framework/protocol/Messages.h"

#include <algorithm>
#include <variant>

#include "framework/protocol/MethodObject.h"
#include "framework/protocol/ParamName.h"

namespace tilvora {

namespace {

using Message = ServerMessage;
using List = ServerMessage::List;

// One row: a parameter's name and a pointer to the field it fills. A field of a new type needs its
// own alternative in the variant and an overload in both `Reader` and `Writer`, or the visits do
// not compile.
template <class Part>
struct Param {
    std::string_view name;
    std::variant<std::string Part::*, int32_t Part::*, bool Part::*, Wait Part::*, List Part::*> member;
    char delimiter = ',';  // of a list
};

constexpr Param<Message> OWN[] = {{"PlayerID", &Message::playerID},
                                  {ParamName::NEW_ACCESS_PERMISSION, &Message::newAccess},
                                  {"RouterUrl", &Message::routerUrl}};
constexpr Param<Message::Refusal> REFUSAL[] = {{ParamName::ERROR_CODE, &Message::Refusal::code},
                                               {"ErrorMessage", &Message::Refusal::text}};
// `openTokens` and `openRooms` come from two separate parameters and are paired by index. Their
// lengths may differ, which is why `hasRoom` checks both.
constexpr Param<Message::Session> SESSION[] = {{ParamName::GAME_LOGIC_TOKEN, &Message::Session::token},
                                               {"SessionTTL", &Message::Session::minutes},
                                               {"Sessions", &Message::Session::openTokens},
                                               {ParamName::ROOM_ID, &Message::Session::openRooms},
                                               {"SwitchToGLToken", &Message::Session::switchToToken}};
constexpr Param<Message::Arrival> ARRIVAL[] = {{"JoinPlayerID", &Message::Arrival::playerID},
                                               {"JoinUserID", &Message::Arrival::membershipID},
                                               {"JoinRoomID", &Message::Arrival::roomID},
                                               {"JoinPlayerSeat", &Message::Arrival::seat}};
constexpr Param<Message::Countdown> COUNTDOWN[] = {{"JoinGamePlayerID", &Message::Countdown::playerID},
                                                   {"NewGameStartIN", &Message::Countdown::seconds},
                                                   {"NewLevelStartIN", &Message::Countdown::levelSeconds}};
constexpr Param<Message::Departure> DEPARTURE[] = {{"LeaveGamePlayerID", &Message::Departure::fromGame},
                                                   {"LeaveTablePlayerID", &Message::Departure::fromTable},
                                                   {"LeaveRoomPlayerID", &Message::Departure::fromRoom},
                                                   {"ServerActivatedLeaveGame", &Message::Departure::isForced}};
// Six lists matched by index: entry 0 of each belongs to the same player. They are read
// independently, so an index must be checked against the list it is used on.
constexpr Param<Message::Players> PLAYERS[] = {
    {"PlayerSeatNumbers", &Message::Players::seats}, {"PlayerIDs", &Message::Players::ids},
    {"UserIDs", &Message::Players::memberships},     {"PlayerJoinedGame", &Message::Players::haveJoined},
    {"PlayerInGame", &Message::Players::arePlaying}, {"PlayerNumOfTiles", &Message::Players::tiles}};
constexpr Param<Message::Table> TABLE[] = {{"GameStatus", &Message::Table::status},
                                           {"GameTurnTimeExpiration", &Message::Table::secondsLeft},
                                           {"GameID", &Message::Table::gameID},
                                           {"AccessPermission", &Message::Table::access},
                                           {ParamName::TABLE_SETS, &Message::Table::sets},
                                           {ParamName::TILE_MOVES, &Message::Table::moves},
                                           {"PoolTilesCount", &Message::Table::pool}};
constexpr Param<Message::Rack> RACK[] = {
    {"PlayerRack", &Message::Rack::tiles}, {"Tiles", &Message::Rack::places}, {"TilesFromPool", &Message::Rack::drawn}};
constexpr Param<Message::Turn> TURN[] = {{"NextTurnPlayerID", &Message::Turn::nextPlayerID},
                                         {"turnTimeAdded", &Message::Turn::secondsAdded},
                                         {"GameTurnTimeOut", &Message::Turn::seconds}};
constexpr Param<Message::Penalty> PENALTY[] = {{"SkipTurnPlayerID", &Message::Penalty::skippedPlayerID},
                                               {"RequestorPlayerID", &Message::Penalty::refusedPlayerID},
                                               {"PenaltyTiles", &Message::Penalty::tiles},
                                               {"PenaltyTilesCount", &Message::Penalty::count}};
// The spelling "ResPleayerID" is part of the name on the wire; correcting it here would change
// what the reader looks for and the writer sends.
constexpr Param<GameResult> RESULT[] = {{"ResPleayerID", &GameResult::ids},
                                        {"ResScore", &GameResult::scores},
                                        {"GameWinBonus", &GameResult::bonusFor},
                                        {"GameWinFriendsBonus", &GameResult::friendsBonusFor}};
constexpr Param<Message::Echo> ECHO[] = {{ParamName::ECHO_METHOD, &Message::Echo::kind},
                                         {ParamName::MEMBERSHIP_ID, &Message::Echo::senderMembershipID},
                                         {ParamName::MESSAGE, &Message::Echo::text}};

/// Reader and writer go through the same tables.
template <class Some, class Visit>
void forEachPart(Some& message, const Visit& visit) {
    // Constness follows the message: the reader gets parts it can fill, the writer parts it can
    // only look at. A new part needs a line here, or it is neither read nor written. The tables
    // draw on one flat list of parameters, so a name that stood in two would fill both fields.
    visit(message, OWN);
    visit(message.refusal, REFUSAL);
    visit(message.session, SESSION);
    visit(message.arrival, ARRIVAL);
    visit(message.countdown, COUNTDOWN);
    visit(message.departure, DEPARTURE);
    visit(message.players, PLAYERS);
    visit(message.table, TABLE);
    visit(message.rack, RACK);
    visit(message.turn, TURN);
    visit(message.penalty, PENALTY);
    visit(message.result, RESULT);
    visit(message.echo, ECHO);
}

// Counts from 1: the first order is "SendToServer-1".
std::string ownTurnName(size_t number) {
    return "SendToServer-" + std::to_string(number);
}

struct Reader {
    const MethodObject& method;

    void read(std::string_view name, char, std::string& value) const { value = method.getStringParam(name); }
    void read(std::string_view name, char, int32_t& value) const { value = method.getIntParam(name); }
    void read(std::string_view name, char, bool& value) const { value = method.getBooleanParam(name); }
    void read(std::string_view name, char, Wait& value) const { value.length = method.getTimeParam(name); }
    void read(std::string_view name, char delimiter, List& value) const {
        value = method.getArrayParam(name, delimiter).value_or(List());
    }
};

struct Writer {
    MethodObject& method;

    // Empty text, 0 and false are left out here and below, because the reading side takes an
    // absent field for just that.
    void write(std::string_view name, char, const std::string& value) const {
        if (!value.empty()) method.methodParams.emplace_back(name, value);
    }
    void write(std::string_view name, char, int32_t value) const {
        if (value != 0) method.methodParams.emplace_back(name, value);
    }
    void write(std::string_view name, char, bool value) const {
        if (value) method.methodParams.emplace_back(name, true);
    }
    void write(std::string_view name, char delimiter, const Wait& value) const { write(name, delimiter, value.length); }
    void write(std::string_view name, char delimiter, const List& value) const {
        std::string text;
        // The delimiter follows the last entry too: "3" and "5" become "3,5,". An empty list gives
        // "" and is left out, but a list of one empty entry gives "," and is written.
        for (const std::string& entry : value) text += entry + delimiter;
        write(name, delimiter, text);
    }
};

}  // namespace

bool ServerMessage::Session::hasRoom(std::string_view token) const {
    // A token that is not listed gives the index `openTokens.size()`, which the next line rejects.
    // With the tokens "a" and "b" and the single room "7", "a" gives 0 and true, while "b" gives
    // 1, past the end of the rooms, and false. Both bounds must be tested before `openRooms[i]` is
    // touched.
    const size_t i = static_cast<size_t>(std::ranges::find(openTokens, token) - openTokens.begin());
    return !token.empty() && i < openTokens.size() && i < openRooms.size() && !openRooms[i].empty() &&
           openRooms[i] != "-1";
}

ServerMessage readServerMessage(const MethodObject& method) {
    // Bounds the loop below, however many orders the message holds.
    constexpr size_t MOST_ORDERS = 100;
    ServerMessage message{.methodName = method.methodName, .isRefused = method.isError()};
    const Reader reader{method};
    forEachPart(message, [&](auto& part, const auto& params) {
        for (const auto& param : params) {
            std::visit([&](auto member) { reader.read(param.name, param.delimiter, part.*member); }, param.member);
        }
    });
    // The size tells which number comes next: with two orders read, "SendToServer-3" is asked for.
    // The first missing or empty one ends the list, so orders after a gap are not read.
    while (message.ownTurn.size() < MOST_ORDERS) {
        std::string order = method.getStringParam(ownTurnName(message.ownTurn.size() + 1));
        if (order.empty()) break;
        message.ownTurn.push_back(std::move(order));
    }
    return message;
}

MethodObject writeServerMessage(const ServerMessage& message) {
    // The result stands first and is written in both cases, unlike the fields from the tables,
    // which are left out when they hold their default.
    MethodObject method{message.methodName, {{ParamName::RESULT, message.isRefused ? "Error" : "OK"}}};
    const Writer writer{method};
    forEachPart(message, [&](const auto& part, const auto& params) {
        for (const auto& param : params) {
            std::visit([&](auto member) { writer.write(param.name, param.delimiter, part.*member); }, param.member);
        }
    });
    // Orders must not be empty, nor more than 100, for `readServerMessage` to get them all back:
    // it stops at either.
    for (size_t i = 0; i < message.ownTurn.size(); ++i) {
        method.methodParams.emplace_back(ownTurnName(i + 1), message.ownTurn[i]);
    }
    return method;
}

}  // namespace tilvora
