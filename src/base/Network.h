#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/Current.h"
#include "base/Owner.h"

namespace tilvora {

/// One connection that carries bytes both ways. What it reports comes in a later turn, never inside a call of ours.
/// `close` (and the end of the object) silences it. Sockets and HTTP stand on it; nobody above uses it.
class Stream {
public:
    struct Calls {
        std::function<void()> connected;
        std::function<void(std::string_view bytes)> data;
        std::function<void()> closed;                      // the other side ended it
        std::function<void(const std::string& why)> failed;  // refused, unreachable, not trusted, too slow, broken off
    };
    virtual ~Stream() = default;
    virtual void write(std::string_view bytes) = 0;
    virtual void close() = 0;
};

struct StreamTarget {
    std::string host;
    uint16_t port = 0;
    bool isSecret = false;   // TLS, with the certificate checked
    double limit = 20;       // seconds for connecting
};

/// Accepts connections. The same server object stands behind a port of this machine and behind the network in memory.
class ConnectionHandler {
public:
    virtual ~ConnectionHandler() = default;
    virtual void onConnected() {}
    virtual void onData(std::string_view bytes) = 0;
    virtual void onClosed() {}
};

/// What a server writes to: the client's end of one connection.
class Peer {
public:
    virtual ~Peer() = default;
    virtual void write(std::string_view bytes) = 0;
    virtual void close() = 0;
};

/// Makes the handler of one accepted connection.
using Server = std::function<std::unique_ptr<ConnectionHandler>(std::shared_ptr<Peer>)>;

/// The way out: real sockets, or a network in memory on the turned clock.
class Network : public Current<Network> {
public:
    virtual ~Network() = default;
    virtual std::unique_ptr<Stream> connect(const StreamTarget& target, Stream::Calls calls) = 0;
    /// Serves connections to a port (0: any free one) until the answer is dropped. Throws when the port is taken.
    class Listening {
    public:
        virtual ~Listening() = default;
        virtual uint16_t port() const = 0;
    };
    virtual std::unique_ptr<Listening> listen(uint16_t port, Server server) = 0;
};

}  // namespace tilvora
