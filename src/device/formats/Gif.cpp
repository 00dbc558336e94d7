#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "device/formats/Formats.h"

namespace tilvora {

namespace {

using Palette = std::array<uint32_t, 256>;  // what a file leaves out is black

/// Reads the file from its start. Bytes beyond its end are 0; then `isOver` is true.
class Bytes {
public:
    explicit Bytes(std::string_view rest) : _rest(rest) {}

    int one() {
        if (_rest.empty()) return _isOver = true, 0;
        const int value = static_cast<unsigned char>(_rest.front());
        _rest.remove_prefix(1);
        return value;
    }
    int two() {
        const int low = one();
        return low | one() << 8;
    }
    void skip(size_t count) { _rest.remove_prefix(std::min(count, _rest.size())); }
    bool isOver() const { return _isOver; }

    /// The highest bit says whether there is a palette, the three lowest how many colours it has.
    std::optional<Palette> palette(int flags) {
        if (!(flags & 0x80)) return std::nullopt;
        Palette colours;
        colours.fill(0xFF000000);
        for (int i = 0; i < 2 << (flags & 7); ++i) {
            const int red = one(), green = one(), blue = one();
            colours[static_cast<size_t>(i)] = 0xFF000000 | static_cast<uint32_t>(red | green << 8 | blue << 16);
        }
        return colours;
    }
    /// Data comes in blocks, each with its length; an empty one ends it.
    std::string_view block() {
        const auto length = static_cast<size_t>(one());
        const std::string_view block = _rest.substr(0, length);
        _rest.remove_prefix(block.size());
        return block;
    }

private:
    std::string_view _rest;
    bool _isOver = false;
};

/// The codes of the frame's data. They grow longer while the table of known strings does.
class Codes {
public:
    explicit Codes(Bytes& bytes) : _bytes(bytes) {}

    std::optional<int> next(int bits) {
        while (_count < bits) {
            if (_block.empty() && (_block = _bytes.block()).empty()) return std::nullopt;
            _waiting |= static_cast<uint32_t>(static_cast<unsigned char>(_block.front())) << _count;
            _count += 8;
            _block.remove_prefix(1);
        }
        const auto code = static_cast<int>(_waiting & ((1u << bits) - 1));
        _waiting >>= bits;
        _count -= bits;
        return code;
    }

private:
    Bytes& _bytes;
    std::string_view _block;
    uint32_t _waiting = 0;
    int _count = 0;
};

/// The numbers of the frame's colours; fewer than `count` when the data is damaged.
std::vector<uint8_t> unpack(Bytes& bytes, size_t count) {
    constexpr int MOST_BITS = 12, MOST = 1 << MOST_BITS;
    struct String {  // an earlier one and one more colour
        int before = 0, length = 0;
        uint8_t last = 0;
    };
    std::array<String, MOST> strings;
    std::vector<uint8_t> colours;
    const int smallest = bytes.one();
    if (smallest < 1 || smallest > 8) return colours;
    const int clear = 1 << smallest, end = clear + 1;
    for (int i = 0; i < clear; ++i) strings[static_cast<size_t>(i)] = {0, 1, static_cast<uint8_t>(i)};

    Codes codes(bytes);
    int known = end + 1, bits = smallest + 1, last = -1;
    while (colours.size() < count) {
        const std::optional<int> code = codes.next(bits);
        if (!code || *code == end) break;
        if (*code == clear) {
            known = end + 1;
            bits = smallest + 1;
            last = -1;
            continue;
        }
        if (*code > known || (*code == known && last < 0)) break;
        // A code that only now enters the table stands for the last string and, once more, its first colour.
        const bool isNew = *code == known;
        int from = isNew ? last : *code;
        const auto length = static_cast<size_t>(strings[static_cast<size_t>(from)].length);
        const size_t start = colours.size();
        colours.resize(start + length + isNew);
        for (size_t i = length; i-- > 0; from = strings[static_cast<size_t>(from)].before)
            colours[start + i] = strings[static_cast<size_t>(from)].last;
        if (isNew) colours.back() = colours[start];
        if (last >= 0 && known < MOST) {
            strings[static_cast<size_t>(known)] = {last, strings[static_cast<size_t>(last)].length + 1, colours[start]};
            if (++known == 1 << bits && bits < MOST_BITS) ++bits;
        }
        last = *code;
    }
    return colours;
}

/// The rows come in four rounds, the first with every eighth.
std::vector<int> interlaced(int height) {
    std::vector<int> rows;
    for (const auto& [first, step] : {std::pair{0, 8}, {4, 8}, {2, 4}, {1, 2}}) {
        for (int y = first; y < height; y += step) rows.push_back(y);
    }
    return rows;
}

}  // namespace

Bitmap decodeGif(std::string_view bytes) {
    constexpr int EXTENSION = 0x21, LOOK = 0xF9, FRAME = 0x2C;
    constexpr int64_t PER_BYTE = 4096 * 8 / 12;  // 12 bits can stand for 4096 pixels
    Bytes file(bytes);
    file.skip(6);
    const int screenWidth = file.two(), screenHeight = file.two(), screenFlags = file.one();
    file.skip(2);
    const std::optional<Palette> common = file.palette(screenFlags);
    int clearColour = -1;
    int kind = file.one();
    for (; kind == EXTENSION; kind = file.one()) {
        const bool isLook = file.one() == LOOK;
        std::string_view block = file.block();
        if (isLook && block.size() >= 4 && block[0] & 1) clearColour = static_cast<unsigned char>(block[3]);
        while (!block.empty()) block = file.block();
    }
    if (kind != FRAME) return {};

    const int left = file.two(), top = file.two(), width = file.two(), height = file.two(), flags = file.one();
    const std::optional<Palette> own = file.palette(flags);
    // Some frames are larger than the screen that they are made for.
    const int wholeWidth = std::max(screenWidth, left + width), wholeHeight = std::max(screenHeight, top + height);
    if (file.isOver() || width == 0 || height == 0 || !isDecodable(wholeWidth, wholeHeight, bytes, PER_BYTE)) return {};
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    const std::vector<uint8_t> colours = unpack(file, count);
    if (colours.size() < count) return {};

    Palette palette = own ? *own : common.value_or(Palette{});
    if (clearColour >= 0) palette[static_cast<size_t>(clearColour)] = 0;
    const std::vector<int> rows = flags & 0x40 ? interlaced(height) : std::vector<int>();
    Bitmap bitmap(wholeWidth, wholeHeight);
    for (int y = 0; y < height; ++y) {
        const auto* from = &colours[static_cast<size_t>(y) * static_cast<size_t>(width)];
        const int row = rows.empty() ? y : rows[static_cast<size_t>(y)];
        std::transform(from, from + width, &bitmap.at(left, top + row),
                       [&](uint8_t colour) { return palette[colour]; });
    }
    return bitmap;
}

}  // namespace tilvora
