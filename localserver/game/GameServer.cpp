/*
 * Answers what game clients send and carries out what the tables ask for. onMessage() remembers a
 * message, lets a test's mishap go first and otherwise has answerTo() find the session by its
 * token and the handler by the method name. A handler sees to its own good answer, directly or
 * through the table's news, and returns Refusal::None; another value goes back to the client as a
 * refusal. A session's roomID leads to its table, and isLooking decides whether the news of that
 * table reach it.
 */
#include "localserver/game/GameServer.h"

#include <algorithm>

#include "base/Coding.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "localserver/Accounts.h"
#include "localserver/Rooms.h"

namespace tilvora::localserver {

namespace {
constexpr double ROUND = 30;  // seconds between two looks for silent sessions
}

const std::vector<HouseRobot>& houseRobots() {
    static const std::vector<HouseRobot> ROBOTS = {{"7d1f0a52-0c4e-4b0e-9a35-1f6a2f0b9c01", "Nova"},
                                                   {"7d1f0a52-0c4e-4b0e-9a35-1f6a2f0b9c02", "Pixel"}};
    return ROBOTS;
}

// Members are built in the order the header declares them, and that matters: _tables reads its
// rules from _settings, which has already taken over the argument, and _door is given _sessions
// and _tables.
GameServer::GameServer(Accounts& accounts, Rooms& rooms, GameSettings settings)
    : _accounts(accounts),
      _rooms(rooms),
      _settings(std::move(settings)),
      _tables(rooms, *this, _settings.rules),
      _door(accounts, rooms, _sessions, _tables),
      _ledger(accounts) {}

Server GameServer::server() {
    return [this](std::shared_ptr<Peer> peer) {
        return std::make_unique<GameChannel>(*this, life(), std::move(peer), _settings.key);
    };
}

// LOGIN is missing because it has no session yet; answerTo() handles it first. An entry without a
// second value gets Needs::Room, so a handler that must also work outside a room has to say
// Needs::Session.
const std::map<std::string_view, GameServer::Answer>& GameServer::answers() {
    static const std::map<std::string_view, Answer> ANSWERS = {
        {MethodName::JOIN_ROOM, {&GameServer::joinRoom, Needs::Session}},
        {MethodName::GET_TABLE_VIEW, {&GameServer::tableView}},
        {MethodName::JOIN_TABLE, {&GameServer::joinTable}},
        {MethodName::JOIN_GAME, {&GameServer::joinGame}},
        {MethodName::LEAVE_GAME, {&GameServer::leave}},
        {MethodName::LEAVE_TABLE, {&GameServer::leave}},
        {MethodName::LEAVE_ROOM, {&GameServer::leaveRoom, Needs::Session}},
        {MethodName::LOGOUT, {&GameServer::logout, Needs::Session}},
        {MethodName::TILES_MOVE, {&GameServer::moveTile}},
        {MethodName::GET_TILE_FROM_POOL, {&GameServer::getTile}},
        {MethodName::MELD, {&GameServer::meld}},
        {MethodName::RESHUFFLE, {&GameServer::reshuffle}},
        {MethodName::FIND_NEXT_TURN, {&GameServer::findNextTurn}},
        {MethodName::PUBLISH_TO_CLIENTS_MESSAGE, {&GameServer::publish}},
        {MethodName::START_ROBOT, {&GameServer::startRobot}},
        {MethodName::CHANGE_ROOM_ACCESS_PERMISSION, {&GameServer::changeAccess}},
        {MethodName::SEND_A_GIFT, {&GameServer::sayYes, Needs::Session}},
        {MethodName::KEEP_ALIVE, {&GameServer::sayYes, Needs::Session}},
    };
    return ANSWERS;
}

// One order is good for one message: the first that fits the name is taken off the list, so two
// orders for the same name meet the next two such messages in turn.
bool GameServer::playMishap(GameChannel& channel, const MethodObject& message) {
    const auto found = std::ranges::find(_mishaps, message.methodName, &Mishap::methodName);
    if (found == _mishaps.end()) return false;
    const int code = found->code;
    _mishaps.erase(found);
    if (code == DROP) {
        channel.close();
    } else if (code != IGNORE) {
        channel.send(writeServerMessage(refusalOf(message.methodName, static_cast<Refusal>(code))));
    }
    return true;
}

void GameServer::onMessage(GameChannel& channel, const MethodObject& message) {
    constexpr size_t REMEMBERED = 300;
    // Counts on when the deque is full: after 350 messages heard() holds the last 300 and
    // heardInAll() says 350. Messages that a mishap swallows are included.
    ++_heardInAll;
    _heard.push_back(message);
    if (_heard.size() > REMEMBERED) _heard.pop_front();
    if (playMishap(channel, message)) return;
    const Refusal refusal = answerTo(channel, message);
    if (refusal == Refusal::None) return;
    if (_settings.console) _settings.console("refused: " + message.methodName + " (" + toText(int{refusal}) + ")");
    channel.send(writeServerMessage(refusalOf(message.methodName, refusal)));
}

Refusal GameServer::answerTo(GameChannel& channel, const MethodObject& message) {
    if (message.methodName == MethodName::LOGIN) return login(channel, message);
    const std::string token = message.getStringParam(ParamName::GAME_LOGIC_TOKEN);
    // A sign of life that crosses the goodbye takes no session back from the device that goes on with it.
    if (message.methodName == MethodName::KEEP_ALIVE && _sessions.isElsewhere(token, channel)) return Refusal::None;
    Session* session = _sessions.heard(token, channel);
    if (!session) return Refusal::NoSession;
    const auto found = answers().find(message.methodName);
    if (found == answers().end()) return Refusal::NotAllowed;
    const Answer& answer = found->second;
    if (answer.needs == Needs::Room && session->roomID <= 0) return Refusal::NoSession;
    return (this->*answer.give)(*session, message);
}

void GameServer::tell(const Session& session, const ServerMessage& message) {
    // Without a connection the message is dropped here; it is not kept for later.
    if (session.channel) session.channel->send(writeServerMessage(message));
}

// Into the server, a room, a seat and a game.

Refusal GameServer::login(GameChannel& channel, const MethodObject& message) {
    const Account* account = _accounts.member(message.getStringParam(ParamName::MEMBERSHIP_ID));
    if (!account || account->hash != message.getStringParam(ParamName::MD5)) return Refusal::WrongLogin;

    // Clients find out in which of the rooms a game runs. What else the player left without a connection ends.
    ServerMessage reply = answer(MethodName::LOGIN);
    std::vector<std::string> left;
    // An older session of this account that is in a room is kept and reported, its token and room
    // at the same place in both lists. Outside a room it ends if it has no connection, and
    // otherwise stays as it is.
    for (const auto& [token, old] : _sessions.all()) {
        if (old.membership != account->membershipID) continue;
        if (old.roomID > 0) {
            reply.session.openTokens.push_back(token);
            reply.session.openRooms.push_back(toText(old.roomID));
        } else if (!old.channel) {
            left.push_back(token);
        }
    }
    // Only now, since end() closes sessions and would change the map while the loop above walks
    // through it.
    for (const std::string& token : left) end(token);

    const Session& session = _sessions.open(*account, channel);
    reply.playerID = session.playerID;
    reply.session.token = session.token;
    reply.session.minutes = {Sessions::MINUTES};
    tell(session, reply);
    note(0, session.membership, "logs in");
    // One timer serves all sessions: a login starts it if it isn't running, and
    // endSilentSessions() sets it again as long as any session is left.
    if (!time().isArmed(this, &GameServer::endSilentSessions)) {
        time().after(ROUND, this, &GameServer::endSilentSessions);
    }
    return Refusal::None;
}

Refusal GameServer::joinRoom(Session& session, const MethodObject& message) {
    const RoomDoor::Answer found = _door.find(session, message);
    ServerMessage reply = answer(MethodName::JOIN_ROOM);
    reply.arrival.playerID = session.playerID;
    if (found.refusal == Refusal::WrongSkill) {
        // Clients read this code in a good answer only.
        reply.refusal.code = Refusal::WrongSkill;
        tell(session, reply);
        return Refusal::None;
    }
    if (found.refusal != Refusal::None) return found.refusal;
    // From here until GET_TABLE_VIEW or JOIN_TABLE the tables' news pass this client by, also
    // those of its own departure below.
    session.isLooking = false;
    // Someone who goes straight from room 3 to room 5 leaves table 3 first, while roomID is still
    // 3, because tableOf() goes by it. Coming into the same room again leaves the seat alone.
    if (session.roomID > 0 && session.roomID != found.roomID) {
        tableOf(session).leave(session.playerID, MethodName::LEAVE_ROOM);
    }
    session.roomID = found.roomID;
    note(session.roomID, session.membership, "comes in");
    reply.arrival.roomID = toText(session.roomID);
    reply.arrival.membershipID = session.membership;
    reply.table.access = tableOf(session).room().access;
    tell(session, reply);
    tableOf(session).robots.expect(session.playerID);
    return Refusal::None;
}

Refusal GameServer::tableView(Session& session, const MethodObject&) {
    session.isLooking = true;
    tell(session, tableOf(session).view(session.playerID));
    return Refusal::None;
}

Refusal GameServer::joinTable(Session& session, const MethodObject& message) {
    // Set before sit(), which reports success only by telling everybody who looks: otherwise the
    // player wouldn't hear of their own seat.
    session.isLooking = true;
    return tableOf(session).sit({.playerID = session.playerID, .membership = session.membership},
                                message.getIntParam(ParamName::SEAT_NUMBER));
}

Refusal GameServer::joinGame(Session& session, const MethodObject&) {
    return tableOf(session).joinGame(session.playerID);
}

Refusal GameServer::startRobot(Session& session, const MethodObject& message) {
    const auto known = std::ranges::find(_settings.robots, message.getStringParam(ParamName::ROBOT_MEMBERSHIP),
                                         &HouseRobot::membership);
    GameTable& table = tableOf(session);
    if (known == _settings.robots.end() || !table.seats.find(session.playerID)) return Refusal::NotAllowed;
    // The ledger hears of a bought robot only when it plays, so those that sit here and haven't
    // played are set against its count. With 2 in the ledger and 1 such robot seated, 2 > 1 and
    // this one is bought too; with 2 seated it comes without a buyer.
    const int brought =
        table.seats.count([&](const Seat& seat) { return seat.buyer == session.membership && !seat.hasPlayed; });
    const bool isBought = _ledger.robots(table.type(), session.membership) > brought;
    return table.robots.seat(static_cast<int>(known - _settings.robots.begin()),
                             message.getIntParam(ParamName::ROBOT_SEAT_NUMBER), isBought ? session.membership : "");
}

// Out again.

Refusal GameServer::leave(Session& session, const MethodObject& message) {
    tableOf(session).leave(session.playerID, message.methodName);
    return Refusal::None;
}

Refusal GameServer::leaveRoom(Session& session, const MethodObject&) {
    // Off first, so that the table's news of this departure don't reach the client in addition to
    // the answer below.
    session.isLooking = false;
    // The table is left before roomID becomes 0, since tableOf() needs it. A second LEAVE_ROOM
    // finds 0, leaves lastRoomID as it is and still gets its answer.
    if (session.roomID > 0) tableOf(session).leave(session.playerID, MethodName::LEAVE_ROOM);
    if (session.roomID > 0) session.lastRoomID = std::exchange(session.roomID, 0);  // it may be said twice
    ServerMessage reply = answer(MethodName::LEAVE_ROOM);
    reply.departure.fromRoom = session.playerID;
    tell(session, reply);
    return Refusal::None;
}

Refusal GameServer::logout(Session& session, const MethodObject&) {
    note(session.roomID, session.membership, "goes home");
    session.isLooking = false;
    tell(session, answer(MethodName::LOGOUT));
    // A copy, because end() takes a reference and the session that holds this text is about to be
    // closed.
    end(std::string(session.token));
    return Refusal::None;
}

// Expects a token that is in _sessions, as at() throws for any other. The session is copied
// because its room and player are needed after the close.
void GameServer::end(const std::string& token) {
    const Session ended = _sessions.all().at(token);
    // Closed before the newest is looked for, or the ended session could be found itself.
    _sessions.close(token);
    // A player who came back to the same room by a new login keeps the seat.
    const Session* newest = _sessions.newestOf(ended.membership);
    // Say the ended session was in room 7 and last heard at 100. If the newest is in room 7 too
    // and was heard at 160, the seat is kept; if it is elsewhere, the table hears of a LOGOUT.
    const bool isBack = newest && newest->roomID == ended.roomID && newest->heardAt > ended.heardAt;
    if (ended.roomID > 0 && !isBack) tableOf(ended).leave(ended.playerID, MethodName::LOGOUT);
}

void GameServer::endSilentSessions() {
    for (const std::string& token : _sessions.ended()) end(token);
    if (!_sessions.all().empty()) time().after(ROUND, this, &GameServer::endSilentSessions);
}

// In a game.

Refusal GameServer::moveTile(Session& session, const MethodObject& message) {
    return tableOf(session).turns.moveTile(session.playerID, message.getStringParam(ParamName::TILE_MOVES));
}

Refusal GameServer::getTile(Session& session, const MethodObject& message) {
    return tableOf(session).turns.getTile(session.playerID, message.getStringParam(ParamName::CURRENT_PLAYER_RACK));
}

Refusal GameServer::meld(Session& session, const MethodObject& message) {
    return tableOf(session).turns.meld(session.playerID, message.getStringParam(ParamName::TABLE_SETS),
                                       message.getStringParam(ParamName::CURRENT_PLAYER_RACK));
}

Refusal GameServer::reshuffle(Session& session, const MethodObject&) {
    return tableOf(session).turns.reshuffle(session.playerID);
}

Refusal GameServer::findNextTurn(Session& session, const MethodObject&) {
    ServerMessage reply = answer(MethodName::FIND_NEXT_TURN);
    for (MethodObject message : tableOf(session).turns.findNextTurn(session.playerID)) {
        message.set({ParamName::GAME_LOGIC_TOKEN, session.token});
        reply.ownTurn.push_back(MessageParser::getReply(message));
    }
    tell(session, reply);
    return Refusal::None;
}

// Everything else.

Refusal GameServer::publish(Session& session, const MethodObject& message) {
    // Whatever the clients tell each other passes through, but not the token, and nobody speaks in another's name.
    MethodObject echo = message;
    std::erase_if(echo.methodParams, [](const auto& param) { return param.name == ParamName::GAME_LOGIC_TOKEN; });
    echo.set({ParamName::RESULT, "OK"});
    echo.set({ParamName::MEMBERSHIP_ID, session.membership});
    // Without a receiver everybody in the room who looks hears it, the sender included. There is
    // no other answer, so a receiver who isn't there goes unmentioned.
    const std::string receiver = message.getStringParam(ParamName::SEND_TO);
    for (const auto& [token, other] : _sessions.all()) {
        const bool isMeant = receiver.empty() || other.membership == receiver;
        if (other.roomID == session.roomID && other.isLooking && isMeant && other.channel) other.channel->send(echo);
    }
    return Refusal::None;
}

Refusal GameServer::changeAccess(Session& session, const MethodObject& message) {
    // A copy, so a refusal leaves the stored room untouched. The table needs no word of the
    // change, because its room() looks the room up on each call.
    HostedRoom room = tableOf(session).room();
    const int access = message.getIntParam(ParamName::NEW_ACCESS_PERMISSION);
    const bool isKnown = access == PUBLIC_ACCESS || access == PRIVATE_ACCESS || access == FRIENDS_ACCESS;
    if (room.owner != session.membership || !isKnown) return Refusal::NotAllowed;
    room.access = access;
    _rooms.save(room);
    ServerMessage reply = answer(MethodName::CHANGE_ROOM_ACCESS_PERMISSION);
    reply.newAccess = access;
    tell(session, reply);
    return Refusal::None;
}

Refusal GameServer::sayYes(Session& session, const MethodObject& message) {
    tell(session, answer(message.methodName));
    return Refusal::None;
}

// What the tables ask for.

void GameServer::tellAll(int roomID, const std::function<ServerMessage(const std::string&)>& write) {
    for (const auto& [token, session] : _sessions.all()) {
        if (session.roomID == roomID && session.isLooking) tell(session, write(session.playerID));
    }
}

GameServer::Terms GameServer::onGameStarted(int roomID, const std::vector<std::string>& players, int robots) {
    const HostedRoom& room = _tables.at(roomID).room();
    // Whoever sits alone with robots may have chosen other turns since they came in. Clients that come back to the game
    // read them from the room.
    const Account* alone =
        players.size() == 1 && !_accounts.member(room.owner) ? _accounts.member(players.front()) : nullptr;
    // Robots are counted apart, so one person with three robots still makes players.size() 1. A
    // room whose owner has an account keeps its turns. This comes before room.turnSeconds is read
    // below.
    if (alone) _rooms.setTurns(roomID, *alone);
    return {.robotStrength = _ledger.onGameStarted(typeOf(roomID), players, robots), .turnSeconds = room.turnSeconds};
}

void GameServer::onGameEnded(int roomID, const std::vector<std::string>& places) {
    _ledger.onGameEnded(typeOf(roomID), places);
}

void GameServer::onGameLeft(int roomID, const std::string& player) {
    _ledger.onGameLeft(typeOf(roomID), player);
}

bool GameServer::canPlay(int roomID, const std::string& playerID) {
    const Account* account = _accounts.withID(toInt(playerID));
    // A balance equal to the price is enough, but the player must also be in this very room.
    return account && account->balance >= typeOf(roomID).price && _sessions.isAnybodyIn(roomID, playerID);
}

bool GameServer::isCompanyHere() {
    return std::ranges::count_if(_accounts.all(), [&](const auto& one) { return _accounts.isOnline(one.first); }) > 1;
}

void GameServer::onRobotPlays(int roomID, const std::string& buyer) {
    _ledger.onRobotPlays(typeOf(roomID), buyer);
}

// Hands out the house robots in a circle: with two of them the numbers 0, 1 and 2 mean the first,
// the second and the first again. A missing account is made on the way.
std::string GameServer::robot(int number) {
    static const int SKILL = std::ranges::max(roomTypes(), {}, &RoomType::fromSkill).fromSkill;  // they may go anywhere
    if (_settings.robots.empty()) return "robot" + toText(number);
    const auto& [membership, name] = _settings.robots[static_cast<size_t>(number) % _settings.robots.size()];
    const Account* known = _accounts.member(membership);
    if (known && known->skill == SKILL) return membership;
    Account account = known ? *known
                            : _accounts.open({.userName = "robot-" + toHex(randomBytes(16)),  // nobody speaks for it
                                              .displayName = name},
                                             toHex(randomBytes(16)));
    // Clients ask for the membership in the settings, so it replaces whatever open() gave to a new
    // account.
    account.membershipID = membership;
    account.skill = SKILL;
    _accounts.save(account);
    return membership;
}

// Writes lines such as "room 7: Nova stands up", or "Nova logs in" for room 0. A membership
// without an account stands in for the name.
void GameServer::note(int roomID, const std::string& membership, const std::string& deed) {
    if (!_settings.console) return;
    const Account* account = _accounts.member(membership);
    std::string name = account ? account->displayName : membership;
    // Compared as unsigned char, so that the bytes of letters beyond ASCII, which may be negative
    // as char, stay in the name.
    std::erase_if(name, [](unsigned char c) { return c < ' ' || c == 127; });  // what a terminal would obey
    _settings.console((roomID > 0 ? "room " + toText(roomID) + ": " : "") + name + " " + deed);
}

}  // namespace tilvora::localserver
