/*
 * Runs one table: people and robots take seats, join, play a game and may keep their seats for the
 * next. sit(), joinGame() and leave() change the seats first and then have the countdown look
 * again. startGame() deals for the seats with hasJoined and hands over to the turns; endGame()
 * drops the game, clears hasJoined and reports the places. Whether `game` holds a value tells a
 * running game from the time between games.
 */
#include "localserver/game/GameTable.h"

#include <utility>

#include "base/Crypto.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"

namespace tilvora::localserver {

namespace {

uint64_t seedOf(const HouseRules& rules) {
    if (rules.seed != 0) return rules.seed;
    uint64_t seed = 0;
    // The cast keeps a byte from 0x80 up from turning negative and filling the upper bits with
    // ones: 0x01 and then 0x80 make 0x0180.
    for (const char byte : randomBytes(8)) seed = seed << 8 | static_cast<unsigned char>(byte);
    return seed;
}

/// With the racks that the rules name; the others and the pool are left to chance.
Deal dealFor(int players, const HouseRules& rules, Random& random, int jokers) {
    if (rules.racks.empty()) return deal(players, random, jokers);
    Deal cards{.racks = rules.racks, .pool = allTiles(jokers)};
    // With one rack named and three players, two empty racks are added; racks beyond the number of
    // players are dropped. An empty rack is one to be filled by chance below.
    cards.racks.resize(static_cast<size_t>(players));
    random.shuffle(cards.pool);
    // The named tiles leave the pool before any rack is filled from it, or they could be dealt
    // twice.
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

GameTable::GameTable(int roomID, const Rooms& rooms, TableHost& host, const HouseRules& rules)
    : random(seedOf(rules)), _roomID(roomID), _rooms(rooms), _host(host), _rules(rules) {}

// Looked up on each call, so callers see the room as it is now. One that isn't found reads as a
// default room.
const HostedRoom& GameTable::room() const {
    static const HostedRoom ANY;
    const HostedRoom* room = _rooms.find(_roomID);
    return room ? *room : ANY;
}

ServerMessage GameTable::view(std::string_view viewerID) const {
    ServerMessage message = answer(MethodName::GET_TABLE_VIEW);
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = seats.at(number);
        if (!seat) continue;
        // Null also for someone who sits here but isn't in the running game. A taken seat adds one
        // entry to each of these lists, so they stay in step; "-1" stands where there is no tile
        // count.
        const Game::Player* player = game ? game->find(seat->playerID) : nullptr;
        message.players.seats.push_back(std::to_string(number));
        message.players.ids.push_back(seat->playerID);
        message.players.memberships.push_back(seat->membership);
        message.players.haveJoined.push_back(seat->hasJoined ? "true" : "false");
        message.players.arePlaying.push_back(player ? "true" : "false");
        message.players.tiles.push_back(player ? std::to_string(player->tiles.size()) : "-1");
    }
    message.table.access = room().access;
    if (game) {
        message.table.status = GameStatus::PROGRESS;
        message.table.secondsLeft = {turns.secondsLeft()};
        game->addView(message, viewerID);
    } else if (countdown.isRunning()) {
        message.table.status = GameStatus::PENDING;
        message.table.secondsLeft = {countdown.secondsLeft()};
    }  // else none: a status would make the client wait for a message
    return message;
}

Refusal GameTable::sit(const Seat& who, int number) {
    // A person who stood up may want the seat again that a robot has taken since.
    if (!who.isRobot && !game && seats.taken() >= seatLimit()) robots.expect(who.playerID);
    const int old = seats.numberOf(who.playerID);
    // Counted after expect(), which may have made room. A player has one seat: whoever sits at 2
    // and asks for 3 gets NoSeat, while asking for 2 again before joining only has it announced
    // once more.
    const bool isFree = !seats.at(number) && old == 0 && seats.taken() < seatLimit();
    // Clients take who sits down for one who has not joined a game yet.
    const bool isTheirs = old > 0 && old == number && !seats.at(old)->hasJoined;
    if (number < 1 || number > TableSeats::COUNT || (!isFree && !isTheirs)) return Refusal::NoSeat;
    if (isFree) {
        robots.arrived(who.playerID);
        seats.take(number, who);
        note(who.playerID, "sits down at seat " + std::to_string(number));
    }
    ServerMessage message = answer(MethodName::JOIN_TABLE);
    message.arrival = {.playerID = who.playerID, .membershipID = who.membership, .seat = number};
    tellAll(message);
    countdown.review();
    return Refusal::None;
}

Refusal GameTable::joinGame(const std::string& playerID) {
    Seat* seat = seats.find(playerID);
    if (!seat || game) return Refusal::NoGameToJoin;
    seat->hasJoined = true;
    seat->isAwaited = false;
    if (!countdown.review(playerID)) {
        ServerMessage message = answer(MethodName::JOIN_GAME);
        message.countdown = {.playerID = playerID, .seconds = {countdown.secondsLeft()}};
        tellAll(message);
    }
    robots.review();
    return Refusal::None;
}

void GameTable::forgetAbsent() {
    // Goes by numbers and looks each seat up anew, as leave() changes the seats. LEAVE_GAME takes
    // back the joining but not the seat.
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        const Seat* seat = seats.at(number);
        if (!seat || !seat->hasJoined || seat->isRobot || _host.canPlay(_roomID, seat->playerID)) continue;
        leave(std::string(seat->playerID), MethodName::LEAVE_GAME);
    }
}

void GameTable::startGame() {
    std::vector<std::string> ids, people;
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        Seat* seat = seats.at(number);
        if (!seat || !seat->hasJoined) continue;
        ids.push_back(seat->playerID);
        if (!seat->isRobot) people.push_back(seat->membership);
        // A bought robot is reported once: exchange() sets hasPlayed and gives back the old value,
        // so its later games tell the host nothing.
        if (!seat->buyer.empty() && !std::exchange(seat->hasPlayed, true)) _host.onRobotPlays(_roomID, seat->buyer);
    }
    const int players = static_cast<int>(ids.size());
    Deal cards = dealFor(players, _rules, random, type().jokers());
    // With named racks the first joined seat begins, so that such a game doesn't start by chance.
    // At least one seat must have joined.
    const int first = _rules.racks.empty() ? random.whole(0, players - 1) : 0;
    game.emplace(++_games, ids, std::move(cards), static_cast<size_t>(first));
    const TableHost::Terms terms = _host.onGameStarted(_roomID, people, players - static_cast<int>(people.size()));
    robots.onGameStarted(terms.robotStrength);
    _turnSeconds = _rules.turnSeconds > 0 ? _rules.turnSeconds : terms.turnSeconds;
    note(game->current().id, "begins a game of " + std::to_string(players));
    tellAll([&](const std::string& viewer) {
        ServerMessage message = answer(MethodName::START_NEW_GAME);
        message.turn.seconds = {_turnSeconds};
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
        // A robot's place is left empty, and so is that of a player who has given up the seat.
        places.push_back(seat && !seat->isRobot ? seat->membership : "");
    }
    for (int number = 1; number <= TableSeats::COUNT; ++number) {
        // exchange() stands first so that hasJoined is cleared for robots too; only people who had
        // joined are then awaited.
        if (Seat* seat = seats.at(number)) seat->isAwaited = std::exchange(seat->hasJoined, false) && !seat->isRobot;
    }
    // Dropped after the last use of the scores, which point to players, and before the host and
    // the robots hear of the end.
    game.reset();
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

// The departure adds up: LEAVE_GAME names at most the game, LEAVE_TABLE and LOGOUT also the table,
// and LEAVE_ROOM the room as well, even for a player without a seat.
void GameTable::leave(const std::string& playerID, std::string_view methodName) {
    robots.arrived(playerID);
    ServerMessage message = answer(methodName);
    bool passesTurn = false, endsGame = false;
    if (Seat* seat = seats.find(playerID)) {
        note(playerID, methodName == MethodName::LEAVE_GAME ? "does not play on" : "stands up");
        if (seat->hasJoined) message.departure.fromGame = playerID;
        seat->hasJoined = seat->isAwaited = false;
        if (game && game->find(playerID)) {
            passesTurn = takeOut(*seat);
            endsGame = game->isOver();
        }
        if (methodName != MethodName::LEAVE_GAME) {
            message.departure.fromTable = playerID;
            seats.free(playerID);
        }
    }
    if (methodName == MethodName::LEAVE_ROOM) message.departure.fromRoom = playerID;

    if (endsGame) {
        // The departure goes into the message about the result instead of being told by itself.
        turns.finish(methodName, [&](ServerMessage& result, const std::string&) { result = message; });
    } else {
        tellAll(message);
        // Clients read of no next turn in a message about a player who leaves.
        if (passesTurn) turns.finish(MethodName::TIMER_EXPIRATION);
    }
    countdown.review();
    robots.review();
}

}  // namespace tilvora::localserver
