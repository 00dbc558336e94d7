#include "localserver/game/GameTable.h"

#include "base/Crypto.h"
#include "framework/protocol/MethodName.h"

namespace tilvora::localserver {

namespace {

uint64_t seedOf(const HouseRules& rules) {
    if (rules.seed != 0) return rules.seed;
    uint64_t seed = 0;
    for (const char byte : randomBytes(8)) seed = seed << 8 | static_cast<unsigned char>(byte);
    return seed;
}

/// With the racks that the house wants; the others and the pool are left to chance.
Deal dealFor(int players, const HouseRules& rules, Random& random, int jokers) {
    if (rules.racks.empty()) return deal(players, random, jokers);
    Deal cards{.racks = rules.racks, .pool = allTiles(jokers)};
    cards.racks.resize(static_cast<size_t>(players));
    random.shuffle(cards.pool);
    for (const std::vector<Tile>& rack : cards.racks) {
        for (const Tile& tile : rack) std::erase(cards.pool, tile);
    }
    for (std::vector<Tile>& rack : cards.racks) {
        if (!rack.empty()) continue;
        rack.assign(cards.pool.end() - RACK_SIZE, cards.pool.end());
        cards.pool.resize(cards.pool.size() - RACK_SIZE);
    }
    return cards;
}

}  // namespace

MethodObject answer(std::string_view methodName, std::vector<MethodParam> params) {
    params.insert(params.begin(), MethodParam("Result", "OK"));
    return {std::string(methodName), std::move(params)};
}

GameTable::GameTable(int roomID, const Rooms& rooms, TableHost& host, const HouseRules& rules)
    : random(seedOf(rules)), _roomID(roomID), _rooms(rooms), _host(host), _rules(rules) {}

const HostedRoom& GameTable::room() const {
    static const HostedRoom ANY;
    const HostedRoom* room = _rooms.find(_roomID);
    return room ? *room : ANY;
}

MethodObject GameTable::view(std::string_view viewerID) const {
    std::string numbers, ids, members, joined, playing, counts;
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = seats.at(number);
        if (!seat) continue;
        const Game::Player* player = game ? game->find(seat->playerID) : nullptr;
        numbers += std::to_string(number) + ",";
        ids += seat->playerID + ",";
        members += seat->membership + ",";
        joined += seat->hasJoined ? "true," : "false,";
        playing += player ? "true," : "false,";
        counts += std::to_string(player ? static_cast<int>(player->tiles.size()) : -1) + ",";
    }
    // "" is no game: a status would make the client wait for a message.
    MethodObject message = answer(MethodName::GET_TABLE_VIEW,
                                  {{"GameStatus", game                    ? "InProgress"
                                                  : countdown.isRunning() ? "Pending"
                                                                          : ""},
                                   {"GameTurnTimeExpiration", game ? turns.secondsLeft() : countdown.secondsLeft()},
                                   {"AccessPermission", room().access},
                                   {"PlayerSeatNumbers", numbers},
                                   {"PlayerIDs", ids},
                                   {"UserIDs", members},
                                   {"PlayerJoinedGame", joined},
                                   {"PlayerInGame", playing},
                                   {"PlayerNumOfTiles", counts},
                                   {"NumOfPlayers", seats.taken()}});
    if (game) game->addView(message, viewerID);
    return message;
}

Refusal GameTable::sit(const Seat& who, int number) {
    const int old = seats.numberOf(who.playerID);
    const bool isFree = !seats.at(number) && old == 0 && seats.taken() < seatLimit();
    if (number < 1 || number > TableSeats::COUNT || (!isFree && old != number)) return Refusal::NoSeat;
    if (isFree) {
        robots.arrived(who.playerID);
        seats.take(number, who);
        note(who.playerID, "sits down at seat " + std::to_string(number));
    }
    tellAll(answer(MethodName::JOIN_TABLE,
                   {{"JoinPlayerID", who.playerID}, {"JoinUserID", who.membership}, {"JoinPlayerSeat", number}}));
    countdown.review();
    return Refusal::None;
}

Refusal GameTable::joinGame(const std::string& playerID) {
    Seat* seat = seats.find(playerID);
    if (!seat || game) return Refusal::NoGameToJoin;
    seat->hasJoined = true;
    if (!countdown.review(playerID)) {
        tellAll(answer(MethodName::JOIN_GAME,
                       {{"JoinGamePlayerID", playerID}, {"NewGameStartIN", countdown.secondsLeft()}}));
    }
    robots.review();
    return Refusal::None;
}

void GameTable::startGame() {
    std::vector<std::string> ids, people;
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = seats.at(number);
        if (!seat || !seat->hasJoined) continue;
        ids.push_back(seat->playerID);
        if (!seat->isRobot) people.push_back(seat->membership);
    }
    const int players = static_cast<int>(ids.size());
    _turnSeconds = _rules.turnSeconds > 0 ? _rules.turnSeconds : room().turnSeconds;
    Deal cards = dealFor(players, _rules, random, type().jokers());
    const int first = _rules.racks.empty() ? random.whole(0, players - 1) : 0;
    game.emplace(++_games, ids, std::move(cards), static_cast<size_t>(first));
    _host.onGameStarted(_roomID, people);
    note(game->current().id, "begins a game of " + std::to_string(players));
    tellAll([&](const std::string& viewer) {
        MethodObject message = answer(MethodName::START_NEW_GAME, {{"GameTurnTimeOut", _turnSeconds}});
        game->addStart(message, viewer);
        return message;
    });
    turns.begin();
}

void GameTable::endGame() {
    const std::vector<Game::Score> scores = game->scores();
    if (!scores.empty()) note(scores.front().player->id, "wins with " + std::to_string(scores.front().points));
    std::vector<std::string> places;
    for (const Game::Score& score : scores) {
        const Seat* seat = seats.find(score.player->id);
        places.push_back(seat && !seat->isRobot ? seat->membership : "");
    }
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        if (Seat* seat = seats.at(number)) seat->hasJoined = false;
    }
    game.reset();
    countdown.rest();
    _host.onGameEnded(_roomID, places);
    robots.onGameEnded();
}

void GameTable::note(const std::string& playerID, const std::string& deed) {
    if (const Seat* seat = seats.find(playerID)) _host.note(_roomID, seat->membership, deed);
}

bool GameTable::takeOut(const Seat& seat) {
    if (!seat.isRobot) _host.onGameLeft(_roomID, seat.membership);
    return game->leave(seat.playerID);
}

void GameTable::leave(const std::string& playerID, std::string_view methodName) {
    robots.arrived(playerID);
    MethodObject message = answer(methodName);
    bool passesTurn = false, endsGame = false;
    if (Seat* seat = seats.find(playerID)) {
        note(playerID, methodName == MethodName::LEAVE_GAME ? "does not play on" : "stands up");
        if (seat->hasJoined) message.set({"LeaveGamePlayerID", playerID});
        seat->hasJoined = false;
        if (game && game->find(playerID)) {
            passesTurn = takeOut(*seat);
            endsGame = game->isOver();
        }
        if (methodName != MethodName::LEAVE_GAME) {
            message.set({"LeaveTablePlayerID", playerID});
            seats.free(playerID);
        }
    }
    if (methodName == MethodName::LEAVE_ROOM) message.set({"LeaveRoomPlayerID", playerID});

    if (endsGame) {
        turns.finish(methodName, [&](MethodObject& result, const std::string&) { result = message; });
    } else {
        tellAll(message);
        // Clients read of no next turn in a message about a player who leaves.
        if (passesTurn) turns.finish(MethodName::TIMER_EXPIRATION);
    }
    countdown.review();
    robots.review();
}

}  // namespace tilvora::localserver
