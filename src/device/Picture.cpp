/*
 * Scales, crops, rounds and paints bitmaps in memory. Colour bytes are held multiplied by their
 * alpha, with red in the lowest byte and alpha in the highest; the averaging, dimming and adding
 * below rely on that, and `pixel` divides it out again. fitted and filling work out sizes and
 * leave the rest to scaled, filling after a cut by cropped. draw computes its colours once in a
 * table and looks one up for each pixel.
 */
#include "device/Picture.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

namespace {

/// The old columns that a new one is made of, from the first, with how much each counts.
struct Share {
    int from = 0;
    std::vector<float> weights;
};
std::vector<Share> sharesFor(int from, int to) {
    // When shrinking, the weights form a tent one step wide to both sides, so no old column is
    // passed over; when enlarging, the reach stays 1 and neighbours are blended. From 4 columns to
    // 2, new column 0 has its centre at 0.5 and a reach of 2: old columns 0, 1 and 2 weigh 0.75,
    // 0.75 and 0.25.
    const double step = static_cast<double>(from) / to, reach = std::max(1.0, step);
    std::vector<Share> shares(static_cast<size_t>(to));
    for (int i = 0; i < to; ++i) {
        const double centre = (i + 0.5) * step - 0.5;
        Share& share = shares[static_cast<size_t>(i)];
        share.from = std::max(0, static_cast<int>(std::ceil(centre - reach)));
        const int last = std::min(from - 1, static_cast<int>(std::floor(centre + reach)));
        float sum = 0;
        for (int j = share.from; j <= last; ++j) {
            share.weights.push_back(static_cast<float>(std::max(0.0, 1 - std::abs(j - centre) / reach)));
            sum += share.weights.back();
        }
        // At the edges part of the tent is cut off; dividing by the sum keeps the brightness
        // there.
        for (float& weight : share.weights) weight /= sum;
    }
    return shares;
}

/// Scales across and turns the picture on its side; twice makes both directions.
Bitmap scaledAndTurned(const Bitmap& bitmap, int width) {
    const std::vector<Share> shares = sharesFor(bitmap.width, width);
    // Width and height are swapped: 400 by 300 at width 100 gives 300 by 100, and the second call,
    // at 75, gives 100 by 75, upright again.
    Bitmap result(bitmap.height, width);
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Share& share = shares[static_cast<size_t>(x)];
            // Starting at a half makes the cast below round instead of cut.
            float sums[4] = {0.5f, 0.5f, 0.5f, 0.5f};
            for (size_t i = 0; i < share.weights.size(); ++i) {
                const uint32_t pixel = bitmap.at(share.from + static_cast<int>(i), y);
                for (int part = 0; part < 4; ++part)
                    sums[part] += share.weights[i] * static_cast<float>(pixel >> (8 * part) & 255);
            }
            uint32_t pixel = 0;
            for (int part = 0; part < 4; ++part) pixel |= static_cast<uint32_t>(sums[part]) << (8 * part);
            result.at(y, x) = pixel;
        }
    }
    return result;
}

}  // namespace

Bitmap scaled(const Bitmap& bitmap, int width, int height) {
    if (bitmap.isEmpty() || width <= 0 || height <= 0) return {};
    if (width == bitmap.width && height == bitmap.height) return bitmap;
    return scaledAndTurned(scaledAndTurned(bitmap, width), height);
}

Bitmap fitted(const Bitmap& bitmap, int width, int height) {
    if (bitmap.isEmpty()) return {};
    // The smaller factor fits both ways: 400 by 100 into 100 by 100 becomes 100 by 25.
    const double factor =
        std::min(static_cast<double>(width) / bitmap.width, static_cast<double>(height) / bitmap.height);
    return scaled(bitmap, std::max(1, static_cast<int>(std::lround(bitmap.width * factor))),
                  std::max(1, static_cast<int>(std::lround(bitmap.height * factor))));
}

Bitmap filling(const Bitmap& bitmap, int width, int height) {
    if (bitmap.isEmpty() || width <= 0 || height <= 0) return {};
    // Old pixels for each new one. From 400 by 100 to 100 by 100 it is min(4, 1) = 1, so a part of
    // 100 by 100 is cut out at x = 150.
    const double factor =
        std::min(static_cast<double>(bitmap.width) / width, static_cast<double>(bitmap.height) / height);
    const double partWidth = std::max(1.0, std::round(width * factor)),
                 partHeight = std::max(1.0, std::round(height * factor));
    return scaled(cropped(bitmap, {std::floor((bitmap.width - partWidth) / 2),
                                   std::floor((bitmap.height - partHeight) / 2), partWidth, partHeight}),
                  width, height);
}

Bitmap rounded(Bitmap bitmap, double radius) {
    radius = std::min({radius, bitmap.width / 2.0, bitmap.height / 2.0});
    const auto reach = static_cast<int>(std::ceil(radius));
    for (int y = 0; y < reach; ++y) {
        for (int x = 0; x < reach; ++x) {
            // From the pixel's middle to the centre of the corner's circle; the edge fades over
            // one pixel. With radius 4, pixel (0, 0) is 4.95 away and becomes clear, while (1, 0)
            // is 4.30 away and keeps 51 of 255.
            const double away = std::hypot(radius - x - 0.5, radius - y - 0.5);
            const auto share = static_cast<uint32_t>(std::clamp(radius + 0.5 - away, 0.0, 1.0) * 255 + 0.5);
            if (share == 255) continue;
            const int right = bitmap.width - 1 - x, bottom = bitmap.height - 1 - y;
            for (uint32_t* pixel :
                 {&bitmap.at(x, y), &bitmap.at(right, y), &bitmap.at(x, bottom), &bitmap.at(right, bottom)}) {
                uint32_t dimmed = 0;
                // All four bytes shrink alike, for the colours have to stay multiplied by the new
                // alpha.
                for (int shift = 0; shift < 32; shift += 8) dimmed |= (*pixel >> shift & 255) * share / 255 << shift;
                *pixel = dimmed;
            }
        }
    }
    return bitmap;
}

Bitmap cropped(const Bitmap& bitmap, const Rect& part) {
    const Rect inside = part.intersected({0, 0, double(bitmap.width), double(bitmap.height)});
    const int left = static_cast<int>(inside.x), top = static_cast<int>(inside.y);
    Bitmap result(static_cast<int>(inside.width), static_cast<int>(inside.height));
    for (int y = 0; y < result.height; ++y)
        std::copy_n(
            &bitmap
                 .pixels[static_cast<size_t>(top + y) * static_cast<size_t>(bitmap.width) + static_cast<size_t>(left)],
            result.width, &result.at(0, y));
    return result;
}

Colour pixel(const Bitmap& bitmap, int x, int y) {
    if (x < 0 || y < 0 || x >= bitmap.width || y >= bitmap.height) return {0, 0};
    const uint32_t pixel = bitmap.at(x, y), alpha = pixel >> 24;
    uint32_t rgb = 0;
    // Red moves from the lowest byte to the highest of rgb. A byte of 64 at alpha 128 gives (64 *
    // 255 + 64) / 128 = 128.
    for (const int shift : {0, 8, 16})
        rgb = rgb << 8 | (alpha == 0 ? 0 : std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha));
    return {rgb, alpha / 255.0};
}

Bitmap onWhite(Bitmap bitmap) {
    for (uint32_t& pixel : bitmap.pixels) {
        const uint32_t missing = 255 - (pixel >> 24);
        // Adds the same to all four bytes at once: alpha 128 with red 128 gets 127 more and
        // becomes an opaque 255, 127, 127. Nothing carries into the next byte as long as no colour
        // byte is above alpha.
        pixel += missing * 0x01010101;
    }
    return bitmap;
}

Bitmap draw(const RadialGradient& gradient, int width, int height) {
    if (gradient.stops.empty() || width <= 0 || height <= 0) return {};
    // The colours once for each step outwards; looking them up is all that a pixel needs.
    constexpr int STEPS = 1024;
    std::vector<uint32_t> colours;
    const auto packed = [](const double (&parts)[4]) {
        uint32_t pixel = static_cast<uint32_t>(parts[3] * 255 + 0.5) << 24;
        for (int i = 0; i < 3; ++i) pixel |= static_cast<uint32_t>(parts[i] * parts[3] + 0.5) << (8 * i);
        return pixel;
    };
    for (int step = 0; step <= STEPS; ++step) {
        const double at = static_cast<double>(step) / STEPS;
        // The stops have to come in rising order of `at`. Before the first and after the last one
        // both neighbours are the same stop, so its colour goes on flat.
        const auto next = std::ranges::find_if(gradient.stops, [=](const auto& stop) { return stop.at >= at; });
        const auto& after = next == gradient.stops.end() ? gradient.stops.back() : *next;
        const auto& before = next == gradient.stops.begin() ? gradient.stops.front() : *(next - 1);
        const double between =
            after.at > before.at ? std::clamp((at - before.at) / (after.at - before.at), 0.0, 1.0) : 0;
        double parts[4];
        for (int i = 0; i < 3; ++i) {
            const double a = before.colour.rgb >> (16 - 8 * i) & 255, b = after.colour.rgb >> (16 - 8 * i) & 255;
            parts[i] = a + (b - a) * between;
        }
        parts[3] = before.colour.alpha + (after.colour.alpha - before.colour.alpha) * between;
        colours.push_back(packed(parts));
    }
    Bitmap bitmap(width, height);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const double away = std::hypot(x + 0.5 - gradient.centre.x, y + 0.5 - gradient.centre.y) / gradient.radius;
            // Distances beyond the radius count as 1 and take entry 1024, which is why the table
            // has STEPS + 1 entries.
            bitmap.at(x, y) = colours[static_cast<size_t>(std::min(away, 1.0) * STEPS + 0.5)];
        }
    }
    return bitmap;
}

}  // namespace tilvora
