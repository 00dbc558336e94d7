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

    Shelves(int width, int height) : _width(width), _height(height) {}

    std::optional<Place> take(int width, int height);
    void giveBack(Place place, int width);
    bool isEmpty() const { return _taken == 0; }

private:
    struct Gap {
        int x, width;
    };
    struct Shelf {
        int y, height;
        std::vector<Gap> gaps;  // from the left, never touching
    };

    int _width, _height;
    std::vector<Shelf> _shelves;  // from the top
    int _taken = 0;
};

}  // namespace tilvora
