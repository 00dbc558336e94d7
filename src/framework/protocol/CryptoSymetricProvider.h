#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace tilvora {

/// The cipher of one connection: AES-256 in single blocks, under a key that the client draws for it.
/// The key's 16 random bytes travel; their 32 hex characters are the key.
class CryptoSymetricProvider {
public:
    /// Draws a new key.
    CryptoSymetricProvider();
    /// The other side's: from the 16 bytes that arrived.
    explicit CryptoSymetricProvider(std::string_view bytes);

    const std::string& getSymetricKey() const { return _key; }

    /// Lower-case hex. Only characters up to 255 can be carried.
    std::string encrypt(std::string_view text) const;
    /// None when the text is not made of whole blocks. The padding's NUL characters stay at the end.
    std::optional<std::string> decrypt(std::string_view hex) const;

private:
    std::string _key;
};

}  // namespace tilvora
