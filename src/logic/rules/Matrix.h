#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "logic/rules/Move.h"
#include "logic/rules/Tile.h"

namespace tilvora {

/// A grid of tiles: the table or a rack. It is read from and written as the texts that client and server exchange,
/// and changed by moves, each whole or not at all. Nothing outside the grid is ever touched.
class Matrix {
public:
    /// The first `priorityWidth` columns are filled before the others; 0 means all.
    Matrix(int width, int height, int priorityWidth = 0);

    static Matrix table() { return {22, 8}; }
    static Matrix rack() { return {35, 2, 15}; }  // the first 15 columns are filled first

    int width() const { return _width; }
    int height() const { return _height; }
    int priorityWidth() const { return _priorityWidth; }
    bool isInside(Cell cell) const {
        return cell.column >= 0 && cell.column < _width && cell.row >= 0 && cell.row < _height;
    }

    /// An empty tile for an empty cell and outside.
    Tile getFrom(Cell cell) const { return isInside(cell) ? _cells[place(cell)] : Tile{}; }
    void insertAt(Tile tile, Cell cell);
    Tile removeFrom(Cell cell);
    /// One row from left to right, empty cells too.
    std::span<const Tile> row(int row) const {
        return {&_cells[static_cast<size_t>(row * _width)], static_cast<size_t>(_width)};
    }
    /// Calls `visit(tile, cell)` for each tile, column by column.
    template <class Visit>
    void forEach(Visit visit) const {
        for (int column = 0; column < _width; ++column) {
            for (int row = 0; row < _height; ++row) {
                if (const Tile tile = getFrom({column, row}); tile.isThere()) visit(tile, Cell{column, row});
            }
        }
    }
    std::vector<Tile> tiles() const;
    bool isEmpty() const;
    /// The first free one, the priority columns first.
    std::optional<Cell> freeCell() const;

    struct Added {
        Tile tile;
        Cell cell;
    };
    /// Empties the grid and loads the text.
    void initFromString(std::string_view text);
    /// Puts each tile where it stands in `other`; one that isn't there makes way for them.
    void arrangeLike(const Matrix& other);
    /// Adds the text's tiles, each to its cell; one without a free cell of its own goes to the first free one.
    std::vector<Added> updateFromString(std::string_view text);
    /// Whether the grid holds exactly the text's tiles, wherever they stand.
    bool validatedMatrixFromString(std::string_view text) const;
    std::string getMatrixAsString() const;
    /// Each run of neighbours in a row as the text of its tiles and "_", from the top left.
    std::vector<std::string> getMatrixAsSets() const;

    /// Lifts the move's tiles from their sources, puts them to their destinations, or both. False when it cannot be
    /// done: then grid and move are as they were.
    bool updateTileMove(Move& move, Step step = Step::LiftAndPut);
    /// Points a move of one tile at the cell where that tile really is.
    bool fixMovePosition(Move& move) const;

    /// Tiles loaded, and tiles there after the moves since then.
    bool noTileRemoved() const { return _tilesCount == _initialTilesCount; }
    void resetTilesRemovedCount() { _tilesCount = _initialTilesCount = 0; }

    bool operator==(const Matrix&) const = default;

private:
    size_t place(Cell cell) const { return static_cast<size_t>(cell.row * _width + cell.column); }
    bool getFromObject(Move& move);
    bool setFromObject(const Move& move);

    int _width, _height, _priorityWidth;
    std::vector<Tile> _cells;  // row by row
    int _initialTilesCount = 0, _tilesCount = 0;
};

}  // namespace tilvora
