#pragma once

#include <memory>
#include <vector>

#include "device/Node.h"

namespace tilvora {

class StarTile;

/// The last seconds of a game, until the result covers the board: all grows dark but the tiles that won it, which light
/// up one after the other and then all at once. It lets touches through.
class Finale : public Owner {
public:
    using Tiles = std::vector<std::shared_ptr<StarTile>>;

    explicit Finale(const NodePtr& layer) : _layer(layer) {}

    /// The player has won. `tiles` in the order in which they light up, after that many seconds.
    void celebrate(const Tiles& tiles, double after);
    /// Somebody else has: it is only shown how, and the winner's seat stays lit.
    void tell(const Tiles& tiles, const Rect& seat);
    void end();

private:
    void begin(const Tiles& tiles, double after);
    void darken(double alpha, const Rect& lit);
    void light(size_t number);
    void lightAll();
    void pulse(const std::shared_ptr<StarTile>& tile, double largest);
    void settle(std::weak_ptr<StarTile> tile);

    NodePtr _layer, _darkness;
    Tiles _tiles;
    bool _isOwn = false;
};

}  // namespace tilvora
