/*
 * Compares the tiles on the table with those remembered in _before, and shows the difference: a
 * short blink while the game goes on, framed sets when somebody has won. A passed turn draws
 * first, then compares, then lets the table's size follow the turn. _before and _wasOwnTurn belong
 * together and are renewed at the game's start, on a full update and with each passed turn; if one
 * lagged behind, tiles would be credited to the wrong turn.
 */
#include "game/table/Table.h"

#include <algorithm>
#include <iterator>

#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/SizeManager.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/LaidSets.h"

namespace tilvora {

namespace {

std::set<Tile> tilesNow() {
    const std::vector<Tile> tiles = models().table.matrix().tiles();
    return {tiles.begin(), tiles.end()};
}

}  // namespace

Table::Table() : _board(TilesContainer::i()) {}

void Table::draw() {
    _board.drawTiles(Side::Table, models().table.matrix());
}

void Table::updateGameStart() {
    _board.resetTilesList(Side::Table);
    _poolCount = models().table.poolCount();
    _before.clear();
    _wasOwnTurn = models().game.isSelfTurn();
    followTurn();
}

void Table::updateGameEnd() {
    _board.clearSoon();
    _before.clear();
    _poolCount = 0;
}

void Table::updateAllProperties() {
    _before = tilesNow();  // the moves of the running turn follow
    _wasOwnTurn = models().game.isSelfTurn();
    draw();
    notePool();
    if (!models().game.isGameProgressStatus()) _board.bigTable.fit();  // the game may have ended unseen
}

void Table::updatePassTurn(TableModelEvent::TurnPassed& turn) {
    // dontDrawTile also marks the end of the game: showNewTiles receives it as isGameOver.
    if (!turn.dontDrawTile) {
        draw();
        notePool();
    }
    showNewTiles(turn.dontDrawTile);
    // Before followTurn, so that the size is recorded as the turn finds it and not as fitIn leaves
    // it.
    trackTableSize();
    followTurn();
}

void Table::setTiles() {
    draw();
}

void Table::notePool() {
    const int count = models().table.poolCount();
    // The notices hang on exact counts, so an update that repeats the count must end here or it
    // would show them again.
    if (count == _poolCount) return;
    _poolCount = std::max(count, 0);
    constexpr double READING = 6;  // seconds for slow readers; a touched tile ends them sooner
    if (count == 5) WindowsManager::i().showNotice("note", {"UI_PoolEmpty"}, READING);
    if (count == 1) WindowsManager::i().showNotice("note", {"UI_PoolLastTile"});
}

void Table::followTurn() {
    const SizeManager& sizes = SizeManager::i();
    if (sizes.getDeviceSizeGroup() == "LARGE" || !sizes.enalbeBigTableOnTurn) return;
    _board.bigTable.fitIn(models().game.isSelfTurn() ? 0.4 : 0);
}

void Table::trackTableSize() const {
    const SizeManager& sizes = SizeManager::i();
    if (sizes.getDeviceSizeGroup() == "LARGE" || !models().game.isSelfTurn()) return;
    const char* state = sizes.isBigTableMode() ? "wasBig" : sizes.enalbeBigTableOnTurn ? "wasSmall" : "disabled";
    track(std::string("BigTable_") + state, LabelFrom::Ui);
}

void Table::showNewTiles(bool isGameOver) {
    std::set<Tile> now = tilesNow(), added;
    // Both ranges have to be sorted, which std::set ensures. Before {A, B} and now {A, B, C} leave
    // {C}.
    std::ranges::set_difference(now, _before, std::inserter(added, added.end()));
    _before = std::move(now);
    const bool isOwn = models().game.isSelfTurn();
    // exchange hands back whose turn has just ended while storing whose turn it is now. The
    // player's own tiles do not blink.
    const bool wasOwn = std::exchange(_wasOwnTurn, isOwn);
    if (isGameOver) return tellWin({added.begin(), added.end()});
    if (wasOwn || added.empty()) return;
    // The longer wait lets a change of the table's size finish; blink looks up the boxes only when
    // it runs.
    time().after(isOwn || _board.bigTable.isAnimatingTableSize() ? 1.5 : 0.2, this, &Table::blink, added);
}

void Table::tellWin(const std::vector<Tile>& tiles) {
    const std::vector<LaidSet> sets = laidSets(models().table.matrix(), tiles, false);
    Rect seat;
    _board.seatOnTurn(seat);
    _board.finale.tell(_board.tilesOf(sets), seat);
    for (const LaidSet& set : sets)
        _board.frames.frame(_board.boxOf(Side::Table, set.first, set.count), SetFrames::HINT);
}

void Table::blink(const std::set<Tile>& tiles) {
    for (const Tile& tile : tiles) {
        const auto sprite = _board.stock.find(tile);
        // During the wait a tile may have left the table, so it is looked up again.
        if (!sprite || sprite->side != Side::Table) continue;
        _board.frames.frame(_board.boxOf(Side::Table, sprite->cell), SetFrames::HINT, SetFrames::Shows::BlinkOnce);
    }
}

}  // namespace tilvora
