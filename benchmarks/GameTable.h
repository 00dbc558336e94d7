#pragma once

#include <memory>

#include "device/window/WindowStage.h"
#include "game/table/Rack.h"

namespace tilvora {

/// 1280 x 720 that nobody sees.
WindowOptions hiddenWindow();

/// The whole game screen, without a game behind it: 14 tiles on the rack, and rows of runs on the table.
class GameTable {
public:
    static constexpr int LYING = 92;  // with the rack's, all that there are

    explicit GameTable(int onTable = LYING);
    ~GameTable();

    Matrix rack = Matrix::rack(), table = Matrix::table();

private:
    std::shared_ptr<Rack> _view;
};

}  // namespace tilvora
