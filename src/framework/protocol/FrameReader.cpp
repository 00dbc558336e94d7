/*
 * Buffers arriving bytes and cuts them at the delimiter. `add` appends, and `next` is called until
 * it gives none; it remembers how far it has searched, so waiting bytes are not searched again.
 * Once broken, the reader takes and gives nothing until `clear`.
 */
#include "framework/protocol/FrameReader.h"

#include <algorithm>

namespace tilvora {

namespace {
constexpr std::string_view DELIMITER = "\xAA\xFF\xAA\xFF";
}

std::string frameOf(std::string_view text) {
    std::string frame(text);
    frame += DELIMITER;
    return frame;
}

void FrameReader::add(std::string_view bytes) {
    // Texts already read are dropped here only when they fill more than half the buffer, so few
    // bytes are moved for each text.
    if (_start > _bytes.size() / 2) {
        _bytes.erase(0, _start);
        _searched -= _start;
        _start = 0;
    }
    if (_bytes.size() - _start + bytes.size() > MOST_WAITING) _isBroken = true;
    if (!_isBroken) _bytes.append(bytes);
}

std::optional<std::string> FrameReader::next() {
    const size_t end = _isBroken ? std::string::npos : _bytes.find(DELIMITER, _searched);
    // Without a delimiter the unfinished text is measured, so an endless one is noticed before its
    // end comes.
    if (std::min(end, _bytes.size()) - _start > LIMIT) _isBroken = true;
    if (_isBroken) return std::nullopt;
    if (end == std::string::npos) {
        _bytes.erase(0, _start);
        _start = 0;
        // A delimiter may have begun in the last bytes.
        _searched = _bytes.size() - std::min(_bytes.size(), DELIMITER.size() - 1);
        return std::nullopt;
    }
    std::string text = _bytes.substr(_start, end - _start);
    _start = _searched = end + DELIMITER.size();
    return text;
}

void FrameReader::clear() {
    _bytes.clear();
    _start = _searched = 0;
    _isBroken = false;
}

}  // namespace tilvora
