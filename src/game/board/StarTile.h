#pragma once

#include <array>
#include <optional>
#include <string>

#include "device/Node.h"
#include "logic/rules/Drop.h"
#include "logic/rules/Tile.h"

namespace tilvora {

/// One tile as the player sees it. The board keeps one for each tile of the game; seats and windows borrow others. Its
/// origin is its top left corner.
class StarTile final : public Node {
public:
    /// A tile without a value shows its blank back. `looks` are copies of the tile's art, drawn for the rack and for
    /// the table; `jokerColour` is the joker's own.
    StarTile(Tile tile, const std::array<NodePtr, 2>& looks, uint32_t jokerColour);

    /// "v14d2": also the node's name.
    static std::string tileName(Tile tile);
    const Tile tile;

    /// Where it lies; without a side it is not in the game now.
    std::optional<Side> side;
    Cell cell;
    bool isOwn = false;       // it came from the player's rack in this turn
    bool isFlyingIn = false;  // from the pool: nothing else moves it meanwhile

    /// Makes it as large as tiles are on that side now.
    void fitTo(Side side);
    void setTileSize(Size size);
    Size tileSize() const { return _size; }
    /// It grows about its middle and shrinks again: it has been lifted with its neighbours, was drawn, or has won.
    void pulse(double largest = 1.2);
    static constexpr double PULSE = 0.3;  // seconds

    /// "", "black", "negative1" or "negative2"; anything else changes nothing.
    void changeTheme(const std::string& theme);

protected:
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }

private:
    struct Look {
        NodePtr node;
        Size size;  // as it was drawn
        NodePtr body, sign;
    };
    void colour(const Look& look) const;

    std::array<Look, 2> _looks;
    uint32_t _jokerColour;
    std::string _theme;
    Size _size;
};

}  // namespace tilvora
