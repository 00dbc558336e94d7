/*
 * Keeps the boxes of SVG elements on disk between runs. An entry is named by a hash of the
 * document, so changed art finds no old entry and is measured anew.
 */
#include "device/art/Measures.h"

#include <cstring>
#include <filesystem>
#include <fstream>

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/TextTools.h"
#include "device/art/CacheFolder.h"
#include "device/art/Rasteriser.h"

namespace tilvora {

std::vector<Rect> measuredBefore(const std::string& svg, const std::vector<std::string>& ids) {
    // Only a document with text depends on the fonts, so a new font leaves the other entries
    // valid.
    const std::string key = contains(svg, "<text") ? svg + fontMark() : svg;
    const std::string path = files().cacheDirectory() + "/measures/" + sha256Hex(key).substr(0, 32);
    std::vector<Rect> boxes(ids.size());
    const auto size = static_cast<std::streamsize>(boxes.size() * sizeof(Rect));
    char* const bytes = reinterpret_cast<char*>(boxes.data());
    // Taken only at exactly one Rect for each id: a shorter entry fails the read, a longer one the
    // peek.
    if (std::ifstream file(path, std::ios::binary); file.read(bytes, size) && file.peek() == EOF) return boxes;

    boxes = measure(svg, ids);
    putFile(path, {std::string_view(reinterpret_cast<const char*>(boxes.data()), static_cast<size_t>(size))});
    return boxes;
}

std::string fontMark() {
    std::string mark;
    std::error_code error;
    for (const auto& font : std::filesystem::directory_iterator(files().appDirectory() + "/fonts", error))
        mark += std::to_string(font.file_size(error)) + ' ';
    return mark;
}

}  // namespace tilvora
