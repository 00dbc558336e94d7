#pragma once

#include <cstdint>
#include <memory>

#include "device/Image.h"

namespace tilvora {

/// What lies behind everything on a screen: light in the middle of the stage, darker towards its edges.
class ScreenGrounds {
public:
    /// Of home and the table, which share the picture.
    std::shared_ptr<Image> blue();
    /// Of both in the player's own colour.
    static std::shared_ptr<Image> coloured(uint32_t rgb);
    /// Of the choice of a login.
    static std::shared_ptr<Image> orange();
    /// Of the tutorial.
    static std::shared_ptr<Image> dark();
    /// Of the winner's celebration: a wide light in the dark.
    static std::shared_ptr<Image> spotlight();

private:
    Texture _blue;
};

}  // namespace tilvora
