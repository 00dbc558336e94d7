#pragma once

#include <cstdint>
#include <string>

#include "game/menus/TablePhoto.h"

namespace tilvora {

/// The look that the player has given the table. It is kept on the device and holds for every room.
class TableDesign : public Owner {
public:
    enum Target { Ground, Rack, Tiles };  // the seats have the rack's colour

    TableDesign();

    /// Colours the ground or the rack.
    void setColour(Target target, uint32_t rgb);
    /// "" is the usual one; see StarTile::changeTheme.
    void setTileTheme(const std::string& theme);
    /// Gives it back the look that it was drawn with.
    void reset(Target target);
    void resetAll();

    TablePhoto photo;  // over the ground; a colour for that takes it away

private:
    void onPhoto();
    void showGround(uint32_t rgb);
    void showRack(int colour);
};

}  // namespace tilvora
