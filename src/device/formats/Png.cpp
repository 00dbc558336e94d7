/*
 * Decodes a PNG into RGBA pixels with libpng's simplified interface; a failure at any step gives a
 * default bitmap.
 */
#include <png.h>

#include "device/formats/Formats.h"

namespace tilvora {

Bitmap decodePng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {};
    Bitmap bitmap;
    constexpr int64_t PER_BYTE = 8 * 1032;  // of one bit, packed as well as can be
    // The header's size is checked before memory is taken for it.
    if (isDecodable(image.width, image.height, bytes, PER_BYTE)) {
        bitmap = Bitmap(static_cast<int>(image.width), static_cast<int>(image.height));
        image.format = PNG_FORMAT_RGBA;
        if (!png_image_finish_read(&image, nullptr, bitmap.pixels.data(), 0, nullptr)) bitmap = {};
    }
    // Needed when the size was refused, as the reading then never finished.
    png_image_free(&image);
    return bitmap;
}

}  // namespace tilvora
