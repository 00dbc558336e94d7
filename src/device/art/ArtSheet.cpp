/*
 * Keeps a group of pictures in one file: a head, then the entries, then the pixels of all pictures
 * in a row. Reading maps the file and checks its numbers before anything relies on them. Making
 * writes the file and reads it back, so that the pixels come from the mapping; if that fails, the
 * sheet holds them in its own memory.
 */
#include "device/art/ArtSheet.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>

#include "device/art/CacheFolder.h"

namespace tilvora {

namespace {

constexpr uintmax_t MOST_BYTES = 256 << 20;  // a screen takes about 20 MB; every size of the window has its own

struct Head {
    char mark[8] = {'T', 'I', 'L', 'A', 'R', 'T', '0', '1'};
    uint64_t count = 0;
    uint64_t pixels = 0;  // in all; a file that was cut off is shorter than it says
};

}  // namespace

std::shared_ptr<const ArtSheet> ArtSheet::read(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return nullptr;
    struct stat facts{};
    ::fstat(file, &facts);
    // If the facts could not be had, the size is still 0 and the file is refused below.
    const auto size = static_cast<size_t>(facts.st_size);
    void* mapped =
        size > sizeof(Head) ? ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE | MAP_POPULATE, file, 0) : MAP_FAILED;
    ::close(file);
    if (mapped == MAP_FAILED) return nullptr;

    const std::shared_ptr<ArtSheet> sheet(new ArtSheet);
    // Set before the checks, so that the destructor unmaps the file on every early return.
    sheet->_mapped = mapped;
    sheet->_size = size;
    Head head;
    std::memcpy(&head, mapped, sizeof head);
    const size_t room = size - sizeof head;
    // Dividing avoids an overflow from a huge count, and this test must come first, as the next
    // one subtracts. Two pictures with 100 pixels leave a room of 2 * 24 + 400 = 448 bytes, and
    // (448 - 48) / 4 gives 100 again.
    if (std::memcmp(head.mark, Head().mark, sizeof head.mark) != 0 || head.count > room / sizeof(Entry) ||
        head.pixels != (room - head.count * sizeof(Entry)) / sizeof(uint32_t))
        return nullptr;
    const char* entries = static_cast<const char*>(mapped) + sizeof head;
    sheet->_entries.resize(head.count);
    std::memcpy(sheet->_entries.data(), entries, head.count * sizeof(Entry));
    sheet->_pixels = reinterpret_cast<const uint32_t*>(entries + head.count * sizeof(Entry));
    const auto isInside = [&](const Entry& entry) {
        // `start` is tested before it is subtracted, which would otherwise wrap around.
        return entry.width >= 0 && entry.height >= 0 && entry.start <= head.pixels &&
               static_cast<uint64_t>(entry.width) * static_cast<uint64_t>(entry.height) <= head.pixels - entry.start;
    };
    if (!std::ranges::all_of(sheet->_entries, isInside)) return nullptr;
    markUsed(path);
    return sheet;
}

std::shared_ptr<const ArtSheet> ArtSheet::make(const std::string& path, const std::vector<Raster>& pictures) {
    const std::shared_ptr<ArtSheet> sheet(new ArtSheet);
    uint64_t start = 0;
    for (const Raster& picture : pictures) {
        // Pictures of 10 x 10 and 5 x 4 pixels start at 0 and 100, and 120 is the total.
        sheet->_entries.push_back({picture.x, picture.y, picture.bitmap.width, picture.bitmap.height, start});
        start += picture.bitmap.pixels.size();
    }

    const Head head{.count = pictures.size(), .pixels = start};
    const auto bytes = [](const void* first, size_t size) {
        return std::string_view(static_cast<const char*>(first), size);
    };
    // These are only views: head, entries and pictures must stay unchanged until the file is
    // written.
    std::vector<std::string_view> parts{bytes(&head, sizeof head),
                                        bytes(sheet->_entries.data(), sheet->_entries.size() * sizeof(Entry))};
    for (const Raster& picture : pictures)
        parts.push_back(bytes(picture.bitmap.pixels.data(), picture.bitmap.pixels.size() * sizeof(uint32_t)));
    if (putFile(path, parts)) {
        // A file that is over the limit by itself is deleted here too; reading then gives null and
        // the pixels stay in memory.
        limitFolder(std::filesystem::path(path).parent_path(), MOST_BYTES);
        if (std::shared_ptr<const ArtSheet> written = read(path)) return written;
    }

    sheet->_own.reserve(start);
    for (const Raster& picture : pictures)
        sheet->_own.insert(sheet->_own.end(), picture.bitmap.pixels.begin(), picture.bitmap.pixels.end());
    // Taken after the last insertion, since a growing vector may move its pixels.
    sheet->_pixels = sheet->_own.data();
    return sheet;
}

ArtSheet::~ArtSheet() {
    if (_mapped) ::munmap(_mapped, _size);
}

Bitmap ArtSheet::bitmap(size_t number) const {
    Bitmap bitmap;
    copy(number, bitmap);
    return bitmap;
}

void ArtSheet::copy(size_t number, Bitmap& into) const {
    const Entry& entry = _entries[number];
    const uint32_t* first = _pixels + entry.start;
    into.width = entry.width;
    into.height = entry.height;
    into.pixels.assign(first, first + static_cast<size_t>(entry.width) * static_cast<size_t>(entry.height));
}

void ArtSheet::rest() const {
    // The mapping is never written to, so dropped pages lose nothing. A file replaced by renaming
    // or deleted meanwhile stays readable through it.
    if (_mapped) ::madvise(_mapped, _size, MADV_DONTNEED);
}

}  // namespace tilvora
