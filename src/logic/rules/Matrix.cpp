/*
 * Keeps the tiles of a table or rack in one row-by-row vector and loads, compares, writes and
 * moves them. Moves go through updateTileMove, which lifts all tiles before it puts the first, so
 * tiles of one move can take each other's cells. Between two grids the lifted tiles travel in
 * Move::tiles, from a Lift on the one to a Put on the other. Two counters, changed by loading and
 * by moves but not by insertAt or removeFrom, tell whether tiles have gone since loading.
 */
#include "logic/rules/Matrix.h"

#include <algorithm>

#include "logic/rules/TileText.h"

namespace tilvora {

namespace {

/// The tile that was lifted for the entry, or a new one when it comes from another player's rack.
Tile broughtBy(const Move& move, size_t entry) {
    if (entry < move.tiles.size()) return move.tiles[entry];
    const auto& [value, deck, kind, source, destination] = move.entries[entry];
    // The range is checked before the cast to 16 bits, which could turn a large number into a
    // valid one. The empty tile makes setFromObject refuse the move.
    if (value < 0 || value > Tile::LARGEST) return {};
    return {static_cast<int16_t>(value), static_cast<int16_t>(deck)};
}

}  // namespace

Matrix::Matrix(int width, int height, int priorityWidth)
    : _width(width),
      _height(height),
      _priorityWidth(priorityWidth > 0 ? priorityWidth : width),
      _cells(static_cast<size_t>(width * height)) {}

// Overwrites what lies there and leaves the counters alone, so callers that add or take tiles for
// a move must adjust _tilesCount themselves.
void Matrix::insertAt(Tile tile, Cell cell) {
    if (isInside(cell)) _cells[place(cell)] = tile;
}

Tile Matrix::removeFrom(Cell cell) {
    const Tile tile = getFrom(cell);
    insertAt({}, cell);
    return tile;
}

std::vector<Tile> Matrix::tiles() const {
    std::vector<Tile> tiles;
    forEach([&](Tile tile, Cell) { tiles.push_back(tile); });
    return tiles;
}

bool Matrix::isEmpty() const {
    return std::ranges::none_of(_cells, &Tile::isThere);
}

std::optional<Cell> Matrix::freeCell() const {
    for (int column = 0; column < _width; ++column) {  // the priority columns are the first
        // Both rows of a column are tried before the next column, so an empty rack fills as (0,0),
        // (0,1), (1,0).
        for (int row = 0; row < _height; ++row) {
            if (!getFrom({column, row}).isThere()) return Cell{column, row};
        }
    }
    return std::nullopt;
}

void Matrix::initFromString(std::string_view text) {
    std::ranges::fill(_cells, Tile{});
    // Must come before the loading, which adds to the old count.
    resetTilesRemovedCount();
    updateFromString(text);
}

void Matrix::arrangeLike(const Matrix& other) {
    other.forEach([&](Tile tile, Cell cell) {
        const auto held = std::ranges::find(_cells, tile);
        // Swapping keeps every tile: the one that stood in the wanted cell goes to the cell just
        // vacated. Tiles that this grid lacks are skipped.
        if (held != _cells.end() && isInside(cell)) std::swap(*held, _cells[place(cell)]);
    });
}

std::vector<Matrix::Added> Matrix::updateFromString(std::string_view text) {
    std::vector<Added> added;
    if (text.empty()) return added;
    TileReader reader(text);
    while (const std::optional<TileEntry> entry = reader.next()) {
        // Of two tiles that name the same cell, the first gets it and the second goes to the first
        // free cell.
        const bool hasCell = entry->cell && isInside(*entry->cell) && !getFrom(*entry->cell).isThere();
        const std::optional<Cell> cell = hasCell ? entry->cell : freeCell();
        // The grid is full: the rest of the text is dropped and does not appear in `added`.
        if (!cell) break;
        insertAt(entry->tile, *cell);
        added.push_back({entry->tile, *cell});
        ++_initialTilesCount;
    }
    // Equal counts make noTileRemoved() true right after loading.
    _tilesCount = _initialTilesCount;
    return added;
}

bool Matrix::validatedMatrixFromString(std::string_view text) const {
    std::vector<Tile> wanted;
    TileReader reader(text);
    while (const std::optional<TileEntry> entry = reader.next()) wanted.push_back(entry->tile);
    std::vector<Tile> held = tiles();
    // Sorting both sides makes the order and the cells irrelevant, while duplicates still have to
    // match in number.
    std::ranges::sort(wanted);
    std::ranges::sort(held);
    return wanted == held;
}

std::string Matrix::getMatrixAsString() const {
    std::string text;
    forEach([&](Tile tile, Cell cell) { writeTile(text, tile, cell); });
    return text;
}

std::vector<std::string> Matrix::getMatrixAsSets() const {
    std::vector<std::string> sets;
    for (int row = 0; row < _height; ++row) {
        bool isOpen = false;
        for (int column = 0; column < _width; ++column) {
            const Tile tile = getFrom({column, row});
            if (tile.isThere()) {
                if (!isOpen) sets.emplace_back();
                writeTile(sets.back(), tile, {column, row});
            } else if (isOpen) {
                sets.back() += '_';
            }
            // Tiles at columns 2, 3 and 5 give two sets, as the gap at 4 ends the first. A set
            // that reaches the last column is ended after the loop, so none runs on into the next
            // row.
            isOpen = tile.isThere();
        }
        if (isOpen) sets.back() += '_';
    }
    return sets;
}

bool Matrix::getFromObject(Move& move) {
    std::vector<Tile> lifted;
    for (const Move::Entry& entry : move.entries) {
        const Tile tile = getFrom(entry.source);
        // Only the value is compared; the lifted tile keeps the deck it has in the grid. Two
        // entries with the same source fail here, because the first has already emptied the cell.
        if (!tile.isThere() || tile.value != entry.value) {
            for (size_t i = 0; i < lifted.size(); ++i) insertAt(lifted[i], move.entries[i].source);
            return false;
        }
        lifted.push_back(removeFrom(entry.source));
    }
    move.tiles = std::move(lifted);
    _tilesCount -= move.numOfMoves();
    return true;
}

bool Matrix::setFromObject(const Move& move) {
    for (size_t i = 0; i < move.entries.size(); ++i) {
        const Cell destination = move.entries[i].destination;
        const Tile tile = broughtBy(move, i);
        // On failure the entries before this one are taken off again, which leaves the grid as it
        // was before the putting.
        if (!tile.isThere() || !isInside(destination) || getFrom(destination).isThere()) {
            while (i-- > 0) removeFrom(move.entries[i].destination);
            return false;
        }
        insertAt(tile, destination);
    }
    _tilesCount += move.numOfMoves();
    return true;
}

bool Matrix::updateTileMove(Move& move, Step step) {
    // Lifting replaces the move's tiles, so the old ones are kept for a putting that fails.
    const std::vector<Tile> before = move.tiles;
    if (step != Step::Put && !getFromObject(move)) return false;
    if (step == Step::Lift || setFromObject(move)) return true;
    if (step == Step::LiftAndPut) {  // every tile back to where it came from
        for (size_t i = 0; i < move.entries.size(); ++i) insertAt(move.tiles[i], move.entries[i].source);
        // insertAt does not count, so this makes up for what getFromObject subtracted.
        _tilesCount += move.numOfMoves();
        move.tiles = before;
    }
    return false;
}

bool Matrix::fixMovePosition(Move& move) const {
    if (move.numOfMoves() != 1) return false;
    Move::Entry& entry = move.entries.front();
    bool isFound = false;
    forEach([&](Tile tile, Cell cell) {
        // forEach cannot be stopped early; the flag keeps the first match.
        if (isFound || tile.value != entry.value || tile.deck != entry.deck) return;
        entry.source = cell;
        isFound = true;
    });
    return isFound;
}

}  // namespace tilvora
