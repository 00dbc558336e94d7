/*
 * Serves TCP ports of the loopback address without ever blocking on a socket. In each `turn` the
 * ports take in new clients, then every connection hands what has arrived to its handler and sends
 * what is waiting. Handlers answer through a `ServerEnd`, which only adds to `outgoing` or sets
 * `isClosing`; the socket itself is left to `flush`. A connection that `isOver` stays in the list
 * until the end of the turn. Between turns `watch` tells the loop which sockets to sleep on.
 */
#include "base/ServerPorts.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <utility>

#include "base/Errors.h"

namespace tilvora {

namespace {
constexpr size_t MOST_UNREAD = 16 << 20;  // bytes; a client that leaves more unread is gone

/// The last descriptors are not for clients: nothing could be saved without one.
bool isForFiles(int descriptor) {
    // With a limit of 1024, descriptor 1007 may be a client's (1007 + 16 = 1023), while 1008 to
    // 1023 are held back.
    constexpr rlim_t FOR_FILES = 16;
    rlimit most{};
    return ::getrlimit(RLIMIT_NOFILE, &most) == 0 && static_cast<rlim_t>(descriptor) + FOR_FILES >= most.rlim_cur;
}
}  // namespace

/// A connection that a client opened to one of our ports.
struct ServerPorts::Accepted {
    int socket;
    // Set after construction, because making the handler takes a peer that already points here.
    std::unique_ptr<ConnectionHandler> handler;
    std::string outgoing;
    bool isClosing = false;  // when all has gone out
    bool isOver = false;

    explicit Accepted(int itsSocket) : socket(itsSocket) {}
    ~Accepted() { ::close(socket); }
    Accepted(const Accepted&) = delete;
    Accepted& operator=(const Accepted&) = delete;

    // Runs once, however often it is called. A handler that closed the connection itself is not
    // told of the end.
    void end() {
        if (std::exchange(isOver, true)) return;
        if (!isClosing) guarded([this] { handler->onClosed(); });
    }

    void flush() {
        while (!outgoing.empty()) {
            // Without MSG_NOSIGNAL, writing to a client that has gone would raise SIGPIPE and by
            // default end the program.
            const ssize_t sent = ::send(socket, outgoing.data(), outgoing.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
            // A full socket keeps the rest for the next turn, unless more than 16 MiB are waiting;
            // then the connection ends.
            if (sent < 0 && (errno == EAGAIN || errno == EINTR) && outgoing.size() <= MOST_UNREAD) return;
            if (sent <= 0) return end();
            outgoing.erase(0, static_cast<size_t>(sent));
        }
        if (isClosing) end();
    }

    void receive() {
        std::string bytes(Network::PIECE, '\0');
        // The bound keeps a busy client from holding up the others, and the flags are checked
        // again since `onData` may close the connection.
        for (int i = 0; i < Network::PIECES_A_TURN && !isOver && !isClosing; ++i) {
            const ssize_t count = ::recv(socket, bytes.data(), bytes.size(), MSG_DONTWAIT);
            if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
            // Zero means that the client has finished sending, which ends the connection just as
            // an error does.
            if (count <= 0) return end();
            guarded([&] { handler->onData(std::string_view(bytes).substr(0, static_cast<size_t>(count))); });
        }
    }
};

class ServerPorts::ServerEnd final : public Peer {
public:
    explicit ServerEnd(const std::shared_ptr<Accepted>& accepted) : _accepted(accepted) {}
    void write(std::string_view bytes) override {
        if (const auto accepted = _accepted.lock(); accepted && !accepted->isClosing) accepted->outgoing += bytes;
    }
    void close() override {
        if (const auto accepted = _accepted.lock()) accepted->isClosing = true;
    }

private:
    // Weak, because the handler belongs to the connection and may hold this peer; a shared pointer
    // would then keep both alive and the socket open.
    std::weak_ptr<Accepted> _accepted;
};

class ServerPorts::Port final : public Network::Listening {
public:
    Port(ServerPorts* all, uint16_t port, Server server) : _all(all), _server(std::move(server)) {
        _socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        const int yes = 1;
        ::setsockopt(_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        if (::bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
            ::listen(_socket, SOMAXCONN) != 0) {
            // Saved first, as `close` may change errno. The destructor doesn't run when a
            // constructor throws, so the socket is closed here.
            const int error = errno;
            ::close(_socket);
            throw std::system_error(error, std::generic_category(), "port " + std::to_string(port));
        }
        _all->_ports.push_back(this);
    }
    ~Port() override {
        std::erase(_all->_ports, this);
        ::close(_socket);
    }
    uint16_t port() const override {
        // Asked of the system, which chooses the number itself when the port was given as 0.
        sockaddr_in address{};
        socklen_t size = sizeof address;
        ::getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }

    int socket() const { return _socket; }
    void accept() {
        for (int fresh; (fresh = take()) >= 0;) {
            // Small answers go out at once instead of being held back to be joined with later
            // ones.
            const int yes = 1;
            ::setsockopt(fresh, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
            const auto accepted = std::make_shared<Accepted>(fresh);
            accepted->handler = _server(std::make_shared<ServerEnd>(accepted));
            _all->_accepted.push_back(accepted);
        }
    }

private:
    int take() const {
        while (true) {
            const int fresh = ::accept4(_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
            // A refused client is still accepted and closed, so that it doesn't stay in the queue
            // and wake the loop again and again.
            if (fresh < 0 || !isForFiles(fresh)) return fresh;
            ::close(fresh);
            errors().noteTrouble("Port " + std::to_string(port()) + " turns clients away: as many files are open as " +
                                 "`ulimit -n` allows");
        }
    }

    ServerPorts* _all;
    Server _server;
    int _socket;
};

std::unique_ptr<Network::Listening> ServerPorts::listen(uint16_t port, Server server) {
    return std::make_unique<Port>(this, port, std::move(server));
}

void ServerPorts::turn() {
    for (Port* port : std::vector(_ports)) port->accept();
    // Includes the clients that have just come in. The copy keeps the walk valid whatever handlers
    // do to the list.
    for (const auto& accepted : std::vector(_accepted)) {
        accepted->receive();
        // Flushing after receiving lets an answer leave in the turn that brought its question.
        if (!accepted->isOver) accepted->flush();
    }
    std::erase_if(_accepted, [](const auto& accepted) { return accepted->isOver; });
}

void ServerPorts::watch(const std::function<void(int socket, bool isWriting)>& watch) const {
    for (const Port* port : _ports) watch(port->socket(), false);
    // A closing connection with nothing left to send also waits for writing, so that the loop
    // wakes and `flush` can end it.
    for (const auto& accepted : _accepted) watch(accepted->socket, !accepted->outgoing.empty() || accepted->isClosing);
}

}  // namespace tilvora
