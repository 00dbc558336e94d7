#pragma once

#include <memory>
#include <vector>

#include "device/FrameAnimation.h"
#include "device/Particles.h"
#include "game/screens/RoomTile.h"

namespace tilvora {

/// What moves on the pictures of some tiles: stars that twinkle, a parrot that flutters up now and then, and fireworks
/// over the harbour each time it does. In between nothing costs a frame but the stars.
class TileScenes : public Owner {
public:
    static void drawArt(ArtPiece& art);
    TileScenes(ArtPiece& art, const std::vector<std::shared_ptr<RoomTile>>& tiles);

private:
    void addStars(RoomTile& tile);
    void addFireworks(RoomTile& tile);
    void addParrot(ArtPiece& art, RoomTile& tile);
    void flutter();
    void onSatDown();
    void onLateFireworks();

    std::unique_ptr<FrameAnimation> _parrot;
    std::vector<std::shared_ptr<Emitter>> _fireworks;
};

}  // namespace tilvora
