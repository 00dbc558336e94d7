#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/Network.h"

namespace tilvora {

/// What a socket tells its owner. Operations that are not given are not called.
template <class Class>
struct SocketCalls {
    void (Class::*connected)() = nullptr;
    void (Class::*data)(std::string_view bytes) = nullptr;  // pieces of any size, split anywhere
    void (Class::*closed)() = nullptr;                      // by the other side
    void (Class::*failed)() = nullptr;                      // refused, unreachable, too slow or broken off
};

/// A TCP connection. Nothing blocks, and nothing is told inside `connect`, `write` or `close`.
///
///     Socket _socket{this, {.connected = &Channel::onConnected, .data = &Channel::onData}};
class Socket {
public:
    template <class Class>
    Socket(Class* owner, std::type_identity_t<SocketCalls<Class>> calls);

    /// Drops the old connection, of which nothing is heard any more; also from inside its "closed".
    void connect(const std::string& host, uint16_t port, double limitSeconds = 20);
    /// Whole and in order; without a connection it does nothing.
    void write(std::string_view bytes);
    /// The owner hears nothing of it.
    void close();
    bool isConnected() const { return _isConnected; }

private:
    Stream::Calls _calls;
    std::unique_ptr<Stream> _stream;
    bool _isConnected = false;
};

template <class Class>
Socket::Socket(Class* owner, std::type_identity_t<SocketCalls<Class>> calls) {
    const auto alive = [life = owner->life()] { return !life.expired(); };
    _calls.connected = [=, this] {
        _isConnected = true;
        if (alive() && calls.connected) (owner->*calls.connected)();
    };
    _calls.data = [=](std::string_view bytes) {
        if (alive() && calls.data) (owner->*calls.data)(bytes);
    };
    _calls.closed = [=, this] {
        _isConnected = false;
        if (alive() && calls.closed) (owner->*calls.closed)();
    };
    _calls.failed = [=, this] {
        _isConnected = false;
        if (alive() && calls.failed) (owner->*calls.failed)();
    };
}

}  // namespace tilvora
