/*
 * Drives the turns of a table's game. A turn starts in begin, which sets the clock and lets a
 * robot play if it is the robot's turn. Drawing, melding and running out of time lead to finish,
 * which stops the clock, passes the turn, tells everybody and calls begin again, or ends the game
 * when it is over. Moving a tile and reshuffling leave turn and clock as they are. What finish
 * tells is written for each viewer, so that tiles are shown to their owner and only counted for
 * the others.
 */
#include "localserver/game/TableTurns.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

namespace {

constexpr size_t MELD_PENALTY = 3, TIME_PENALTY = 1;  // tiles
constexpr int MOST_MISSED = 3;                        // turns in a row, then the player is out

// Laying nothing or leaving tiles out becomes OutOfStep, which meld returns without ending the
// turn; faults of the sets or of a first meld cost a penalty.
Refusal refusalOf(TurnFault fault) {
    switch (fault) {
        case TurnFault::None: return Refusal::None;
        case TurnFault::InvalidSet: return Refusal::InvalidSet;
        case TurnFault::InitialTooFew: return Refusal::MeldTooLow;
        case TurnFault::InitialNotOwn: return Refusal::MeldNotOwn;
        case TurnFault::NothingLaid:
        case TurnFault::TilesMissing: break;
    }
    return Refusal::OutOfStep;
}

}  // namespace

bool TableTurns::isTurnOf(const std::string& playerID) const {
    return _table.game && _table.game->current().id == playerID;
}

// Rounds to the nearest second, so 0.6 gives 1 and 0.4 gives 0; once the end has passed it stays
// at 0.
int TableTurns::secondsLeft() const {
    return std::max(0, static_cast<int>(std::lround(_end - time().now())));
}

// Needs a running game whose current player has a seat, since neither is checked here.
void TableTurns::begin() {
    const int seconds = _table.turnSeconds();
    _end = time().now() + seconds;
    time().restart(seconds, this, &TableTurns::onTime);
    if (_table.seats.find(_table.game->current().id)->isRobot) _table.robots.playTurn();
}

void TableTurns::finish(std::string_view methodName, const Write& write) {
    time().cancel(this);
    _table.robots.stopTurn();
    Game& game = *_table.game;
    // Read once, before the turn passes, so that the messages and the step after them agree on
    // whether the game has ended.
    const bool isOver = game.isOver();
    isOver ? _table.countdown.rest() : game.passTurn();
    _table.tellAll([&](const std::string& viewer) {
        ServerMessage message = answer(methodName);
        write(message, viewer);
        if (isOver) {
            game.addResult(message);
            message.countdown.seconds = {_table.countdown.secondsLeft()};
        } else {
            game.addTurn(message, viewer);
        }
        return message;
    });
    if (isOver) {
        _table.endGame();
    } else {
        begin();
    }
}

void TableTurns::onTime() {
    Game& game = *_table.game;
    // A copy, because finish passes the turn before the messages are written, and the current
    // player is then another one.
    const std::string skipped = game.current().id;
    _table.note(skipped, "lets the time run out");
    // The third miss in a row puts the player out without a penalty tile; the first and second
    // cost one tile and the turn.
    if (game.miss() >= MOST_MISSED) return throwOut(skipped);
    const std::vector<Tile> penalty = game.penalise(TIME_PENALTY);
    finish(MethodName::TIMER_EXPIRATION, [&](ServerMessage& message, const std::string& viewer) {
        // The skipped player reads which tiles came, the others only how many.
        message.penalty = {.skippedPlayerID = skipped,
                           .tiles = viewer == skipped ? textOf(penalty) : "",
                           .count = static_cast<int>(penalty.size())};
    });
}

// The seat is freed last, because takeOut still needs it, and finish comes after both so that it
// sees whether the game is over without this player. The ID is used to the end, so it must not
// refer to a string that goes away with the seat or the player; onTime passes its own copy.
void TableTurns::throwOut(const std::string& playerID) {
    _table.note(playerID, "is thrown out");
    _table.takeOut(*_table.seats.find(playerID));
    _table.seats.free(playerID);
    finish(MethodName::TIMER_EXPIRATION, [&](ServerMessage& message, const std::string&) {
        message.penalty.skippedPlayerID = playerID;
        message.departure = {.fromGame = playerID, .fromTable = playerID, .isForced = true};
    });
    _table.robots.review();
}

// The turn is checked first, so moves out of turn never reach the game.
Refusal TableTurns::moveTile(const std::string& playerID, const std::string& moves) {
    if (!isTurnOf(playerID) || !_table.game->addMoves(moves)) return Refusal::OutOfStep;
    ServerMessage message = answer(MethodName::TILES_MOVE);
    message.playerID = playerID;
    message.table.moves = moves;
    _table.tellAll(message);
    return Refusal::None;
}

Refusal TableTurns::getTile(const std::string& playerID, const std::string& rack) {
    if (!isTurnOf(playerID)) return Refusal::OutOfStep;
    _table.note(playerID, "draws a tile");
    // Drawn before finish, which asks whether the game is over.
    const std::vector<Tile> drawn = _table.game->draw(rack);
    finish(MethodName::GET_TILE_FROM_POOL, [&](ServerMessage& message, const std::string& viewer) {
        if (viewer == playerID) message.rack.drawn = textOf(drawn);
    });
    return Refusal::None;
}

Refusal TableTurns::meld(const std::string& playerID, const std::string& sets, const std::string& rack) {
    if (!isTurnOf(playerID)) return Refusal::OutOfStep;
    const Refusal refusal = refusalOf(_table.game->meld(sets, rack));
    // Out of step, the client asks for a view, and the turn goes on.
    if (refusal == Refusal::OutOfStep) return refusal;
    _table.note(playerID, refusal == Refusal::None ? "melds" : "melds what is not allowed");
    if (refusal == Refusal::None) {
        finish(MethodName::MELD);
    } else {
        refuseMeld(playerID, refusal);
    }
    // The refusal has already gone to everybody with the penalty, so the caller gets None here
    // too.
    return Refusal::None;
}

void TableTurns::refuseMeld(const std::string& playerID, Refusal refusal) {
    const std::vector<Tile> penalty = _table.game->penalise(MELD_PENALTY);
    finish(MethodName::MELD, [&](ServerMessage& message, const std::string& viewer) {
        message.isRefused = true;
        message.refusal.code = refusal;
        message.penalty = {.refusedPlayerID = playerID,
                           .tiles = viewer == playerID ? textOf(penalty) : "",
                           .count = static_cast<int>(penalty.size())};
    });
}

// Asks for a game but not for the turn, so a player may do this while another plays. The others
// hear who did it, not the new places.
Refusal TableTurns::reshuffle(const std::string& playerID) {
    if (!_table.game) return Refusal::NotAllowed;
    const std::vector<Tile> tiles = _table.game->reshuffle(playerID, _table.random);
    if (tiles.empty()) return Refusal::NotAllowed;
    _table.tellAll([&](const std::string& viewer) {
        ServerMessage message = answer(MethodName::RESHUFFLE);
        message.playerID = playerID;
        if (viewer == playerID) message.rack.places = textOf(tiles);
        return message;
    });
    return Refusal::None;
}

std::vector<MethodObject> TableTurns::findNextTurn(const std::string& playerID) {
    if (!isTurnOf(playerID)) return {};
    constexpr int SPARE = 4;  // seconds, for the end of the turn and slow lines
    // As well as the others here play. Clients send one message a second: half of them are for tiles of the table.
    RobotLevel level = _table.robots.level();
    level.adding = 1;
    // With 30 seconds left at most (30 - 4) / 2 = 13 tiles are moved, with 5 seconds none.
    level.mostMoved = std::min(level.mostMoved, (secondsLeft() - SPARE) / 2);
    const RobotTurn turn = _table.robots.think(level);
    if (turn.steps.empty()) return {{std::string(MethodName::GET_TILE_FROM_POOL), {}}};
    std::vector<MethodObject> messages;
    Game after = *_table.game;  // refuses what the player has laid before they asked, as after a lost connection
    // Steps are tried on the copy in order, each on top of those before it, and one that it
    // refuses is not sent.
    for (const RobotTurn::Step& step : turn.steps) {
        const std::string moves = step.move.moveToString();
        if (after.addMoves(moves))
            messages.push_back({std::string(MethodName::TILES_MOVE), {{ParamName::TILE_MOVES, moves}}});
    }
    messages.push_back(
        {std::string(MethodName::MELD), {{ParamName::TABLE_SETS, join(turn.table.getMatrixAsSets(), "")}}});
    return messages;
}

}  // namespace tilvora::localserver
