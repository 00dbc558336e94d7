#pragma once

#include <array>

#include "device/Node.h"

namespace tilvora {

/// What lies under the tiles: the table's ground with its grid, and the rack's band, which nobody sees. Their boxes are
/// where tiles can be dropped. The game screen keeps it below all else and has it drawn after each change of the
/// layout.
class TableAreas : public Node {
public:
    TableAreas();

    /// By the present layout; the ground and the grid grow from the size that is shown now.
    void draw();

    const NodePtr& table() const { return _table; }
    const NodePtr& rack() const { return _rack; }

protected:
    void onStage() override { draw(); }

private:
    static NodePtr makeGrid();

    NodePtr _table, _rack, _grid;
    std::array<NodePtr, 2> _grids;  // of the normal and of the big table, made at the first use
};

}  // namespace tilvora
