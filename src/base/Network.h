#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/Current.h"

namespace tilvora {

/// One connection that carries bytes both ways; its end closes it without a word to its maker.
/// Sockets and HTTP stand on it; higher layers use those.
class Stream {
public:
    /// All come in a later turn, never inside `connect` or `write`. After `closed` or `failed` nothing more comes.
    struct Calls {
        std::function<void()> connected;
        std::function<void(std::string_view bytes)> data;
        std::function<void()> closed;  // the other side ended it
        std::function<void()> failed;  // refused, unreachable, not trusted, too slow or broken off
    };
    virtual ~Stream() = default;
    virtual void write(std::string_view bytes) = 0;
    /// Whether something has come from the other side, or its end, that the next turn will tell.
    virtual bool hasNews() const = 0;
};

struct StreamTarget {
    std::string host;
    uint16_t port = 0;
    bool isSecret = false;   // TLS, with the certificate checked
    double limit = 20;       // seconds for connecting
    bool isWatched = false;  // `failed` comes within 20 s once the connection is dead, even when nobody has to speak
};

/// A server's end of one connection: what it writes to.
class Peer {
public:
    virtual ~Peer() = default;
    virtual void write(std::string_view bytes) = 0;
    /// After all that was written has gone out.
    virtual void close() = 0;
};

/// What a server does with one connection. It is gone soon after `onClosed`, or after closing its peer itself.
class ConnectionHandler {
public:
    virtual ~ConnectionHandler() = default;
    virtual void onData(std::string_view bytes) = 0;
    virtual void onClosed() {}
};

/// Makes the handler of each accepted connection.
using Server = std::function<std::unique_ptr<ConnectionHandler>(std::shared_ptr<Peer>)>;

/// The way out and in: real sockets, or a network in memory on the turned clock.
class Network : public Current<Network> {
public:
    virtual ~Network() = default;
    virtual std::unique_ptr<Stream> connect(const StreamTarget& target, Stream::Calls calls) = 0;

    /// Serves a port until it ends.
    class Listening {
    public:
        virtual ~Listening() = default;
        virtual uint16_t port() const = 0;
    };
    /// Port 0 takes any free one. Throws std::system_error when the port cannot be had.
    virtual std::unique_ptr<Listening> listen(uint16_t port, Server server) = 0;

    // Octets that are read at once, and how often before other connections have their turn.
    static constexpr size_t PIECE = 64 << 10;
    static constexpr int PIECES_A_TURN = 16;
};

}  // namespace tilvora
