/*
 * Keeps the player's tiles in _matrix and reports changes to the view. Server updates and local
 * moves change the matrix first and raise the event afterwards, because the view reads the tiles
 * from the model. Where a check for a visible screen stands before an event, it holds back only
 * the event, not the new tiles. _gameID ties the tiles to a game, so that a full update can tell
 * whether the player's own order is still worth keeping.
 */
#include "logic/model/RackModel.h"

#include "framework/Labels.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "logic/rules/Dealer.h"

namespace tilvora {

// Tiles laid in this turn are added back: with three on the table, a rack of RACK_SIZE - 3 still
// counts as dealt. A first meld rules it out.
bool RackModel::isAsDealt() const {
    const PlayerModel* self = models().table.selfPlayer();
    const size_t laid = HistoryManager::instance().laidTiles().size();  // in this turn: they can still go back
    return myTurnsCounter == 0 && _matrix.tiles().size() + laid == RACK_SIZE && !(self && self->hasMelded);
}

void RackModel::updateStartGame(const std::string& tiles) {
    myTurnsCounter = 0;
    // The game model must have its new number by now, or the next full update takes this rack for
    // another game's.
    _gameID = models().game.gameID;
    _matrix.initFromString(tiles);
    ScreenState::markLastInGamePresence();
    if (isSeen()) queue(RackModelEvent::GAME_START);
}

void RackModel::updateAllProperties(const std::string& tiles, const RackModelEvent::Updated& update) {
    const Matrix before = _matrix;
    _matrix.initFromString(tiles);
    // The exchange stores the new number and hands back the old one, so the comparison is between
    // the previous game and the current one.
    const bool isSameGame = std::exchange(_gameID, models().game.gameID) == models().game.gameID;
    if (!isSameGame) myTurnsCounter = 0;
    // The text's order replaces the player's, so the old arrangement is laid over it again. After
    // a reshuffle or in another game it has no meaning.
    if (isSameGame && !update.isAfterReshuffle) _matrix.arrangeLike(before);
    if (isSeen()) queue(RackModelEvent::UPDATE_ALL, update);
}

void RackModel::updatePassTurn(const std::string& tiles, const RackModelEvent::TurnPassed& turn) {
    // Only a rack that agrees with the text ends the turn here. Otherwise no PASS_TURN goes out,
    // and the table view is requested instead.
    if (_matrix.validatedMatrixFromString(tiles)) return updatePassTurn(turn);
    if (!ScreenState::isBG()) ScreenState::markLastInGamePresence();
    models().requests().getTableView();
}

void RackModel::updatePassTurn(const RackModelEvent::TurnPassed& turn) {
    if (!ScreenState::isBG()) ScreenState::markLastInGamePresence();
    _matrix.resetTilesRemovedCount();
    if (isSeen()) queue(RackModelEvent::PASS_TURN, turn);
}

void RackModel::updateGameEnd() {
    _gameID = 0;  // the next game may have the same number, in another room
    _matrix.initFromString("");
    if (isSeen()) queue(RackModelEvent::GAME_END);
}

void RackModel::setTiles(const std::string& tiles, When when) {
    // An empty text means redraw what is there; it does not clear the rack, as it does in
    // updateGameEnd.
    if (!tiles.empty()) _matrix.initFromString(tiles);
    if (ScreenState::isBG()) return;
    if (when == When::AtOnce) {
        send(RackModelEvent::SET_TILES, {});
    } else {
        queue(RackModelEvent::SET_TILES, {});
    }
}

void RackModel::addTiles(const std::string& tiles, int count) {
    // The matrix takes the tiles even if the conditions below keep the event back.
    std::vector<Matrix::Added> added = _matrix.updateFromString(tiles);
    const bool isTurn = models().table.getPlayerByID(models().game.nextTurnPlayerID) != nullptr;
    if (isSeen() && count > 0 && isTurn) send(RackModelEvent::TILES_ADDED, {std::move(added)});
}

// Works on a copy of the move, so a refusal leaves the caller's move as it was. On success the
// caller gets the cells really used, which may differ from those asked for.
bool RackModel::updateTileMove(Move& move, Step step, Show show) {
    // The tile may have been sorted away since, and its twin stand in that cell.
    Move exact = move;
    if (step != Step::Put) _matrix.fixMovePosition(exact);
    if (step == Step::Put) findCells(exact);
    if (!_matrix.updateTileMove(exact, step)) return false;
    move = std::move(exact);
    if (step != Step::Lift && show == Show::Yes && isSeen()) send(RackModelEvent::TILES_MOVE, move);
    return true;
}

// Fills a copy of the rack as it goes, so that two entries never share a cell just found free: if
// both want the same one, the first gets it and the second is sent to freeCell(). In a full rack
// the wish stays, and updateTileMove decides.
void RackModel::findCells(Move& move) const {
    Matrix rack = _matrix;
    for (Move::Entry& entry : move.entries) {
        const bool isFree = rack.isInside(entry.destination) && !rack.getFrom(entry.destination).isThere();
        if (!isFree) entry.destination = rack.freeCell().value_or(entry.destination);
        rack.insertAt({0, 1}, entry.destination);
    }
}

void RackModel::updateGameButtons(When when, bool undoIsSetTableToRack) {
    if (ScreenState::isBG()) return;
    const bool hasHistory = !_matrix.noTileRemoved();
    // The rack counts removed tiles but the table none: the two disagree, so this is tracked and
    // the buttons stay as they are.
    if (hasHistory && models().table.matrix().noTileRemoved()) {
        track("Error_RackShiftBug");
        return;
    }
    const RackModelEvent::Buttons buttons{hasHistory, undoIsSetTableToRack};
    if (when == When::AtOnce) {
        send(RackModelEvent::GAME_BUTTONS_CHANGED, RackModelEvent::Buttons(buttons));
    } else {
        queue(RackModelEvent::GAME_BUTTONS_CHANGED, buttons);
    }
}

int RackModel::sortByColor(Jokers jokers) {
    return take(tilvora::sortByColor(_matrix, jokers));
}

int RackModel::sortByNumber(Jokers jokers) {
    return take(tilvora::sortByNumber(_matrix, jokers));
}

int RackModel::take(RackSort&& sorted) {
    // A tile that came from the table can only be taken back to where it stood.
    HistoryManager& history = HistoryManager::instance();
    // Must come before the assignment, since the rearrangement is worked out from the old rack.
    // With an empty history nothing is recorded, and neither is a sort that changes nothing.
    if (!history.isEmpty() && _matrix != sorted.rack) history.addMove(rearrangement(_matrix, sorted.rack));
    _matrix = std::move(sorted.rack);
    send(RackModelEvent::SET_TILES, {.afterSort = true});
    return sorted.score;
}

void RackModel::startAutoMode(const RackModelEvent::AutoMode& mode) {
    send(RackModelEvent::START_AUTO_MODE, RackModelEvent::AutoMode(mode));
}

void RackModel::endAutoMode() {
    send(RackModelEvent::END_AUTO_MODE);
}

void RackModel::onReshuffleBuyingResult(bool isDone) {
    send(RackModelEvent::RESHUFFLE_BUYING_RESULT, {isDone});
}

}  // namespace tilvora
