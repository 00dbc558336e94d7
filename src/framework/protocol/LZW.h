#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace tilvora {

/// The game channel's compression: 256 one-character codes at the start, every code a character of the text that
/// travels.
class LZW {
public:
    /// A text that unpacks to more is not one of ours.
    static constexpr size_t LIMIT = 4 << 20;

    enum class Fault { None, UnknownCode, TooLong };

    static std::string compress(std::string_view text);
    /// None when a code stands for nothing, or the result is too long. A text of plain characters is its own result.
    static std::optional<std::string> decompress(std::string_view codes, Fault* fault = nullptr);
};

}  // namespace tilvora
