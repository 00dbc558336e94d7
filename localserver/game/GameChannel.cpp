/*
 * Carries messages between one client and the listener. Octets arrive in onData() and are cut into
 * frames; onFrame() answers the handshake or passes the payload on to be unwrapped, parsed and
 * handed over. send() goes the opposite way: encrypt, then compress, each only if the client has
 * set it up. `_life` is tested before the listener is used, as the reference alone cannot show
 * whether it still exists.
 */
#include "localserver/game/GameChannel.h"

#include "base/Coding.h"
#include "base/Time.h"
#include "framework/protocol/Encrypt.h"
#include "framework/protocol/LZW.h"
#include "framework/protocol/MessageParser.h"

namespace tilvora::localserver {

constexpr size_t LONGEST = 64 << 10;  // octets; a full table, enciphered, takes a tenth of that

void GameChannel::awaitWord() {
    constexpr double MINUTE = 60;
    time().restart(MINUTE, this, &GameChannel::onSilence);
}

void GameChannel::onSilence() {
    if (_life.expired() || !_listener.isInUse(*this)) return close();
    awaitWord();
}

void GameChannel::onData(std::string_view bytes) {
    awaitWord();
    _frames.add(bytes);
    while (const auto frame = _frames.next()) {
        // Tested for each frame, since handling the previous one may have ended the listener.
        if (_life.expired()) return;
        onFrame(*frame);
    }
    if (_frames.isBroken()) _peer->close();
}

GameChannel::~GameChannel() {
    if (!_life.expired()) _listener.onClosed(*this);
}

void GameChannel::onFrame(const std::string& frame) {
    if (frame.size() > LONGEST) return _peer->close();
    if (frame.size() < 2) return;
    const std::string_view payload = std::string_view(frame).substr(2);
    // The first octet marks an envelope; otherwise the second one selects the step of the
    // handshake.
    if (frame[0] == Encrypt::ENCRYPTED) return onEnvelope(payload);
    switch (frame[1]) {
        case Encrypt::GET_PUBLIC_KEY: write(_key.exponent() + "," + _key.modulus()); break;
        case Encrypt::SET_SYMMETRIC_KEY: {
            const std::string bytes = _key.decrypt(fromHex(payload));
            // A key of any other length is refused and leaves an earlier cipher in place.
            if (bytes.size() == 16) _cipher = std::make_unique<CryptoSymetricProvider>(bytes);
            write(bytes.size() == 16 ? "SymmetricKeyAccepted" : "SymmetricKeyRefused");
            break;
        }
        case Encrypt::SET_COMPRESSION_MODE:
            write("CompressionSet");
            _isCompressed = true;
            break;
        default: onText(payload); break;
    }
}

void GameChannel::onEnvelope(std::string_view payload) {
    if (!_cipher) return;
    std::optional<std::string> hex = _isCompressed ? LZW::decompress(payload) : std::string(payload);
    // Checked again after unpacking, because a short compressed frame can unfold to far more than
    // its own size.
    if (hex && hex->size() > LONGEST) return _peer->close();
    std::optional<std::string> text = hex ? _cipher->decrypt(*hex) : std::nullopt;
    if (text) onText(*text);
}

void GameChannel::onText(std::string_view text) {
    // Text that cannot be parsed is dropped without a reply.
    if (const auto message = MessageParser::parseMessage(text)) _listener.onMessage(*this, *message);
}

void GameChannel::send(const MethodObject& message) {
    const std::string text = MessageParser::getReply(message);
    const std::string wrapped = _cipher ? _cipher->encrypt(text) : text;
    write(_isCompressed ? LZW::compress(wrapped) : wrapped);
}

}  // namespace tilvora::localserver
