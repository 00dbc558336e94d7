/*
 * Turns the bytes of a picture file into a bitmap whose colours are multiplied by their alpha, and
 * writes such a bitmap as PNG. The first bytes choose the decoder; decode then multiplies once for
 * all formats, and plain undoes this before writing.
 */
#include <png.h>

#include <algorithm>

#include "device/Picture.h"
#include "device/formats/Formats.h"

namespace tilvora {

namespace {

template <class Change>
uint32_t eachPart(uint32_t pixel, Change change) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) result |= static_cast<uint32_t>(change(pixel >> shift & 255)) << shift;
    return result;
}

uint32_t multiplied(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    if (alpha == 255) return pixel;
    // The alpha byte is cleared first and put back unchanged. Adding 127 rounds to the nearest:
    // 200 with alpha 128 gives 25727 / 255 = 100.
    return eachPart(pixel & 0xFFFFFF, [=](uint32_t part) { return (part * alpha + 127) / 255; }) | alpha << 24;
}

// Not an exact way back: 100 with alpha 128 gives 25564 / 128 = 199, not 200. The limit of 255
// catches parts larger than their alpha.
uint32_t divided(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    if (alpha == 0) return 0;
    return (eachPart(pixel & 0xFFFFFF,
                     [=](uint32_t part) { return std::min(255u, (part * 255 + alpha / 2) / alpha); }) &
            0xFFFFFF) |
           alpha << 24;
}

}  // namespace

Bitmap decode(std::string_view bytes) {
    Bitmap bitmap;
    if (bytes.starts_with("\x89PNG")) bitmap = decodePng(bytes);
    if (bytes.starts_with("\xFF\xD8")) bitmap = decodeJpeg(bytes);
    if (bytes.starts_with("GIF8")) bitmap = decodeGif(bytes);
    std::ranges::transform(bitmap.pixels, bitmap.pixels.begin(), multiplied);
    return bitmap;
}

Bitmap plain(Bitmap bitmap) {
    std::ranges::transform(bitmap.pixels, bitmap.pixels.begin(), divided);
    return bitmap;
}

bool writePng(const Bitmap& bitmap, const std::string& path) {
    if (bitmap.isEmpty()) return false;
    const Bitmap written = plain(bitmap);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(written.width);
    image.height = static_cast<png_uint_32>(written.height);
    image.format = PNG_FORMAT_RGBA;
    return png_image_write_to_file(&image, path.c_str(), 0, written.pixels.data(), 0, nullptr) != 0;
}

}  // namespace tilvora
