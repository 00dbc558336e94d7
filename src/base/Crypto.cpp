/*
 * Wraps OpenSSL for random bytes, digests, AES-256 and RSA. Library objects are held by owners
 * that free them on every way out, also when something throws. The random, digest and AES
 * functions throw when the library fails, while an RSA object without a usable key stays empty and
 * answers with empty strings. RSA numbers travel as Base64, key pairs as PEM, and cipher texts as
 * raw bytes.
 */
#include "base/Crypto.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>

#include <algorithm>
#include <stdexcept>

#include "base/Coding.h"

namespace tilvora {

namespace {

// Turns a C function that frees something into a deleter type. As the function is part of the
// type, the unique_ptr needs no room for a pointer to it.
template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* thing) const {
        Free(thing);
    }
};
using Cipher = std::unique_ptr<EVP_CIPHER_CTX, Freed<EVP_CIPHER_CTX_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Freed<EVP_PKEY_CTX_free>>;
using Number = std::unique_ptr<BIGNUM, Freed<BN_free>>;
using Bio = std::unique_ptr<BIO, Freed<BIO_free>>;

constexpr size_t BLOCK = 16;

// The overload for a string that can be changed gives a pointer to write through. Such a string
// has to be passed as a string_view where only reading is wanted.
const unsigned char* raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}
unsigned char* raw(std::string& bytes) {
    return reinterpret_cast<unsigned char*>(bytes.data());
}

// Takes over the key. Copies share it, and the last one frees it; a null key gives a null pointer,
// which the RSA methods check for.
std::shared_ptr<const void> owned(EVP_PKEY* key) {
    return key ? std::shared_ptr<const void>(
                     key, [](const void* k) { EVP_PKEY_free(static_cast<EVP_PKEY*>(const_cast<void*>(k))); })
               : nullptr;
}

EVP_PKEY* keyOf(const std::shared_ptr<const void>& key) {
    return static_cast<EVP_PKEY*>(const_cast<void*>(key.get()));
}

std::string digestHex(const EVP_MD* kind, std::string_view bytes) {
    // Room for the longest digest; it is cut to the real size afterwards, 16 bytes for MD5 and 32
    // for SHA-256, before it becomes twice as many hex digits.
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned int size = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), raw(digest), &size, kind, nullptr) != 1)
        throw std::runtime_error("This system has no such digest");
    digest.resize(size);
    return toHex(digest);
}

std::string aes(std::string_view bytes, std::string_view key, bool isEncrypting) {
    // The library gets only a pointer and reads 32 bytes from it, so a shorter key would be read
    // past its end.
    if (key.size() != 32) throw std::invalid_argument("An AES-256 key has 32 bytes");
    std::string input(bytes);
    // Fills up with zero bytes to whole blocks: 20 bytes become 32. Decrypting doesn't take them
    // off again, so whoever needs the exact length must know it from elsewhere.
    input.resize((bytes.size() + BLOCK - 1) / BLOCK * BLOCK);
    std::string output(input.size(), '\0');
    const Cipher cipher(EVP_CIPHER_CTX_new());
    int size = 0;
    // ECB codes each block by itself, so there is no initial vector to pass. With padding off and
    // whole blocks only, the update writes everything and no final call is needed.
    const bool isDone =
        EVP_CipherInit_ex(cipher.get(), EVP_aes_256_ecb(), nullptr, raw(key), nullptr, isEncrypting) == 1 &&
        EVP_CIPHER_CTX_set_padding(cipher.get(), 0) == 1 &&
        EVP_CipherUpdate(cipher.get(), raw(output), &size, raw(std::string_view(input)),
                         static_cast<int>(input.size())) == 1;
    if (!isDone) throw std::runtime_error("This system has no AES");  // better than zeros in place of a cipher text
    return output;
}

std::string numberOf(const std::shared_ptr<const void>& key, const char* name) {
    // Must start as null: the library then makes a new number, which is ours to free.
    BIGNUM* number = nullptr;
    if (!key || EVP_PKEY_get_bn_param(keyOf(key), name, &number) != 1) return "";
    const Number owner(number);
    // As many bytes as the number needs, highest first and without leading zeros: 65537 is 01 00
    // 01, in Base64 "AQAB".
    std::string bytes(static_cast<size_t>(BN_num_bytes(number)), '\0');
    BN_bn2bin(number, raw(bytes));
    return toBase64(bytes);
}

}  // namespace

std::string randomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(raw(bytes), static_cast<int>(count)) != 1)
        throw std::runtime_error("This system has no random source");
    return bytes;
}

std::string md5Hex(std::string_view bytes) {
    return digestHex(EVP_md5(), bytes);
}

std::string sha256Hex(std::string_view bytes) {
    return digestHex(EVP_sha256(), bytes);
}

std::string aesEncrypt(std::string_view bytes, std::string_view key) {
    return aes(bytes, key, true);
}

std::string aesDecrypt(std::string_view bytes, std::string_view key) {
    return aes(bytes, key, false);
}

RsaPublicKey::RsaPublicKey(std::string_view modulus, std::string_view exponent) {
    const std::string n = fromBase64(modulus), e = fromBase64(exponent);
    // Leaves the object without a key, and `encrypt` then returns an empty string.
    if (n.empty() || e.empty()) return;
    const Number nNumber(BN_bin2bn(raw(std::string_view(n)), static_cast<int>(n.size()), nullptr));
    const Number eNumber(BN_bin2bn(raw(std::string_view(e)), static_cast<int>(e.size()), nullptr));
    const std::unique_ptr<OSSL_PARAM_BLD, Freed<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    // The builder only remembers the pointer to the number, so both numbers must live until the
    // parameters are made.
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_N, nNumber.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_RSA_E, eNumber.get());
    const std::unique_ptr<OSSL_PARAM, Freed<OSSL_PARAM_free>> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const KeyContext context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    // Stays null if the library refuses the numbers, which again leaves the object without a key.
    EVP_PKEY* key = nullptr;
    EVP_PKEY_fromdata_init(context.get());
    EVP_PKEY_fromdata(context.get(), &key, EVP_PKEY_PUBLIC_KEY, parameters.get());
    _key = owned(key);
}

std::string RsaPublicKey::encrypt(std::string_view bytes) const {
    // PKCS #1 v1.5 padding takes at least 11 bytes of each block. A key of 2048 bits has blocks of
    // 256 bytes and so carries 245: a text of 300 is split into 245 and 55 and gives 512.
    constexpr size_t PADDING = 11;
    if (!_key) return "";
    const size_t whole = static_cast<size_t>(EVP_PKEY_get_size(keyOf(_key)));
    if (whole <= PADDING) return "";
    const KeyContext context(EVP_PKEY_CTX_new(keyOf(_key), nullptr));
    if (EVP_PKEY_encrypt_init(context.get()) != 1 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) != 1)
        return "";
    std::string result;
    // The test comes last, so that an empty text still gives one block.
    do {
        const std::string_view part = bytes.substr(0, whole - PADDING);
        std::string block(whole, '\0');
        // Goes in as the room in `block` and comes back as the number of bytes written.
        size_t size = whole;
        if (EVP_PKEY_encrypt(context.get(), raw(block), &size, raw(part), part.size()) != 1) return "";
        result.append(block, 0, size);
        bytes.remove_prefix(part.size());
    } while (!bytes.empty());
    return result;
}

RsaKeyPair RsaKeyPair::make(int bits) {
    RsaKeyPair pair;
    // The argument is variadic and the library reads it as size_t, so the cast must stay: an int
    // might be passed with another width.
    pair._key = owned(EVP_PKEY_Q_keygen(nullptr, nullptr, "RSA", static_cast<size_t>(bits)));
    return pair;
}

RsaKeyPair RsaKeyPair::read(std::string_view pem) {
    // Reads from the caller's memory without copying it, which is enough, as parsing ends before
    // this function does. A text that can't be parsed gives a pair without a key.
    const Bio text(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())));
    RsaKeyPair pair;
    pair._key = owned(PEM_read_bio_PrivateKey(text.get(), nullptr, nullptr, nullptr));
    return pair;
}

std::string RsaKeyPair::write() const {
    if (!_key) return "";
    const Bio text(BIO_new(BIO_s_mem()));
    PEM_write_bio_PrivateKey(text.get(), keyOf(_key), nullptr, nullptr, 0, nullptr, nullptr);
    // Points into the memory of `text`; the returned string copies it before `text` is freed.
    char* start = nullptr;
    const long size = BIO_get_mem_data(text.get(), &start);
    return {start, static_cast<size_t>(size)};
}

std::string RsaKeyPair::modulus() const {
    return numberOf(_key, OSSL_PKEY_PARAM_RSA_N);
}

std::string RsaKeyPair::exponent() const {
    return numberOf(_key, OSSL_PKEY_PARAM_RSA_E);
}

std::string RsaKeyPair::decrypt(std::string_view bytes) const {
    if (!_key) return "";
    const size_t whole = static_cast<size_t>(EVP_PKEY_get_size(keyOf(_key)));
    // `encrypt` writes whole blocks of the key's size, so any other length can't come from it with
    // this key.
    if (bytes.empty() || bytes.size() % whole != 0) return "";
    const KeyContext context(EVP_PKEY_CTX_new(keyOf(_key), nullptr));
    if (EVP_PKEY_decrypt_init(context.get()) != 1 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) != 1)
        return "";
    std::string result;
    for (; !bytes.empty(); bytes.remove_prefix(whole)) {
        std::string block(whole, '\0');
        size_t size = whole;
        // One refused block makes the whole result empty; the parts already read are not handed
        // out.
        if (EVP_PKEY_decrypt(context.get(), raw(block), &size, raw(bytes), whole) != 1) return "";
        // The padding is gone by now, so `size` is the length of this part, often less than a
        // block.
        result.append(block, 0, size);
    }
    return result;
}

}  // namespace tilvora
