#include "base/Socket.h"

namespace tilvora {

void Socket::connect(const std::string& host, uint16_t port, double limitSeconds) {
    close();
    _stream =
        Network::current().connect({.host = host, .port = port, .limit = limitSeconds, .isWatched = true}, _calls);
}

void Socket::write(std::string_view bytes) {
    if (_isConnected) _stream->write(bytes);
}

void Socket::close() {
    _isConnected = false;
    _stream.reset();
}

}  // namespace tilvora
