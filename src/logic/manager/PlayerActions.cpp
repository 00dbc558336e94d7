/*
 * Carries out what the player does with tiles, on the local rack and table and towards the server.
 * A played move is sent first and then applied here, and enters the history only if that worked;
 * undo() and takeLaidBack() draw on this history. Sending a move depends on turn and token, while
 * moveTilesSwitch() looks at neither, so it also serves moves that the server is not told of.
 * Where the local state does not allow an action, the server's table is asked for instead.
 */
#include "logic/manager/PlayerActions.h"

#include <algorithm>

#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// Lifts from one grid and puts into the other. What cannot be put goes back to where it was.
template <class From, class To>
bool pass(Move& move, From& from, To& to, Show show) {
    if (!from.updateTileMove(move, Step::Lift, show)) return false;
    if (to.updateTileMove(move, Step::Put, show)) return true;
    // Turned round, the move names its old source as the target, so a tile lifted from rack cell A
    // is put on A again.
    move.setUndoMove();
    from.updateTileMove(move, Step::Put, show);
    return false;
}

bool namesTileOf(const RackModel& rack, const Move& move) {
    const std::vector<Tile> held = rack.matrix().tiles();
    // One shared tile is enough. Value and deck must both match: the same value from the other
    // deck is another tile.
    return std::ranges::any_of(move.entries, [&](const Move::Entry& entry) {
        return std::ranges::any_of(
            held, [&](const Tile& tile) { return tile.value == entry.value && tile.deck == entry.deck; });
    });
}

}  // namespace

void PlayerActions::play(const Move& move) {
    if (move.kind() == RACK_TO_RACK) {
        game().send(GameModelEvent::PLAYER_IS_THERE);  // the server hears nothing, and goes on counting lost turns
    } else {
        noteActivity();
        tilesMove(move);
    }
    if (moveTilesSwitch(move)) {
        return HistoryManager::instance().addMove(move);
    }
    // The screen may show what did not happen.
    models().table.setTiles();
    models().rack.setTiles("", RackModel::When::AtOnce);
    if (move.kind() != RACK_TO_RACK) _logic.getTableView();  // the server may have done what we could not
}

void PlayerActions::layAgain(const Matrix& laid) {
    if (_logic.nonGameState() || !game().isSelfTurn()) return;
    const Matrix& table = models().table.matrix();
    bool isSame = true;
    // Each tile now on the table must lie where it lay before. With A, B and C laid and A and B on
    // the table, C is missing and is played; a further tile on D stops it all.
    table.forEach([&](Tile tile, Cell cell) { isSame &= laid.getFrom(cell) == tile; });
    if (!isSame) return;
    // Gathered first and played afterwards, since play() changes the table and the rack that the
    // loop reads.
    std::vector<Move> missing;
    laid.forEach([&](Tile tile, Cell cell) {
        Move move{{{tile.value, tile.deck, RACK_TO_TABLE, {}, cell}}, {}};
        if (!table.getFrom(cell).isThere() && models().rack.matrix().fixMovePosition(move)) missing.push_back(move);
    });
    for (const Move& move : missing) play(move);
}

void PlayerActions::tilesMove(const Move& move) {
    if (_logic.nonGameState() || !game().isSelfTurn() || move.entries.empty()) return;
    // Only a move that would otherwise be sent gets here, so a missing token is worth an incident.
    if (game().token.empty()) return BasicResourceManager::instance().noteIncident("TOKEN_tilesMove");
    _logic.protocol().tilesMove(game().token, move.moveToString());
    _logic.entry.onTilesMoved();
}

bool PlayerActions::moveTilesSwitch(Move move, Show show) {
    // Callers see this as a move that failed: play() and undo() then ask for the table.
    if (ScreenState::isBackground) return false;
    TableModel& table = models().table;
    RackModel& rack = models().rack;
    // Other players may send what they like: on the table no tile of our rack moves.
    if (move.kind() != RACK_TO_RACK && move.kind() != RACK_TO_TABLE && namesTileOf(rack, move)) return false;
    // Within one grid a single call lifts and puts. Between rack and table pass() is needed, which
    // can restore the first grid when the second refuses. Inserting and removing touch the table
    // alone.
    switch (move.kind()) {
        case RACK_TO_RACK: return rack.updateTileMove(move, Step::LiftAndPut, show);
        case RACK_TO_TABLE: return pass(move, rack, table, show);
        case TABLE_TO_TABLE: return table.updateTileMove(move, Step::LiftAndPut, show);
        case TABLE_TO_RACK: return pass(move, table, rack, show);
        case INSERT_TO_TABLE: return table.updateTileMove(move, Step::Put, show);
        case REMOVE_FROM_TABLE: return table.updateTileMove(move, Step::Lift, show);
        default: return false;
    }
}

void PlayerActions::undo() {
    HistoryManager& history = HistoryManager::instance();
    if (_logic.nonGameState() || history.isEmpty()) return;
    Move move = history.removeLastMove();
    move.setUndoMove();
    if (move.kind() != RACK_TO_RACK) tilesMove(move);
    // The kind is that of the reversed move: three tiles laid from the rack at once now go from
    // table to rack and count as a whole set, two do not. Worked out here because the move is
    // given away below.
    const bool isWholeSet = move.kind() == TABLE_TO_RACK && move.numOfMoves() >= 3;
    if (!moveTilesSwitch(std::move(move))) _logic.getTableView();
    models().rack.updateGameButtons(RackModel::When::AtOnce, isWholeSet);
}

void PlayerActions::takeLaidBack() {
    const std::map<Tile, Cell> laid = HistoryManager::instance().laidTiles();
    Move back;
    models().table.matrix().forEach([&](Tile tile, Cell cell) {
        // Tiles are looked up where they lie now, not where they were first laid. One laid from
        // rack cell A on B and then shifted to C goes from C to A.
        const auto found = laid.find(tile);
        if (found != laid.end()) back.entries.push_back({tile.value, tile.deck, TABLE_TO_RACK, cell, found->second});
    });
    if (!back.entries.empty()) moveTilesSwitch(std::move(back));
    // Emptied whether or not the tiles went back, so that undo() cannot reach into a turn that is
    // over.
    HistoryManager::instance().resetHistory();
}

void PlayerActions::noteActivity() {
    PlayerModel* self = models().table.selfPlayer();
    if (!self || !self->playerInGame) return;
    self->skippedCounter = 0;
    game().send(GameModelEvent::PLAYER_IS_THERE);
}

void PlayerActions::meld() {
    if (ScreenState::isBackground) return;
    // Stands before the check of the turn, so a press at the wrong moment also counts as a sign of
    // life.
    noteActivity();
    if (_logic.nonGameState() || !game().isSelfTurn()) return;
    const std::vector<std::string> sets = models().table.matrix().getMatrixAsSets();
    if (sets.empty()) {
        _logic.getTableView();
    } else if (game().token.empty()) {
        BasicResourceManager::instance().noteIncident("TOKEN_meld");
    } else {
        _logic.protocol().meld(game().token, models().rack.matrix().getMatrixAsString(), sets);
        _logic.replies.expectAnswer();
    }
}

void PlayerActions::getTileFromPool() {
    noteActivity();
    // Unlike in meld(), a missing token ends this without an incident.
    if (_logic.nonGameState() || !game().isSelfTurn() || game().token.empty()) return;
    // While the rack has tiles out, nothing is drawn and the turn does not end; the server's table
    // is fetched instead.
    if (models().rack.matrix().noTileRemoved()) {
        _logic.protocol().getTileFromPool(game().token, models().rack.matrix().getMatrixAsString());
        _logic.replies.expectAnswer();
    } else {
        _logic.getTableView();
    }
}

void PlayerActions::reshuffle() {
    _logic.protocol().reShuffle(game().token);
    // As after a meld or a draw, the wait for the reply begins once the request is sent.
    _logic.replies.expectAnswer();
}

}  // namespace tilvora
