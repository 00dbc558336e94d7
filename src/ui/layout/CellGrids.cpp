/*
 * Works out, from the measures that SizeManager holds now, the cells in which tiles lie on the
 * table and on the rack; nothing is kept, so a grid taken before a change of the layout is out of
 * date after it.
 */
#include "ui/layout/CellGrids.h"

#include <algorithm>

#include "framework/SizeManager.h"

namespace tilvora {

CellGrid tableGrid() {
    const SizeManager& sizes = SizeManager::i();
    const double gap = sizes.table.tableTilesDelta;
    return {.x = sizes.table.x,
            .y = sizes.table.y,
            .columnStep = sizes.tile.TABLE_WIDTH + gap,
            .rowStep = sizes.tile.TABLE_HEIGHT + gap,
            .tileWidth = sizes.tile.TABLE_WIDTH,
            .tileHeight = sizes.tile.TABLE_HEIGHT,
            .columns = sizes.table.COLS,
            .rows = sizes.table.ROWS};
}

CellGrid rackGrid() {
    const SizeManager& sizes = SizeManager::i();
    const double step = sizes.tile.RACK_WIDTH + sizes.rack.rackTilesDeltaX;
    // In a rack 200 high with tiles 90 high, the rows start at 10 and 110 and so end at 100 and
    // 200. The 1 added to the width saves a last column that rounding cut short: 499 at a step of
    // 50 still gives 10.
    return {.x = sizes.rack.x,
            .y = sizes.rack.y + sizes.rack.height / 2 - sizes.tile.RACK_HEIGHT,
            .columnStep = step,
            .rowStep = sizes.rack.height / 2,
            .tileWidth = sizes.tile.RACK_WIDTH,
            .tileHeight = sizes.tile.RACK_HEIGHT,
            .columns = std::max(sizes.rack.COLS, static_cast<int>((sizes.rack.width + 1) / step)),
            .rows = sizes.rack.ROWS};
}

}  // namespace tilvora
