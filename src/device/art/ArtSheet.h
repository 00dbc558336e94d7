#pragma once

#include <memory>
#include <string>
#include <vector>

#include "device/Bitmap.h"
#include "device/art/Rasteriser.h"

namespace tilvora {

/// The pictures of a group, drawn once and kept on disk; read by mapping the file, so memory holds no second copy.
class ArtSheet {
public:
    struct Entry {
        int32_t x, y, width, height;  // where its first pixel stands, and its size; 0 for an empty one
        uint64_t start;               // how many pixels stand before its own
    };

    /// Null when there is no such file, or not a whole one. Any thread may call these.
    static std::shared_ptr<const ArtSheet> read(const std::string& path);
    /// From fresh pictures, which are also written to the path, in one step.
    static std::shared_ptr<const ArtSheet> make(const std::string& path, const std::vector<Raster>& pictures);
    ~ArtSheet();

    const std::vector<Entry>& entries() const { return _entries; }
    Bitmap bitmap(size_t number) const;
    /// Like `bitmap`, into one that is used again: new memory costs more than the copy.
    void copy(size_t number, Bitmap& into) const;
    /// Its pages may leave memory; they come again from the file.
    void rest() const;

private:
    ArtSheet() = default;

    std::vector<Entry> _entries;
    const uint32_t* _pixels = nullptr;
    void* _mapped = nullptr;
    size_t _size = 0;
    std::vector<uint32_t> _own;  // when there is no file
};

}  // namespace tilvora
