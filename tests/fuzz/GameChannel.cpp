/*
 * Sends arbitrary bytes through frame splitting, message parsing, decompression and decryption,
 * each stage working on what the one before gave. Frame text and decrypted text are both parsed as
 * messages, since a seed may come plain, packed or encrypted.
 */
#include "framework/protocol/CryptoSymetricProvider.h"
#include "framework/protocol/FrameReader.h"
#include "framework/protocol/LZW.h"
#include "framework/protocol/MessageParser.h"
#include "tests/fuzz/Fuzz.h"

// What a router may send, through every step from the bytes to the message.

FUZZ(GameChannel, tilvora::frameOf("<PKT><Id/><Method n=\"Login\"><P n=\"Result\" v=\"OK\"/></Method></PKT>"),
     tilvora::frameOf(tilvora::LZW::compress("aaaaaaaaaabababababab")),
     tilvora::frameOf(tilvora::CryptoSymetricProvider("0123456789abcdef").encrypt("<PKT><Method n=\"x\"/></PKT>"))) {
    static const tilvora::CryptoSymetricProvider cipher("0123456789abcdef");
    tilvora::FrameReader frames;
    frames.add(bytes);
    while (const auto text = frames.next()) {
        tilvora::MessageParser::parseMessage(*text);
        const auto unpacked = tilvora::LZW::decompress(*text);
        // Text that doesn't unpack has nothing to decrypt, but the frames behind it still get
        // their turn.
        if (!unpacked) continue;
        if (const auto plain = cipher.decrypt(*unpacked)) tilvora::MessageParser::parseMessage(*plain);
    }
}
