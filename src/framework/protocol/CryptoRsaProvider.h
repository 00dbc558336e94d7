#pragma once

#include <string>
#include <string_view>

#include "base/Crypto.h"

namespace tilvora {

/// Carries secrets to a server under its public key: the game channel's session key and the credentials of a login.
class CryptoRsaProvider {
public:
    /// Both numbers in Base64, big-endian, the modulus first.
    void setRSAPublicKey(std::string_view modulus, std::string_view exponent);

    /// Takes and gives hex; "" when the key is not usable.
    std::string encryptRSA(std::string_view hex) const;
    /// Names the key in a configuration: a digest of its two numbers.
    const std::string& fingerprint() const { return _fingerprint; }

private:
    RsaPublicKey _key;
    std::string _fingerprint;
};

}  // namespace tilvora
