#pragma once

#include <array>
#include <cstdint>

namespace tilvora {

/// What changes the look of a node and all in it. A plain value: compare it, put it on many nodes, forget it.
///
///     node->setFilter(Filter().brightness(1).tint(0xFF0000, 1));   // solid red, whatever the art's colours
class Filter {
public:
    /// Colours, each step from -1 to 1, applied in the order written.
    Filter& brightness(double amount);
    Filter& contrast(double amount);
    Filter& saturation(double amount);
    Filter& hue(double amount);
    /// Keeps the art's brightness; white becomes the colour.
    Filter& tint(uint32_t colour, double amount = 1);

    /// Distances and blur in the node's own units, the angle in degrees clockwise from the right.
    Filter& shadow(double distance = 4, double angle = 45, uint32_t colour = 0, double alpha = 0.5, double blur = 1);
    Filter& glow(uint32_t colour, double alpha = 1, double blur = 1);
    Filter& blur(double amount);
    /// First this one, then the other; of two shadows or glows the other's is shown.
    Filter& with(const Filter& other);

    bool isNone() const { return *this == Filter(); }
    bool changesColour() const { return _changesColour; }
    bool operator==(const Filter&) const = default;

    /// Red, green, blue, alpha and a constant for each of the four results, on colours not multiplied by alpha.
    using ColourMatrix = std::array<float, 20>;
    static constexpr ColourMatrix IDENTITY{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};
    /// First `inner`, then `outer`.
    static ColourMatrix joined(const ColourMatrix& outer, const ColourMatrix& inner);

    struct Halo {  // a shadow or a glow
        double dx = 0, dy = 0, blur = 0, alpha = 0;
        uint32_t colour = 0;
        bool operator==(const Halo&) const = default;
    };

    ColourMatrix colours = IDENTITY;
    Halo halo;
    double blurring = 0;

private:
    Filter& then(const ColourMatrix& step);

    bool _changesColour = false;  // asked of every node in every frame
};

}  // namespace tilvora
