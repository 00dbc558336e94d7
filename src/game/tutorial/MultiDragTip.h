#pragma once

#include <array>

#include "game/board/StarTile.h"
#include "game/tutorial/DragTip.h"

namespace tilvora {

/// Shows how a whole set is dragged: a hand presses the last tile of one for long, and all three follow it to the right
/// and back, until the window closes.
class MultiDragTip final : public DragTip {
public:
    using DragTip::DragTip;

protected:
    void build() override;

private:
    enum class To { Right, Back };
    void layTiles();
    void demonstrate(To side);
    void gather();
    /// The hand's place under the last tile.
    Point pressPoint() const;

    std::array<std::shared_ptr<StarTile>, 3> _tiles;
    std::array<double, 3> _places{};  // where they lay
    NodePtr _hand;
};

}  // namespace tilvora
