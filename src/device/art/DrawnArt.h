#pragma once

#include <memory>
#include <vector>

#include "device/art/ArtPlan.h"
#include "device/art/ArtSet.h"

namespace tilvora {

/// A symbol and its pictures, drawn for one density.
struct DrawnArt {
    ArtPart root;
    double density = 1;  // pixels for a unit of the stage
    std::shared_ptr<ArtSet> set;
    size_t first = 0;            // of its pictures in the set
    std::vector<Point> origins;  // of its pictures, in pixels

    struct Picture {
        Texture texture;
        Rect box;  // in stage units
    };
    Picture picture(int number) const {
        const auto index = static_cast<size_t>(number);
        const auto& [texture, place] = set->picture(first + index);
        const Point origin = origins[index];
        return {texture,
                {(place.x - origin.x) / density, (place.y - origin.y) / density, texture.width() / density,
                 texture.height() / density}};
    }
};

}  // namespace tilvora
