/*
 * Builds up a filter from chained calls. Colour steps are folded by then() into a single matrix of
 * four rows and five columns, so many steps cost no more to apply than one. The halo and the blur
 * are kept beside it as plain values; shadow() and glow() write the same halo, so the later call
 * wins.
 */
#include "device/Filter.h"

#include <cmath>
#include <numbers>

namespace tilvora {

namespace {

// How bright the eye finds red, green and blue.
constexpr float LIGHT[3] = {0.299f, 0.587f, 0.114f};

/// Each result a share of the light and a share of itself.
Filter::ColourMatrix lightAndSelf(const float (&light)[3], float self) {
    // The loops fill only the first three rows and columns, so alpha and the constants stay as in
    // the identity.
    Filter::ColourMatrix matrix = Filter::IDENTITY;
    for (size_t row = 0; row < 3; ++row) {
        for (size_t column = 0; column < 3; ++column)
            matrix[row * 5 + column] = light[row] * LIGHT[column] + (row == column ? self : 0);
    }
    return matrix;
}

}  // namespace

Filter::ColourMatrix Filter::joined(const ColourMatrix& outer, const ColourMatrix& inner) {
    if (outer == IDENTITY) return inner;
    if (inner == IDENTITY) return outer;
    ColourMatrix result;
    for (size_t row = 0; row < 4; ++row) {
        for (size_t column = 0; column < 5; ++column) {
            // The missing fifth row counts as 0, 0, 0, 0, 1, so only the constants' column takes
            // outer's own constant. Brightness 0.25 and then contrast 1 gives 2 * 0.25 - 0.5 = 0.
            float sum = column == 4 ? outer[row * 5 + 4] : 0;
            for (size_t i = 0; i < 4; ++i) sum += outer[row * 5 + i] * inner[i * 5 + column];
            result[row * 5 + column] = sum;
        }
    }
    return result;
}

Filter& Filter::then(const ColourMatrix& step) {
    colours = joined(step, colours);
    // Colours have to change through here, or changesColour() keeps its old answer.
    _changesColour = colours != IDENTITY;
    return *this;
}

Filter& Filter::brightness(double amount) {
    ColourMatrix step = IDENTITY;
    step[4] = step[9] = step[14] = static_cast<float>(amount);
    return then(step);
}

Filter& Filter::contrast(double amount) {
    const auto k = static_cast<float>(amount + 1);
    ColourMatrix step = IDENTITY;
    step[0] = step[6] = step[12] = k;
    // Keeps middle grey in place: with k = 2 the constant is -0.5, and 0.5 * 2 - 0.5 is 0.5 again.
    step[4] = step[9] = step[14] = (1 - k) / 2;
    return then(step);
}

Filter& Filter::saturation(double amount) {
    const auto self = static_cast<float>(amount + 1);
    // The shares add up to 1, as LIGHT does, so greys stay as they are. At -1 only the light is
    // left.
    return then(lightAndSelf({1 - self, 1 - self, 1 - self}, self));
}

Filter& Filter::hue(double amount) {
    // A turn about the grey axis that keeps the light.
    const double angle = amount * std::numbers::pi;
    const auto cosine = static_cast<float>(std::cos(angle)), sine = static_cast<float>(std::sin(angle));
    const float r = LIGHT[0], g = LIGHT[1], b = LIGHT[2];
    // Each of the three colour rows adds up to 1, which leaves greys unchanged; keep that when
    // touching a number.
    const ColourMatrix step{r + cosine * (1 - r) - sine * r,
                            g - cosine * g - sine * g,
                            b - cosine * b + sine * (1 - b),
                            0,
                            0,
                            r - cosine * r + sine * 0.143f,
                            g + cosine * (1 - g) + sine * 0.140f,
                            b - cosine * b - sine * 0.283f,
                            0,
                            0,
                            r - cosine * r - sine * (1 - r),
                            g - cosine * g + sine * g,
                            b + cosine * (1 - b) + sine * b,
                            0,
                            0,
                            0,
                            0,
                            0,
                            1,
                            0};
    return then(step);
}

Filter& Filter::tint(uint32_t colour, double amount) {
    // Picks one channel by its shift. For 0xFF8000 and 0.5 the shares are 0.5, about 0.25 and 0,
    // and the art keeps half of itself.
    const auto share = [&](int shift) { return static_cast<float>((colour >> shift & 255) / 255.0 * amount); };
    return then(lightAndSelf({share(16), share(8), share(0)}, static_cast<float>(1 - amount)));
}

Filter& Filter::shadow(double distance, double angle, uint32_t colour, double alpha, double blur) {
    const double radians = angle * std::numbers::pi / 180;
    // 45 degrees gives equal positive offsets: a distance of 4 becomes about 2.83 each way.
    halo = {distance * std::cos(radians), distance * std::sin(radians), blur, alpha, colour};
    return *this;
}

Filter& Filter::glow(uint32_t colour, double alpha, double blur) {
    halo = {0, 0, blur, alpha, colour};
    return *this;
}

Filter& Filter::blur(double amount) {
    blurring = amount;
    return *this;
}

Filter& Filter::with(const Filter& other) {
    then(other.colours);
    // A halo with alpha 0 counts as none and leaves this one's in place, while blurs add up.
    if (other.halo.alpha > 0) halo = other.halo;
    blurring += other.blurring;
    return *this;
}

}  // namespace tilvora
