#include <csetjmp>
#include <cstdio>
// Needs the headers above it.
#include <jpeglib.h>

#include <jerror.h>

#include "device/formats/Formats.h"

namespace tilvora {

namespace {

/// The library reports an error by a call that must not return; this one jumps back to where the decoding began.
struct Errors : jpeg_error_mgr {
    std::jmp_buf start;
};

[[noreturn]] void giveUp(j_common_ptr jpeg) {
    std::longjmp(static_cast<Errors*>(jpeg->err)->start, 1);
}

/// Most warnings are harmless, but not data that ends too early: the picture may be much larger than its file.
void onMessage(j_common_ptr jpeg, int level) {
    const int code = jpeg->err->msg_code;
    if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER)) giveUp(jpeg);
}

/// Each scan goes through the whole picture, but costs the file only a few bytes.
void onProgress(j_common_ptr jpeg) {
    constexpr int MOST_SCANS = 100;
    if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > MOST_SCANS) giveUp(jpeg);
}

/// Four colours of printing ink, stored as what is left of white.
void fromInk(uint32_t* pixels, int count) {
    for (int i = 0; i < count; ++i) {
        const uint32_t ink = pixels[i], black = ink >> 24;
        uint32_t colour = 0xFF000000;
        for (int shift = 0; shift < 24; shift += 8) colour |= (ink >> shift & 255) * black / 255 << shift;
        pixels[i] = colour;
    }
}

/// Owns nothing itself, since an error jumps out of it without calling destructors.
bool read(jpeg_decompress_struct& jpeg, jpeg_progress_mgr& progress, std::string_view bytes, Bitmap& bitmap,
          int& orientation) {
    if (setjmp(static_cast<Errors*>(jpeg.err)->start) != 0) return false;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &progress;
    jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_save_markers(&jpeg, JPEG_APP0 + 1, 0xFFFF);
    jpeg_read_header(&jpeg, TRUE);
    for (const jpeg_marker_struct* note = jpeg.marker_list; note && orientation == 1; note = note->next)
        orientation = orientationIn({reinterpret_cast<const char*>(note->data), note->data_length});
    constexpr int64_t PER_BYTE = 8 * 64;  // a bit for a square of 8 by 8
    if (!isDecodable(jpeg.image_width, jpeg.image_height, bytes, PER_BYTE)) return false;
    const bool isInk = jpeg.num_components == 4;
    jpeg.out_color_space = isInk ? JCS_CMYK : JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    bitmap = Bitmap(static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height));
    while (jpeg.output_scanline < jpeg.output_height) {
        uint32_t* const row = &bitmap.at(0, static_cast<int>(jpeg.output_scanline));
        auto* samples = reinterpret_cast<JSAMPROW>(row);
        jpeg_read_scanlines(&jpeg, &samples, 1);
        if (isInk) fromInk(row, bitmap.width);
    }
    return true;
}

}  // namespace

Bitmap decodeJpeg(std::string_view bytes) {
    jpeg_decompress_struct jpeg{};
    Errors errors;
    jpeg.err = jpeg_std_error(&errors);
    errors.error_exit = giveUp;
    errors.emit_message = onMessage;
    jpeg_progress_mgr progress{};
    progress.progress_monitor = onProgress;

    Bitmap bitmap;
    int orientation = 1;
    const bool isWhole = read(jpeg, progress, bytes, bitmap, orientation);
    jpeg_destroy_decompress(&jpeg);
    return isWhole ? upright(bitmap, orientation) : Bitmap();
}

}  // namespace tilvora
