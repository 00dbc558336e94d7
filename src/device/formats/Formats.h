#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "device/Bitmap.h"

namespace tilvora {

/// Pictures may come from strangers: any bytes are taken, and time and memory stay in proportion to them. Colours are
/// not multiplied by their alpha. The bitmap is empty when the bytes are damaged or the picture is too large.
Bitmap decodePng(std::string_view bytes);
Bitmap decodeJpeg(std::string_view bytes);
/// The first frame.
Bitmap decodeGif(std::string_view bytes);

/// How the camera was held, as it noted in the JPEG: 1 (upright) to 8.
int orientationIn(std::string_view exif);
Bitmap upright(const Bitmap& bitmap, int orientation);

/// To be asked before memory is taken, with the size that will really be decoded. `perByte` is how many pixels the
/// format can put into a byte at most, so that a few bytes cannot claim a picture that fills the memory.
inline bool isDecodable(int64_t width, int64_t height, std::string_view bytes, int64_t perByte) {
    constexpr int64_t LONGEST = 8192, MOST = 24'000'000;  // pixels; a photo of a good camera
    return width > 0 && height > 0 && width <= LONGEST && height <= LONGEST &&
           width * height <= std::min(MOST, static_cast<int64_t>(bytes.size()) * perByte);
}

}  // namespace tilvora
