/*
 * Turns the two Base64 numbers into a key and its fingerprint in one call, so the name belongs to
 * the key in use.
 */
#include "framework/protocol/CryptoRsaProvider.h"

#include "base/Coding.h"

namespace tilvora {

void CryptoRsaProvider::setRSAPublicKey(std::string_view modulus, std::string_view exponent) {
    _key = RsaPublicKey(modulus, exponent);
    _fingerprint = sha256Hex(fromBase64(modulus) + ":" + fromBase64(exponent));
}

std::string CryptoRsaProvider::encryptRSA(std::string_view hex) const {
    return toHex(_key.encrypt(fromHex(hex)));
}

}  // namespace tilvora
