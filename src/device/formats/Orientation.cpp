/*
 * Finds in a picture's Exif data how it must be turned, and turns it. The value from 1 to 8 that
 * orientationIn gives is what upright takes; 1 means no change and is also the answer when nothing
 * is found.
 */
#include <algorithm>

#include "device/formats/Formats.h"

namespace tilvora {

int orientationIn(std::string_view exif) {
    using namespace std::string_view_literals;
    constexpr uint32_t ORIENTATION = 0x0112;
    if (!exif.starts_with("Exif\0\0"sv)) return 1;
    const std::string_view data = exif.substr(6);
    const bool isLowFirst = data.starts_with("II");
    // Puts the highest byte first, so the places run backwards when the low one is stored first:
    // 12 01 gives 0x0112. Bytes past the end count as 0.
    const auto number = [&](size_t at, size_t length) {
        uint32_t value = 0;
        for (size_t i = 0; i < length; ++i) {
            const size_t place = at + (isLowFirst ? length - 1 - i : i);
            value = value << 8 | (place < data.size() ? static_cast<unsigned char>(data[place]) : 0);
        }
        return value;
    };
    const size_t directory = number(4, 4), entries = number(directory, 2);
    for (size_t i = 0; i < entries; ++i) {
        const size_t entry = directory + 2 + 12 * i;
        if (number(entry, 2) == ORIENTATION) return static_cast<int>(std::clamp(number(entry + 8, 2), 1u, 8u));
    }
    return 1;
}

Bitmap upright(const Bitmap& bitmap, int orientation) {
    if (orientation == 1 || bitmap.isEmpty()) return bitmap;
    const bool isOnSide = orientation >= 5;
    // Both flags count in the old picture. For 6, the new top left comes from the first column of
    // the last row: a quarter turn clockwise.
    const bool fromRight = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
    const bool fromBottom = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    Bitmap result = isOnSide ? Bitmap(bitmap.height, bitmap.width) : Bitmap(bitmap.width, bitmap.height);
    for (int y = 0; y < result.height; ++y) {
        for (int x = 0; x < result.width; ++x) {
            const int column = isOnSide ? y : x, row = isOnSide ? x : y;
            result.at(x, y) =
                bitmap.at(fromRight ? bitmap.width - 1 - column : column, fromBottom ? bitmap.height - 1 - row : row);
        }
    }
    return result;
}

}  // namespace tilvora
