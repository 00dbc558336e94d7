#pragma once

#include <optional>
#include <vector>

namespace tilvora {

/// Finds places for rectangles on a page, side by side on shelves of like height, and takes them back.
class Shelves {
public:
    struct Place {
        int x = 0, y = 0;
    };

    Shelves(int width, int height) : _width(width), _shelves{{0, height, {{0, width}}}} {}

    std::optional<Place> take(int width, int height);
    void giveBack(Place place, int width);

private:
    struct Gap {
        int x, width;
    };
    struct Shelf {
        int y, height;
        std::vector<Gap> gaps;  // from the left, never touching
    };

    bool isFree(const Shelf& shelf) const { return !shelf.gaps.empty() && shelf.gaps.front().width == _width; }

    int _width;
    std::vector<Shelf> _shelves;  // from the top, never two free ones side by side
};

}  // namespace tilvora
