#pragma once

#include "logic/rules/CellGrid.h"

namespace tilvora {

// Where tiles lie on this screen, by the present layout.

CellGrid tableGrid();
/// Its rows stand at the lower edges of the rack's two halves.
CellGrid rackGrid();

}  // namespace tilvora
