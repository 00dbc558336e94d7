#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace tilvora {

// All texts here are bytes; Coding.h turns them into hex or Base64.

std::string randomBytes(size_t count);

std::string md5Hex(std::string_view bytes);
std::string sha256Hex(std::string_view bytes);

/// AES-256, each block of 16 bytes on its own, without padding: zeros fill up the last block. The key has 32 bytes.
std::string aesEncrypt(std::string_view bytes, std::string_view key);
std::string aesDecrypt(std::string_view bytes, std::string_view key);

/// RSA with PKCS#1 v1.5 padding. The numbers are big-endian, in Base64.
class RsaPublicKey {
public:
    RsaPublicKey() = default;
    RsaPublicKey(std::string_view modulus, std::string_view exponent);

    bool isUsable() const { return _key != nullptr; }
    /// Longer input goes in blocks of the modulus' length less 11; "" when the key is not usable.
    std::string encrypt(std::string_view bytes) const;

private:
    std::shared_ptr<const void> _key;
};

/// Both halves, for a server.
class RsaKeyPair {
public:
    static RsaKeyPair make(int bits = 1024);
    /// From PEM text; not usable when that cannot be read.
    static RsaKeyPair read(std::string_view pem);
    std::string write() const;

    bool isUsable() const { return _key != nullptr; }
    std::string modulus() const;
    std::string exponent() const;
    /// "" when the bytes were not made with the public half.
    std::string decrypt(std::string_view bytes) const;

private:
    std::shared_ptr<const void> _key;
};

}  // namespace tilvora
