#include "ui/layout/CellGrids.h"

#include <algorithm>

#include "framework/SizeManager.h"

namespace tilvora {

CellGrid tableGrid() {
    const SizeManager& sizes = SizeManager::i();
    const double gap = sizes.table.gap;
    return {.x = sizes.table.x,
            .y = sizes.table.y,
            .columnStep = sizes.tile.tableWidth + gap,
            .rowStep = sizes.tile.tableHeight + gap,
            .tileWidth = sizes.tile.tableWidth,
            .tileHeight = sizes.tile.tableHeight,
            .columns = sizes.table.columns,
            .rows = sizes.table.rows};
}

CellGrid rackGrid() {
    const SizeManager& sizes = SizeManager::i();
    const double step = sizes.tile.rackWidth + sizes.rack.gapX;
    return {.x = sizes.rack.x,
            .y = sizes.rack.y + sizes.rack.height / 2 - sizes.tile.rackHeight,
            .columnStep = step,
            .rowStep = sizes.rack.height / 2,
            .tileWidth = sizes.tile.rackWidth,
            .tileHeight = sizes.tile.rackHeight,
            .columns = std::max(sizes.rack.columns, static_cast<int>((sizes.rack.width + 1) / step)),
            .rows = sizes.rack.rows};
}

}  // namespace tilvora
