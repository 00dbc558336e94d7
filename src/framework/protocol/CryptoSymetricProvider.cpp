/*
 * Draws or receives 16 bytes, keeps them as 32 hex digits, and enciphers and deciphers text with
 * those digits as the key.
 */
#include "framework/protocol/CryptoSymetricProvider.h"

#include "base/Coding.h"
#include "base/Crypto.h"

namespace tilvora {

namespace {
constexpr size_t KEY_BYTES = 16;
constexpr size_t BLOCK_DIGITS = 32;
}  // namespace

CryptoSymetricProvider::CryptoSymetricProvider() : CryptoSymetricProvider(randomBytes(KEY_BYTES)) {}

CryptoSymetricProvider::CryptoSymetricProvider(std::string_view bytes) : _key(toHex(bytes)) {
    // Keeps the key at 32 characters: 15 bytes make 30 digits and get two '0' more, 17 lose their
    // last two digits.
    _key.resize(2 * KEY_BYTES, '0');
}

std::string CryptoSymetricProvider::encrypt(std::string_view text) const {
    return toHex(aesEncrypt(toNarrow(text), _key));
}

std::optional<std::string> CryptoSymetricProvider::decrypt(std::string_view hex) const {
    if (hex.starts_with("0x")) hex.remove_prefix(2);
    if (hex.size() % BLOCK_DIGITS != 0) return std::nullopt;
    return fromNarrow(aesDecrypt(fromHex(hex), _key));
}

}  // namespace tilvora
