#pragma once

#include <string>
#include <string_view>

namespace tilvora {

// Bytes as text and back. What cannot be read is left out; nothing fails.

std::string toBase64(std::string_view bytes);
std::string fromBase64(std::string_view text);

/// Lower-case, two digits a byte.
std::string toHex(std::string_view bytes);
/// Digits in any case, also behind "0x". A digit without its partner is dropped, anything else reads as 0.
std::string fromHex(std::string_view text);

/// For one value of an address's query: every byte but letters, digits and "-._~" becomes "%XX".
std::string percentEncode(std::string_view text);
/// For a text that may hold a whole address: the characters that have a meaning in one stay, but "%".
std::string percentEncodeAddress(std::string_view text);
/// Reads both. What is no "%XX" stays.
std::string percentDecode(std::string_view text);

/// UTF-8 to 16-bit units and back. Lone surrogates survive both ways; broken UTF-8 reads as U+FFFD.
std::u16string toUtf16(std::string_view text);
std::string fromUtf16(std::u16string_view units);

/// UTF-8 to one byte for each character, and back; characters above 255 become "?".
std::string toNarrow(std::string_view text);
std::string fromNarrow(std::string_view bytes);

}  // namespace tilvora
