#pragma once

#include <map>
#include <string>
#include <vector>

#include "device/ArtGroup.h"
#include "device/Node.h"
#include "device/Touch.h"

namespace tilvora {

/// The game's table with everything on it, fixed as a picture would be, but for the tiles: they can be dragged.
/// It shows the floor at work and is what the benchmarks draw.
class TableScene : public Node {
public:
    /// As in the picture, and more tiles on the table's free cells until there are `leastTiles`.
    explicit TableScene(int leastTiles = 0);

protected:
    void onStage() override;

private:
    struct Cell {
        bool isOnTable = true;
        int column = 0, row = 0;
        auto operator<=>(const Cell&) const = default;
    };
    struct Tile;

    void onArt(bool isReady);
    double k() const;
    NodePtr put(const std::string& symbol, Point place, const std::vector<std::string>& without = {});
    void write(const NodePtr& parent, const std::string& text, Point middle, double size, uint32_t colour,
               const char* font, double shadow = 0);

    void buildBackground();
    void buildTopBar();
    void buildSeat(int number);
    void buildTable();
    void buildButtons();
    void buildRack();
    void buildTiles();
    void addTile(const Cell& cell, int colour, int number);

    Rect boxOf(const Cell& cell) const;
    void onTile(const Touch& touch);
    void place(Tile& tile, const Cell& cell);

    int _leastTiles;
    ArtGroup _art{"table"};
    Rect _table;  // where the grid stands, in own units
    Rect _rack;
    std::vector<std::shared_ptr<Tile>> _tiles;
    std::map<Cell, Tile*> _taken;
    Tile* _dragged = nullptr;
    Point _hold;  // where the finger holds the tile, from its middle
};

}  // namespace tilvora
