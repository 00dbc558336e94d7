#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "game/home/rooms/RoomTile.h"
#include "game/home/rooms/TileScenes.h"
#include "logic/interface/CoinEvents.h"

namespace tilvora {

/// The tiles of home, each the way into one kind of room. Home stays behind the way, so that a player who does not get
/// in is there again at once. A new skill can bring other tiles, and open locked ones; a new catalogue can
/// change what they say.
class RoomTiles : public Node {
public:
    /// Adds the tile's symbol to the art of home.
    static void drawArt(ArtPiece& art);

    /// `band` lies between the bars; the tiles stand in its middle. They are not seen before they grow in.
    RoomTiles(ArtPiece& art, const Rect& band, int skill);

    /// Each time home is shown. Rooms that still come go on with it.
    void growIn();

private:
    /// Those whose turn comes later than that many seconds after the first.
    void growAfter(double seconds);
    void build(int skill);
    void place();
    void rebuild(int skill);
    void onSkill(GeneralModelEvent::SkillUpdate& update);
    void onRooms();
    void updateBonusCountdownAfterinitiated();
    void onTile(size_t index);
    void decorate();

    ArtPiece& _art;
    const Rect _band;
    int _skill = 0;
    std::optional<double> _growsSince;  // by the clock
    std::vector<std::shared_ptr<RoomTile>> _tiles;
    std::optional<TileScenes> _scenes;
};

}  // namespace tilvora
