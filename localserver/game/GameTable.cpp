#include "localserver/game/GameTable.h"

#include <algorithm>
#include <cmath>

#include "base/Crypto.h"
#include "base/Time.h"
#include "framework/protocol/MethodName.h"

namespace tilvora::localserver {

namespace {

/// Clients show a result only after the last tile has landed, and hear of no new game before that.
constexpr double REST_AFTER_GAME = 3.5;

constexpr size_t PENALTY = 3;          // tiles for an invalid meld
constexpr size_t TIMEOUT_PENALTY = 1;  // and for a turn that nobody ended

uint64_t seedOf(const HouseRules& rules) {
    if (rules.seed != 0) return rules.seed;
    uint64_t seed = 0;
    for (const char byte : randomBytes(8)) seed = seed << 8 | static_cast<unsigned char>(byte);
    return seed;
}

}  // namespace

MethodObject answer(std::string_view methodName) {
    return {std::string(methodName), {{"Result", "OK"}}};
}

GameTable::GameTable(int roomID, int seats, int turnSeconds, TableHost& host, const HouseRules& rules)
    : _roomID(roomID),
      _seatCount(std::min(seats, SEATS)),
      _turnSeconds(rules.turnSeconds > 0 ? rules.turnSeconds : turnSeconds),
      _host(host),
      _rules(rules),
      _random(seedOf(rules)) {}

int GameTable::takenSeats() const {
    return static_cast<int>(std::ranges::count_if(_seats, [](const auto& seat) { return seat.has_value(); }));
}

int GameTable::seatOf(std::string_view playerID) const {
    for (int i = 0; i < SEATS; ++i) {
        const auto& seat = _seats[static_cast<size_t>(i)];
        if (seat && seat->playerID == playerID) return i + 1;
    }
    return 0;
}

int GameTable::secondsLeft() const {
    return _deadline == 0 ? 0 : std::max(0, static_cast<int>(std::lround(_deadline - time().now())));
}

MethodObject GameTable::view(std::string_view viewerID) const {
    MethodObject message = answer(MethodName::GET_TABLE_VIEW);
    std::string seats, ids, members, joined, playing, counts;
    for (int i = 0; i < SEATS; ++i) {
        const auto& seat = _seats[static_cast<size_t>(i)];
        if (!seat) continue;
        const Game::Player* player = _game ? _game->find(seat->playerID) : nullptr;
        seats += std::to_string(i + 1) + ",";
        ids += seat->playerID + ",";
        members += seat->membership + ",";
        joined += seat->hasJoined ? "true," : "false,";
        playing += player ? "true," : "false,";
        counts += std::to_string(player ? static_cast<int>(player->tiles.size()) : -1) + ",";
    }
    // "" is no game: a status would make the client wait for a message.
    message.set({"GameStatus", _game ? "InProgress" : _deadline > 0 ? "Pending" : ""});
    message.set({"GameTurnTimeExpiration", secondsLeft()});
    message.set({"PlayerSeatNumbers", seats});
    message.set({"PlayerIDs", ids});
    message.set({"UserIDs", members});
    message.set({"PlayerJoinedGame", joined});
    message.set({"PlayerInGame", playing});
    message.set({"PlayerNumOfTiles", counts});
    message.set({"NumOfPlayers", takenSeats()});
    if (_game) _game->addView(message, viewerID);
    return message;
}

bool GameTable::sit(const Seat& who, int number) {
    if (number < 1 || number > SEATS || (takenSeats() >= _seatCount && seatOf(who.playerID) == 0)) return false;
    auto& seat = _seats[static_cast<size_t>(number - 1)];
    if (seat && seat->playerID != who.playerID) return false;
    if (const int old = seatOf(who.playerID); old != 0 && old != number) return false;
    if (!seat) seat = who;
    _host.tellAll(_roomID, [&](const std::string&) {
        MethodObject message = answer(MethodName::JOIN_TABLE);
        message.set({"JoinPlayerID", who.playerID});
        message.set({"JoinUserID", who.membership});
        message.set({"JoinPlayerSeat", number});
        return message;
    });
    return true;
}

void GameTable::joinGame(const std::string& playerID) {
    const int number = seatOf(playerID);
    if (number == 0 || _game) return;
    Seat& seat = *_seats[static_cast<size_t>(number - 1)];
    seat.hasJoined = true;
    if (!seat.isRobot && takenSeats() == 1 && _rules.robots > 0) time().restart(1, this, &GameTable::seatRobots);
    countDown();
    _host.tellAll(_roomID, [&](const std::string&) {
        MethodObject message = answer(MethodName::JOIN_GAME);
        message.set({"JoinGamePlayerID", playerID});
        message.set({"NewGameStartIN", secondsLeft()});
        return message;
    });
}

void GameTable::seatRobots() {
    for (int i = 0; i < _rules.robots; ++i) {
        const std::string membership = _host.robot(i);
        for (int seat = 1; seat <= SEATS; ++seat) {
            if (sit({.playerID = "robot" + std::to_string(i), .membership = membership, .isRobot = true}, seat)) break;
        }
    }
    for (const auto& seat : _seats) {
        if (seat && seat->isRobot) joinGame(seat->playerID);
    }
}

void GameTable::countDown() {
    const auto ready = std::ranges::count_if(_seats, [](const auto& seat) { return seat && seat->hasJoined; });
    if (_game || ready < 2 || _deadline > 0) return;
    const double wait = std::max(0.0, _restUntil - time().now()) + _rules.countdown;
    _deadline = time().now() + wait;
    time().restart(wait, this, &GameTable::startGame);
}

void GameTable::startGame() {
    _deadline = 0;
    std::vector<std::string> ids, memberships;
    for (const auto& seat : _seats) {
        if (!seat || !seat->hasJoined) continue;
        ids.push_back(seat->playerID);
        if (!seat->isRobot) memberships.push_back(seat->membership);
    }
    if (ids.size() < 2 || memberships.empty()) return;
    _game.emplace(++_games, ids, _random);
    _host.onGameStarted(_roomID, memberships);
    _host.tellAll(_roomID, [&](const std::string& viewer) {
        MethodObject message = answer(MethodName::START_NEW_GAME);
        _game->addStart(message, viewer);
        message.set({"GameTurnTimeOut", _turnSeconds});
        return message;
    });
    startTurn();
}

void GameTable::startTurn() {
    _deadline = time().now() + _turnSeconds;
    time().restart(_turnSeconds, this, &GameTable::onTurnTime);
    const auto& seat = _seats[static_cast<size_t>(seatOf(_game->current().id) - 1)];
    if (seat->isRobot) time().restart(_rules.robotPause, this, &GameTable::playRobot);
}

void GameTable::finishTurn(std::string_view methodName, const Write& write, After after) {
    time().cancel(this, &GameTable::onTurnTime);
    time().cancel(this, &GameTable::playRobot);
    _deadline = 0;
    const bool isOver = after == After::Result || _game->isOver();
    if (!isOver) _game->passTurn();
    _host.tellAll(_roomID, [&](const std::string& viewer) {
        MethodObject message = answer(methodName);
        write(message, viewer);
        if (isOver) {
            _game->addResult(message);
        } else {
            _game->addTurn(message, viewer);
        }
        return message;
    });
    if (isOver) {
        MethodObject result;
        endGame(_game->addResult(result));
    } else {
        startTurn();
    }
}

void GameTable::endGame(const std::string& winner) {
    std::vector<std::string> memberships;
    std::string winnersMembership;
    for (auto& seat : _seats) {
        if (!seat) continue;
        if (_game->find(seat->playerID) && !seat->isRobot) memberships.push_back(seat->membership);
        if (seat->playerID == winner) winnersMembership = seat->membership;
        seat->hasJoined = false;
    }
    _game.reset();
    _restUntil = time().now() + REST_AFTER_GAME;
    _host.onGameEnded(_roomID, winnersMembership, memberships);
    // Robots are always up for another one.
    const bool hasRobots = std::ranges::any_of(_seats, [](const auto& seat) { return seat && seat->isRobot; });
    if (hasRobots) time().restart(REST_AFTER_GAME + 0.5, this, &GameTable::seatRobots);
}

void GameTable::onTurnTime() {
    const std::string skipped = _game->current().id;
    const std::vector<Tile> penalty = _game->draw(TIMEOUT_PENALTY);
    finishTurn(
        MethodName::TIMER_EXPIRATION,
        [&](MethodObject& message, const std::string& viewer) {
            message.set({"SkipTurnPlayerID", skipped});
            message.set({"PenaltyTiles", viewer == skipped ? textOf(penalty) : ""});
            message.set({"PenaltyTilesCount", static_cast<int>(penalty.size())});
        },
        penalty.empty() ? After::Result : After::NextTurn);
}

void GameTable::moveTile(const std::string& playerID, const std::string& moves) {
    if (!isTurnOf(playerID)) return;
    _game->addMoves(moves);
    _host.tellAll(_roomID, [&](const std::string&) {
        MethodObject message = answer(MethodName::TILES_MOVE);
        message.set({"TilesMove", moves});
        message.set({"PlayerID", playerID});
        return message;
    });
}

void GameTable::getTile(const std::string& playerID) {
    if (!isTurnOf(playerID)) return;
    const std::vector<Tile> drawn = _game->draw();
    finishTurn(
        MethodName::GET_TILE_FROM_POOL,
        [&](MethodObject& message, const std::string& viewer) {
            message.set({"TilesFromPool", viewer == playerID ? textOf(drawn) : ""});
        },
        _game->poolSize() == 0 ? After::Result : After::NextTurn);
}

void GameTable::meld(const std::string& playerID, const MethodObject& request) {
    if (!isTurnOf(playerID)) return;
    const TurnFault fault =
        _game->meld(request.getStringParam("TableSets"), request.getStringParam("CurrentPlayerRack"));
    if (fault != TurnFault::None) return refuseMeld(playerID, fault);
    finishTurn(
        MethodName::MELD, [](MethodObject&, const std::string&) {}, After::NextTurn);
}

void GameTable::refuseMeld(const std::string& playerID, TurnFault fault) {
    const bool isSilent = fault == TurnFault::TilesMissing || fault == TurnFault::NothingLaid;
    const int code = isSilent                            ? 1803
                     : fault == TurnFault::InvalidSet    ? 1802
                     : fault == TurnFault::InitialTooFew ? 1800
                                                         : 1801;
    if (isSilent) {
        // The client is out of step: it asks for a view, and the turn goes on.
        _host.tellAll(_roomID, [&](const std::string& viewer) {
            if (viewer != playerID) return MethodObject();
            return MethodObject{std::string(MethodName::MELD), {{"Result", "Error"}, {"ErrorCode", code}}};
        });
        return;
    }
    const std::vector<Tile> penalty = _game->draw(PENALTY);
    finishTurn(
        MethodName::MELD,
        [&](MethodObject& message, const std::string& viewer) {
            message.set({"Result", "Error"});
            message.set({"ErrorCode", code});
            message.set({"RequestorPlayerID", playerID});
            message.set({"PenaltyTiles", viewer == playerID ? textOf(penalty) : ""});
            message.set({"PenaltyTilesCount", static_cast<int>(penalty.size())});
        },
        penalty.empty() ? After::Result : After::NextTurn);
}

void GameTable::reshuffle(const std::string& playerID) {
    if (!_game) return;
    const std::vector<Tile> tiles = _game->reshuffle(playerID, _random);
    if (tiles.empty()) return;
    _host.tellAll(_roomID, [&](const std::string& viewer) {
        MethodObject message = answer(MethodName::RESHUFFLE);
        message.set({"PlayerID", playerID});
        message.set({"Tiles", viewer == playerID ? textOf(tiles) : ""});
        return message;
    });
}

std::vector<MethodObject> GameTable::findNextTurn(const std::string& playerID) const {
    std::vector<MethodObject> messages;
    if (!isTurnOf(playerID)) return messages;
    const Game::Player& player = _game->current();
    const auto laid = laySets(_game->table(), player.tiles, player.hasMelded);
    if (!laid) return {{std::string(MethodName::GET_TILE_FROM_POOL), {{"CurrentPlayerRack", ""}}}};
    const std::vector<Tile> before = _game->table().tiles();
    laid->forEach([&](Tile tile, Cell cell) {
        if (std::ranges::find(before, tile) != before.end()) return;
        Cell source;
        player.order.forEach([&](Tile other, Cell place) {
            if (other == tile) source = place;
        });
        const Move move{{{tile.value, tile.deck, RACK_TO_TABLE, source, cell}}, {}};
        messages.push_back({std::string(MethodName::TILES_MOVE), {{"TilesMove", move.moveToString()}}});
    });
    std::string sets;
    for (const std::string& set : laid->getMatrixAsSets()) sets += set;
    messages.push_back({std::string(MethodName::MELD), {{"CurrentPlayerRack", ""}, {"TableSets", sets}}});
    return messages;
}

void GameTable::playRobot() {
    const std::string robot = _game->current().id;
    for (const MethodObject& message : findNextTurn(robot)) {
        if (message.methodName == MethodName::TILES_MOVE) {
            moveTile(robot, message.getStringParam("TilesMove"));
        } else if (message.methodName == MethodName::MELD) {
            return meld(robot, message);
        } else {
            return getTile(robot);
        }
    }
}

void GameTable::leave(const std::string& playerID, std::string_view methodName, bool keepsSeat) {
    const int number = seatOf(playerID);
    const bool wasInGame = _game && _game->find(playerID);
    const auto write = [&](MethodObject& message, const std::string&) {
        if (number != 0 && !keepsSeat) message.set({"LeaveTablePlayerID", playerID});
        if (wasInGame) message.set({"LeaveGamePlayerID", playerID});
        if (methodName == MethodName::LEAVE_ROOM) message.set({"LeaveRoomPlayerID", playerID});
    };
    if (number != 0) {
        auto& seat = _seats[static_cast<size_t>(number - 1)];
        seat->hasJoined = false;
    }
    const bool passes = wasInGame && _game->leave(playerID);
    if (wasInGame && (passes || _game->isOver())) {
        finishTurn(methodName, write, After::NextTurn);
    } else {
        _host.tellAll(_roomID, [&](const std::string& viewer) {
            MethodObject message = answer(methodName);
            write(message, viewer);
            return message;
        });
    }
    if (number != 0 && !keepsSeat) _seats[static_cast<size_t>(number - 1)].reset();
    // Robots do not play with each other.
    const bool hasPeople = std::ranges::any_of(_seats, [](const auto& seat) { return seat && !seat->isRobot; });
    if (hasPeople) return;
    time().cancel(this);
    _game.reset();
    _deadline = 0;
    _seats = {};
}

}  // namespace tilvora::localserver
