#pragma once

#include <memory>
#include <vector>

#include "device/FrameAnimation.h"
#include "device/Particles.h"
#include "game/home/rooms/RoomTile.h"

namespace tilvora {

/// What moves on the pictures of some tiles: stars that twinkle, a parrot that flutters now and then, and a dragon that
/// breathes fire each time it has.
class TileScenes : public Owner {
public:
    static void drawArt(ArtPiece& art);
    TileScenes(ArtPiece& art, const std::vector<std::shared_ptr<RoomTile>>& tiles);

private:
    void addStars(RoomTile& tile);
    void addDragon(RoomTile& tile);
    void addParrot(ArtPiece& art, RoomTile& tile);
    void flutter();
    void onSatDown();
    void smoke();

    std::unique_ptr<FrameAnimation> _parrot;
    std::shared_ptr<Emitter> _fire;
    std::vector<std::shared_ptr<Emitter>> _smoke;
};

}  // namespace tilvora
