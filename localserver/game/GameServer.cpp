#include "localserver/game/GameServer.h"

#include <algorithm>

#include "base/Coding.h"
#include "base/Loose.h"
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "localserver/Accounts.h"
#include "localserver/RoomTypes.h"
#include "localserver/Rooms.h"

namespace tilvora::localserver {

namespace {

constexpr int SESSION_MINUTES = 20;

enum Refusal { NOT_KNOWN = 2001, ROOM_CLOSED = 1380, FRIEND_GONE = 1385, SEAT_TAKEN = 1403, LOW_SKILL = 1407 };

}  // namespace

std::vector<std::string> houseRobots() {
    return {"7d1f0a52-0c4e-4b0e-9a35-1f6a2f0b9c01", "7d1f0a52-0c4e-4b0e-9a35-1f6a2f0b9c02"};
}

GameServer::GameServer(Accounts& accounts, Rooms& rooms, GameSettings settings)
    : _accounts(accounts), _rooms(rooms), _settings(std::move(settings)) {}

GameServer::~GameServer() = default;

Server GameServer::server() {
    return [this](std::shared_ptr<Peer> peer) {
        return std::make_unique<GameChannel>(*this, life(), std::move(peer), _settings.key);
    };
}

const std::map<std::string_view, GameServer::Answer>& GameServer::answers() {
    static const std::map<std::string_view, Answer> ANSWERS = {
        {MethodName::JOIN_ROOM, &GameServer::joinRoom},
        {MethodName::GET_TABLE_VIEW, &GameServer::tableView},
        {MethodName::JOIN_TABLE, &GameServer::joinTable},
        {MethodName::JOIN_GAME, &GameServer::joinGame},
        {MethodName::LEAVE_GAME, &GameServer::leaveGame},
        {MethodName::LEAVE_TABLE, &GameServer::leaveTable},
        {MethodName::LEAVE_ROOM, &GameServer::leaveRoom},
        {MethodName::LOGOUT, &GameServer::logout},
        {MethodName::TILES_MOVE, &GameServer::moveTile},
        {MethodName::GET_TILE_FROM_POOL, &GameServer::getTile},
        {MethodName::MELD, &GameServer::meld},
        {MethodName::RESHUFFLE, &GameServer::reshuffle},
        {MethodName::FIND_NEXT_TURN, &GameServer::findNextTurn},
        {MethodName::PUBLISH_TO_CLIENTS_MESSAGE, &GameServer::publish},
        {MethodName::START_ROBOT, &GameServer::startRobot},
        {MethodName::CHANGE_ROOM_ACCESS_PERMISSION, &GameServer::changeAccess},
        {MethodName::SEND_A_GIFT, &GameServer::sayYes},
        {MethodName::KEEP_ALIVE, &GameServer::sayYes},
    };
    return ANSWERS;
}

bool GameServer::hasMishap(GameChannel& channel, const MethodObject& message) {
    const auto found = std::ranges::find(_mishaps, message.methodName, &Mishap::methodName);
    if (found == _mishaps.end()) return false;
    const int code = found->code;
    _mishaps.erase(found);
    if (code == DROP) {
        channel.close();
    } else if (code != IGNORE) {
        refuse(&channel, message.methodName, code);
    }
    return true;
}

void GameServer::onMessage(GameChannel& channel, const MethodObject& message) {
    constexpr size_t REMEMBERED = 1000;
    _heard.push_back(message);
    if (_heard.size() > REMEMBERED) _heard.pop_front();
    if (_settings.console) _settings.console("game: " + message.methodName);
    if (hasMishap(channel, message)) return;
    if (message.methodName == MethodName::LOGIN) return login(channel, message);

    // Who asks is told by the token; the newest connection that uses it is where he is.
    const auto session = _sessions.find(message.getStringParam(ParamName::GAME_LOGIC_TOKEN));
    if (session == _sessions.end()) return refuse(&channel, message.methodName, NOT_KNOWN);
    if (session->second.channel != &channel) {
        session->second.channel = &channel;
        channel.token = session->first;
    }
    // Who is in no room finds no table.
    const bool needsRoom =
        message.methodName == MethodName::GET_TABLE_VIEW || message.methodName == MethodName::JOIN_TABLE;
    if (needsRoom && session->second.roomID <= 0) return refuse(&channel, message.methodName, NOT_KNOWN);
    const auto answer = answers().find(message.methodName);
    if (answer != answers().end()) (this->*answer->second)(session->second, message);
}

void GameServer::onClosed(GameChannel& channel) {
    for (auto& [token, session] : _sessions) {
        if (session.channel == &channel) session.channel = nullptr;
    }
}

void GameServer::tell(Session& session, const MethodObject& message) {
    if (session.channel && !message.methodName.empty()) session.channel->send(message);
}

void GameServer::refuse(GameChannel* channel, std::string_view methodName, int code) {
    if (channel) channel->send({std::string(methodName), {{"Result", "Error"}, {"ErrorCode", code}}});
}

GameTable& GameServer::tableOf(int roomID) {
    auto& table = _tables[roomID];
    if (!table) {
        const HostedRoom* room = _rooms.find(roomID);
        const HostedRoom any;
        const HostedRoom& rules = room ? *room : any;
        HouseRules house = _settings.rules;
        // In the practice room the client chooses the robots.
        if (rules.category == PRACTICE_ROOMS) house.robots = 0;
        table = std::make_unique<GameTable>(roomID, rules.mostPlayers, rules.turnSeconds, *this, house);
    }
    return *table;
}

// Into the server, a room, a seat and a game.

void GameServer::login(GameChannel& channel, const MethodObject& message) {
    const std::string membership = message.getStringParam(ParamName::MEMBERSHIP_ID);
    const Account* account = _accounts.member(membership);
    if (!account || account->hash != message.getStringParam(ParamName::MD5)) {
        return refuse(&channel, MethodName::LOGIN, 1001);
    }
    std::string openTokens, rooms, names;
    for (auto session = _sessions.begin(); session != _sessions.end();) {
        const Session& old = session->second;
        const bool isHis = old.membership == membership;
        const auto& game = tableOf(old.roomID).game();
        if (isHis && game && game->find(old.playerID)) {
            openTokens += old.token + ",";
            rooms += std::to_string(old.roomID) + ",";
            names += "Room " + std::to_string(old.roomID) + "|";
        } else if (isHis && !old.channel) {
            session = _sessions.erase(session);
            continue;
        }
        ++session;
    }

    Session session{.token = toHex(randomBytes(16)), .playerID = toText(account->id), .membership = membership};
    session.channel = &channel;
    channel.token = session.token;
    MethodObject reply = answer(MethodName::LOGIN);
    reply.set({ParamName::GAME_LOGIC_TOKEN, session.token});
    reply.set({"PlayerID", session.playerID});
    reply.set({"SessionTTL", SESSION_MINUTES});
    if (!openTokens.empty()) {
        reply.set({"Sessions", openTokens});
        reply.set({"RoomID", rooms});
        reply.set({"RoomName", names});
    }
    channel.send(reply);
    _sessions[session.token] = session;
}

int GameServer::chooseRoom(const Session& session, const MethodObject& wish) {
    if (const int room = wish.getIntParam(ParamName::ROOM_ID); room > 0) return _rooms.find(room) ? room : -ROOM_CLOSED;
    if (const std::string followed = wish.getStringParam(ParamName::FOLLOW_MEM_ID); !followed.empty()) {
        for (const auto& [token, other] : _sessions) {
            if (other.membership == followed && other.roomID > 0) return other.roomID;
        }
        return -FRIEND_GONE;
    }
    const int category = std::max(ORDINARY_ROOMS, wish.getIntParam(ParamName::CATEGORY_ID));
    const Account* account = _accounts.member(session.membership);
    if (account && account->skill < roomType(category).fromSkill) return -LOW_SKILL;
    if (category == PRACTICE_ROOMS) return _rooms.open(category).id;  // one for each
    for (const auto& [id, room] : _rooms.all()) {
        if (room.category == category && room.access == 0 && tableOf(id).isFree()) return id;
    }
    return _rooms.open(category).id;
}

void GameServer::joinRoom(Session& session, const MethodObject& message) {
    const int room = chooseRoom(session, message);
    if (room < 0) return refuse(session.channel, MethodName::JOIN_ROOM, -room);
    session.roomID = room;
    session.isLooking = false;
    MethodObject reply = answer(MethodName::JOIN_ROOM);
    reply.set({"JoinPlayerID", session.playerID});
    reply.set({"JoinRoomID", room});
    reply.set({"AccessPermission", _rooms.find(room)->access});
    reply.set({"JoinUserID", session.membership});
    tell(session, reply);
}

void GameServer::tableView(Session& session, const MethodObject&) {
    session.isLooking = true;
    MethodObject view = tableOf(session.roomID).view(session.playerID);
    if (const HostedRoom* room = _rooms.find(session.roomID)) view.set({"AccessPermission", room->access});
    tell(session, view);
}

void GameServer::joinTable(Session& session, const MethodObject& message) {
    session.isLooking = true;
    const GameTable::Seat who{.playerID = session.playerID, .membership = session.membership};
    if (!tableOf(session.roomID).sit(who, message.getIntParam(ParamName::SEAT_NUMBER))) {
        refuse(session.channel, MethodName::JOIN_TABLE, SEAT_TAKEN);
    }
}

void GameServer::joinGame(Session& session, const MethodObject&) {
    tableOf(session.roomID).joinGame(session.playerID);
}

void GameServer::startRobot(Session& session, const MethodObject& message) {
    const std::string membership = message.getStringParam(ParamName::ROBOT_MEMBERSHIP);
    const auto known = std::ranges::find(_settings.robots, membership);
    if (known == _settings.robots.end()) return refuse(session.channel, MethodName::START_ROBOT, NOT_KNOWN);
    const auto number = static_cast<int>(known - _settings.robots.begin());
    GameTable& table = tableOf(session.roomID);
    const std::string playerID = "robot" + std::to_string(number);
    if (table.sit({.playerID = playerID, .membership = robot(number), .isRobot = true},
                  message.getIntParam(ParamName::ROBOT_SEAT_NUMBER))) {
        table.joinGame(playerID);
    }
}

// Out again.

void GameServer::leaveGame(Session& session, const MethodObject&) {
    tableOf(session.roomID).leave(session.playerID, MethodName::LEAVE_GAME, true);
}

void GameServer::leaveTable(Session& session, const MethodObject&) {
    tableOf(session.roomID).leave(session.playerID, MethodName::LEAVE_TABLE);
}

void GameServer::leaveRoom(Session& session, const MethodObject&) {
    session.isLooking = false;
    tableOf(session.roomID).leave(session.playerID, MethodName::LEAVE_ROOM);
    session.roomID = 0;
    MethodObject reply = answer(MethodName::LEAVE_ROOM);
    reply.set({"LeaveRoomPlayerID", session.playerID});
    tell(session, reply);
}

void GameServer::logout(Session& session, const MethodObject&) {
    session.isLooking = false;
    if (session.roomID > 0) tableOf(session.roomID).leave(session.playerID, MethodName::LOGOUT);
    tell(session, answer(MethodName::LOGOUT));
    _sessions.erase(session.token);
}

// In a game.

void GameServer::moveTile(Session& session, const MethodObject& message) {
    tableOf(session.roomID).moveTile(session.playerID, message.getStringParam(ParamName::TILE_MOVES));
}

void GameServer::getTile(Session& session, const MethodObject&) {
    tableOf(session.roomID).getTile(session.playerID);
}

void GameServer::meld(Session& session, const MethodObject& message) {
    tableOf(session.roomID).meld(session.playerID, message);
}

void GameServer::reshuffle(Session& session, const MethodObject&) {
    tableOf(session.roomID).reshuffle(session.playerID);
}

void GameServer::findNextTurn(Session& session, const MethodObject&) {
    MethodObject reply = answer(MethodName::FIND_NEXT_TURN);
    int number = 0;
    for (MethodObject message : tableOf(session.roomID).findNextTurn(session.playerID)) {
        message.methodParams.insert(message.methodParams.begin(), {ParamName::GAME_LOGIC_TOKEN, session.token});
        reply.set({"SendToServer-" + std::to_string(++number), MessageParser::getReply(message)});
    }
    tell(session, reply);
}

void GameServer::publish(Session& session, const MethodObject& message) {
    MethodObject echo = answer(MethodName::PUBLISH_TO_CLIENTS_MESSAGE);
    for (const MethodParam& param : message.methodParams) {
        if (param.name != ParamName::GAME_LOGIC_TOKEN) echo.set(param);
    }
    // Nobody speaks in another's name.
    echo.set({ParamName::MEMBERSHIP_ID, session.membership});
    const std::string receiver = message.getStringParam(ParamName::SEND_TO);
    for (auto& [token, other] : _sessions) {
        const bool isMeant = receiver.empty() || other.membership == receiver;
        if (other.roomID == session.roomID && other.isLooking && isMeant) tell(other, echo);
    }
}

void GameServer::changeAccess(Session& session, const MethodObject& message) {
    const HostedRoom* room = _rooms.find(session.roomID);
    if (!room || room->owner != session.membership) {
        return refuse(session.channel, MethodName::CHANGE_ROOM_ACCESS_PERMISSION, NOT_KNOWN);
    }
    HostedRoom changed = *room;
    changed.access = message.getIntParam(ParamName::NEW_ACCESS_PERMISSION);
    _rooms.save(changed);
    MethodObject reply = answer(MethodName::CHANGE_ROOM_ACCESS_PERMISSION);
    reply.set({ParamName::NEW_ACCESS_PERMISSION, changed.access});
    tell(session, reply);
}

void GameServer::sayYes(Session& session, const MethodObject& message) {
    tell(session, answer(message.methodName));
}

// What the tables ask for.

void GameServer::tellAll(int roomID, const std::function<MethodObject(const std::string&)>& write) {
    for (auto& [token, session] : _sessions) {
        if (session.roomID == roomID && session.isLooking) tell(session, write(session.playerID));
    }
}

void GameServer::charge(const std::string& membership, int coins, bool hasWon, bool hasPlayed) {
    const Account* known = _accounts.member(membership);
    if (!known) return;
    Account account = *known;
    account.balance += coins;
    account.gamesPlayed += hasPlayed;
    account.gamesWon += hasWon;
    _accounts.save(account);
}

void GameServer::onGameStarted(int roomID, const std::vector<std::string>& memberships) {
    const HostedRoom* room = _rooms.find(roomID);
    const int price = room ? roomType(room->category).price : 0;
    for (const std::string& membership : memberships) charge(membership, -price);
}

void GameServer::onGameEnded(int roomID, const std::string& winner, const std::vector<std::string>& memberships) {
    const HostedRoom* room = _rooms.find(roomID);
    const int prize = room ? roomType(room->category).prize : 0;
    for (const std::string& membership : memberships) {
        const bool hasWon = membership == winner;
        charge(membership, hasWon ? prize : 0, hasWon, true);
    }
}

std::string GameServer::robot(int number) {
    if (_settings.robots.empty()) return "robot" + std::to_string(number);
    const std::string& membership = _settings.robots[static_cast<size_t>(number) % _settings.robots.size()];
    if (!_accounts.member(membership)) {
        constexpr const char* NAMES[] = {"Nova", "Pixel"};
        Account account = _accounts.open({.userName = "robot-" + membership,
                                          .displayName = NAMES[static_cast<size_t>(number) % std::size(NAMES)],
                                          .skill = 4},
                                         toHex(randomBytes(16)));
        account.membershipID = membership;
        _accounts.save(account);
    }
    return membership;
}

}  // namespace tilvora::localserver
