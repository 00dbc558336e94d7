/*
 * Reads pictures from bytes with SDL_image and writes them as PNG. decode takes the size from the
 * header by sizeOf and only within LARGEST lets the library unpack; then it converts to RGBA and
 * multiplies the colours by alpha. writePng divides them out again on a copy.
 */
#include "device/Picture.h"

#include <SDL_image.h>

#include <algorithm>
#include <memory>

namespace tilvora {

namespace {

constexpr int LARGEST = 8192;

struct Free {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, Free>;

template <class Change>
uint32_t eachPart(uint32_t pixel, Change change) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) result |= static_cast<uint32_t>(change(pixel >> shift & 255)) << shift;
    return result;
}

uint32_t multiplied(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    // Rounds to the nearest: a part of 200 at alpha 128 gives (25600 + 127) / 255 = 100. divided
    // makes 199 of that, so colours can lose a little on the way there and back.
    return eachPart(pixel & 0xFFFFFF, [=](uint32_t part) { return (part * alpha + 127) / 255; }) | alpha << 24;
}

uint32_t divided(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    if (alpha == 0) return 0;
    return (eachPart(pixel & 0xFFFFFF,
                     [=](uint32_t part) { return std::min(255u, (part * 255 + alpha / 2) / alpha); }) &
            0xFFFFFF) |
           alpha << 24;
}

struct PixelSize {
    int width = 0, height = 0;
};

/// What the first bytes of a PNG, JPEG or GIF say; {} for anything else.
PixelSize sizeOf(std::string_view bytes) {
    // Past the end a byte counts as 0, so a header cut short is never read beyond its bytes.
    const auto byte = [&](size_t at) { return at < bytes.size() ? static_cast<unsigned char>(bytes[at]) : 0; };
    const auto two = [&](size_t at) { return byte(at) << 8 | byte(at + 1); };
    if (bytes.starts_with("\x89PNG\r\n\x1a\n"))  // numbers of four bytes, of which large pictures need more than two
        return two(16) || two(20) ? PixelSize{} : PixelSize{two(18), two(22)};
    // GIF puts the low byte first, PNG and JPEG the high one.
    if (bytes.starts_with("GIF8")) return {byte(7) << 8 | byte(6), byte(9) << 8 | byte(8)};
    if (!bytes.starts_with("\xFF\xD8")) return {};
    // Goes from segment to segment up to the frame header. A segment's length counts its own two
    // bytes but not the two of the marker: from 2 with length 16, the next begins at 20.
    for (size_t at = 2; at + 8 < bytes.size() && byte(at) == 0xFF;) {
        const int kind = byte(at + 1);
        const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (isFrame) return {two(at + 7), two(at + 5)};
        at += kind == 0xFF ? 1 : 2 + static_cast<size_t>(two(at + 2));
    }
    return {};
}

}  // namespace

Bitmap decode(std::string_view bytes) {
    // Asked first: a few bytes can claim a picture that fills the memory.
    const PixelSize size = sizeOf(bytes);
    if (size.width <= 0 || size.height <= 0 || size.width > LARGEST || size.height > LARGEST) return {};
    SDL_RWops* memory = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    // The 1 lets IMG_Load_RW free `memory` itself, also when loading fails.
    const Surface raw(memory ? IMG_Load_RW(memory, 1) : nullptr);
    if (!raw) return {};
    const Surface surface(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return {};
    Bitmap bitmap(surface->w, surface->h);
    for (int y = 0; y < bitmap.height; ++y) {
        // Rows are found by pitch, which can be more than four bytes for each pixel of the width.
        const auto* row =
            reinterpret_cast<const uint32_t*>(static_cast<const char*>(surface->pixels) + y * surface->pitch);
        std::transform(row, row + bitmap.width, &bitmap.at(0, y), multiplied);
    }
    return bitmap;
}

bool writePng(const Bitmap& bitmap, const std::string& path) {
    if (bitmap.isEmpty()) return false;
    Bitmap plain = bitmap;
    std::ranges::transform(plain.pixels, plain.pixels.begin(), divided);
    // The surface borrows the pixels of `plain`, which has to outlive it and does, being declared
    // first.
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(plain.pixels.data(), plain.width, plain.height, 32,
                                                             plain.width * 4, SDL_PIXELFORMAT_RGBA32));
    return surface && IMG_SavePNG(surface.get(), path.c_str()) == 0;
}

}  // namespace tilvora
