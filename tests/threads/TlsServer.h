#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>

namespace tilvora {

/// Answers each request over TLS on this machine with the same bytes, under a certificate of its own for "localhost".
class TlsServer {
public:
    explicit TlsServer(std::string answer);
    ~TlsServer();

    uint16_t port() const { return _port; }
    /// The certificate as PEM text, to be trusted or not.
    const std::string& certificate() const { return _certificate; }
    /// That have brought a request.
    int connections() const { return _connections; }

private:
    void serve();

    std::string _answer, _certificate;
    void* _context;
    int _socket;
    uint16_t _port;
    std::atomic<int> _connections = 0;
    std::thread _thread;
};

}  // namespace tilvora
