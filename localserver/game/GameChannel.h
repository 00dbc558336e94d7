#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/Crypto.h"
#include "base/Network.h"
#include "base/Owner.h"
#include "framework/protocol/CryptoSymetricProvider.h"
#include "framework/protocol/FrameReader.h"
#include "framework/protocol/MethodObject.h"

namespace tilvora::localserver {

class GameChannel;

/// Who hears what comes in on the channels.
class ChannelListener {
public:
    virtual ~ChannelListener() = default;
    virtual void onMessage(GameChannel& channel, const MethodObject& message) = 0;
    virtual void onClosed(GameChannel& channel) = 0;
    /// Whether a player speaks by it, who may be silent for long.
    virtual bool isInUse(const GameChannel& /*channel*/) const { return false; }
};

/// One client's connection: agrees on a key, then wraps and unwraps the messages. It closes after a minute of silence,
/// unless it is in use.
class GameChannel final : public ConnectionHandler, public Owner {
public:
    /// `life` is the listener's: after its end no call is made.
    GameChannel(ChannelListener& listener, std::weak_ptr<const void> life, std::shared_ptr<Peer> peer,
                const RsaKeyPair& key)
        : _listener(listener), _life(std::move(life)), _peer(std::move(peer)), _key(key) {
        awaitWord();
    }
    /// The connection has closed, by either side.
    ~GameChannel() override;

    void onData(std::string_view bytes) override;

    void send(const MethodObject& message);
    void close() { _peer->close(); }

private:
    void awaitWord();
    void onSilence();
    void onFrame(const std::string& frame);
    void onEnvelope(std::string_view payload);
    void onText(std::string_view text);
    void write(const std::string& text) { _peer->write(frameOf(text)); }

    ChannelListener& _listener;
    std::weak_ptr<const void> _life;
    std::shared_ptr<Peer> _peer;
    const RsaKeyPair& _key;
    FrameReader _frames;
    std::unique_ptr<CryptoSymetricProvider> _cipher;  // none: messages in the clear
    bool _isCompressed = false;
};

}  // namespace tilvora::localserver
