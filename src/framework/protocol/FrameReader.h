#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace tilvora {

/// One text as it travels on the game channel: its UTF-8 bytes and the delimiter, which never occurs in UTF-8.
std::string frameOf(std::string_view text);

/// Cuts a stream of bytes back into texts, wherever it was split or joined.
class FrameReader {
public:
    /// A longer text means that the other side does not speak this protocol, or is broken.
    static constexpr size_t LIMIT = 1 << 20;
    static constexpr size_t MOST_WAITING = 8 << 20;

    void add(std::string_view bytes);
    /// The next whole text; none when more bytes are needed.
    std::optional<std::string> next();
    /// A text longer than LIMIT has come, or far more than is read; nothing more is read until `clear`.
    bool isBroken() const { return _isBroken; }
    void clear();

private:
    std::string _bytes;
    size_t _start = 0;     // of the text that is being received
    size_t _searched = 0;  // no delimiter begins before this place
    bool _isBroken = false;
};

}  // namespace tilvora
