/*
 * Checks the layers a text passes on its way between two sides: framing, LZW packing and
 * encryption. Each layer is tested alone, forwards and back, and then with input it has to refuse.
 * Refusals are told by an empty result, with a fault or a broken state beside it where the layer
 * has one.
 */
#include <gtest/gtest.h>

#include "base/Coding.h"
#include "framework/protocol/CryptoSymetricProvider.h"
#include "framework/protocol/FrameReader.h"
#include "framework/protocol/LZW.h"

namespace tilvora {
namespace {

TEST(Envelope, TextsAreWholeHoweverTheyArrive) {
    const std::string bytes = frameOf("A") + frameOf("") + frameOf("caf\u00e9");
    // Size 1 cuts through the two bytes of the last letter, and the full size brings three texts
    // in one piece, hence the inner loop. An empty text is still a text and must not end that
    // loop.
    for (size_t size = 1; size <= bytes.size(); ++size) {
        FrameReader reader;
        std::vector<std::string> texts;
        for (size_t at = 0; at < bytes.size(); at += size) {
            reader.add(std::string_view(bytes).substr(at, size));
            while (const auto text = reader.next()) texts.push_back(*text);
        }
        EXPECT_EQ(texts, (std::vector<std::string>{"A", "", "caf\u00e9"})) << size;
    }
}

TEST(Envelope, ATextWithoutEndIsNotWaitedFor) {
    FrameReader reader;
    reader.add(frameOf("A") + std::string(FrameReader::LIMIT + 1, 'x'));
    // What was complete before the endless text is still handed out.
    EXPECT_EQ(reader.next(), "A");
    EXPECT_EQ(reader.next(), std::nullopt);
    EXPECT_TRUE(reader.isBroken());
}

TEST(Envelope, CompressesToCodesAndBack) {
    // "a" goes out and "aa" becomes code 0x100; the next two letters are that code, and one "a" is
    // left. Unpacking meets 0x100 before its entry is complete.
    EXPECT_EQ(LZW::compress("aaaa"), fromUtf16(u"a\u0100a"));
    EXPECT_EQ(LZW::compress("abab"), fromUtf16(u"ab\u0100"));
    for (const std::string text : {"", "a", "aaaa", "plain 0123456789abcdef", "abababababababababab"}) {
        EXPECT_EQ(LZW::decompress(LZW::compress(text)), text);
        // Characters below 0x100 stand for themselves, so a text that was never packed comes
        // through unchanged.
        EXPECT_EQ(LZW::decompress(text), text);
    }
}

TEST(Envelope, NoTextUnpacksToMoreThanTheLimit) {
    LZW::Fault fault;
    EXPECT_FALSE(LZW::decompress(LZW::compress(std::string(LZW::LIMIT + 1, 'a')), &fault));
    EXPECT_EQ(fault, LZW::Fault::TooLong);
    // After a single letter the next new code is 0x100, so 0x200 cannot be known yet.
    EXPECT_FALSE(LZW::decompress(fromUtf16(u"a\u0200"), &fault));
    EXPECT_EQ(fault, LZW::Fault::UnknownCode);
}

TEST(Envelope, BothSidesReadTheSameCipher) {
    const CryptoSymetricProvider ours, theirs(fromHex(ours.getSymetricKey()));
    const std::string text = "seventeen letters";
    const std::string cipherText = ours.encrypt(text);
    // 17 bytes fill two blocks of 16, and 32 bytes are 64 hex digits. The 15 zero bytes of filling
    // stay on after decrypting.
    EXPECT_EQ(cipherText.size(), 64);
    EXPECT_EQ(theirs.decrypt(cipherText), text + std::string(15, '\0'));
    EXPECT_EQ(theirs.decrypt("0x" + cipherText), theirs.decrypt(cipherText));
    // 63 digits are no whole number of bytes.
    EXPECT_EQ(theirs.decrypt(cipherText.substr(1)), std::nullopt);
}

}  // namespace
}  // namespace tilvora
