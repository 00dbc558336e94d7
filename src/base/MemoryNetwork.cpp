/*
 * Imitates a network inside one process: connections are wires between a client's callbacks and a
 * server's handler, and data or closings travel as calls delayed by the latency. connect schedules
 * accept, which looks up the server by port and either joins the two ends or fails. From then on
 * the wire holds itself through self until the server's end closes. Public settings decide about
 * unreachable hosts, silent ports and the size of pieces, so the troubles of a real network can be
 * played through.
 */
#include "base/MemoryNetwork.h"

#include <system_error>
#include <utility>

#include "base/Time.h"

namespace tilvora {

/// One connection. It lives while its client or its server holds it; what is on its way ends with it.
struct MemoryNetwork::Wire : Owner, std::enable_shared_from_this<Wire> {
    MemoryNetwork* network;
    StreamTarget target;
    std::shared_ptr<Stream::Calls> client;  // null when the client's end is closed
    std::shared_ptr<ConnectionHandler> server;
    // This cycle keeps an accepted wire alive without its client, long enough for the closing to
    // reach the server. It must be broken by a reset, or the wire would stay forever.
    std::shared_ptr<Wire> self;  // while the server's end is open
    bool isSilent = false;

    template <class Member, class... Args>
    void later(Member operation, Args&&... args) {
        // A silent wire schedules nothing, closings included. The wire is the owner of the delayed
        // call, which is how cancelling by wire finds it.
        if (!isSilent) time().after(network->latency, this, operation, std::forward<Args>(args)...);
    }
    template <class Member>
    void send(Member operation, std::string_view bytes) {
        // With a piece size of 2, five bytes travel as 2, 2 and 1; a size of 0 sends them whole.
        const size_t piece = network->pieceSize > 0 ? network->pieceSize : bytes.size();
        for (; !bytes.empty(); bytes.remove_prefix(std::min(piece, bytes.size())))
            later(operation, std::string(bytes.substr(0, piece)));
    }

    void accept();
    void toServer(const std::string& bytes) {
        // The local copy keeps the handler alive should its own call make the wire let go of it.
        if (const auto handler = server) handler->onData(bytes);
    }
    void toClient(const std::string& bytes) {
        if (const auto calls = client) calls->data(bytes);
    }
    void clientClosed() {
        // Resetting self may drop the last other reference; this one keeps the wire until the
        // method returns.
        const auto keeper = shared_from_this();
        // Taken out before the call, so the handler is told once, even if the call leads back
        // here.
        if (const auto handler = std::exchange(server, nullptr)) handler->onClosed();
        self.reset();
    }
    void serverClosed() {
        const auto keeper = shared_from_this();
        server.reset();
        if (const auto calls = std::exchange(client, nullptr)) calls->closed();
        self.reset();
    }
    void failed() {
        const auto keeper = shared_from_this();
        // The client is told first, then clientClosed tells the server, if one had accepted.
        if (const auto calls = std::exchange(client, nullptr)) calls->failed();
        clientClosed();
    }
};

class MemoryNetwork::Client final : public Stream {
public:
    explicit Client(std::shared_ptr<Wire> wire) : _wire(std::move(wire)) {}
    ~Client() override {
        // From here on nothing reaches the client, not even data already on its way.
        _wire->client.reset();
        // Without self the server hasn't accepted or has already closed, so there is nobody to
        // tell.
        if (_wire->self && Time::exists()) _wire->later(&Wire::clientClosed);
    }
    void write(std::string_view bytes) override { _wire->send(&Wire::toServer, bytes); }
    bool hasNews() const override { return false; }  // all is told at its instant

private:
    std::shared_ptr<Wire> _wire;
};

class MemoryNetwork::ServerEnd final : public Peer {
public:
    explicit ServerEnd(const std::shared_ptr<Wire>& wire) : _wire(wire) {}
    void write(std::string_view bytes) override {
        // Weak, since the wire holds the handler and a handler that holds this end would otherwise
        // close a circle.
        if (const auto wire = _wire.lock()) wire->send(&Wire::toClient, bytes);
    }
    void close() override {
        if (const auto wire = _wire.lock()) wire->later(&Wire::serverClosed);
    }

private:
    std::weak_ptr<Wire> _wire;
};

class MemoryNetwork::Port final : public Listening {
public:
    Port(MemoryNetwork* network, uint16_t port) : _network(network), _port(port) {}
    ~Port() override {
        // The entry goes first, so connections not yet accepted fail from now on. The port keeps a
        // plain pointer and must end before its network.
        _network->_servers.erase(_port);
        for (const auto& known : _network->_wires) {
            // Accepted connections of this port are closed from the server's side, after the
            // latency like anything else.
            if (const auto wire = known.lock(); wire && wire->self && wire->target.port == _port && Time::exists())
                wire->later(&Wire::serverClosed);
        }
    }
    uint16_t port() const override { return _port; }

private:
    MemoryNetwork* _network;
    uint16_t _port;
};

void MemoryNetwork::Wire::accept() {
    const auto found = network->_servers.find(target.port);
    const bool isDead = network->isUnreachable || network->deadHosts.contains(target.host);
    // Port and host are looked up on arrival, not in connect, so a server that begins to listen
    // within the latency is still found.
    if (isDead || found == network->_servers.end()) return failed();
    if (network->silent.contains(target.port)) {
        // A silent port lets the client wait for its own limit before it fails. As self stays
        // empty, such a wire doesn't count as a connection.
        time().after(target.limit, this, &Wire::failed);
        return;
    }
    // Set before the server is called: the wire is then held even if the client goes away during
    // that call.
    self = shared_from_this();
    server = found->second(std::make_shared<ServerEnd>(self));
    if (const auto calls = client) calls->connected();
}

MemoryNetwork::~MemoryNetwork() {
    for (const auto& known : _wires) {
        const auto wire = known.lock();
        if (!wire) continue;
        wire->server.reset();
        // Breaks the circle by which the wire holds itself. A client that outlives the network
        // then finds self empty and schedules no closing, which would need the network's latency.
        wire->self.reset();
    }
}

std::unique_ptr<Stream> MemoryNetwork::connect(const StreamTarget& target, Stream::Calls calls) {
    const auto wire = std::make_shared<Wire>();
    wire->network = this;
    wire->target = target;
    wire->client = std::make_shared<Stream::Calls>(std::move(calls));
    wire->later(&Wire::accept);
    // Wires that have ended are swept out here; elsewhere their weak pointers are just passed
    // over.
    std::erase_if(_wires, [](const auto& old) { return old.expired(); });
    _wires.push_back(wire);
    return std::make_unique<Client>(wire);
}

std::unique_ptr<Network::Listening> MemoryNetwork::listen(uint16_t port, Server server) {
    constexpr uint16_t FIRST_FREE = 40000;
    if (port == 0) {
        port = FIRST_FREE;
        while (_servers.contains(port)) ++port;
    }
    // emplace leaves an existing entry alone, so a taken port throws and its first server goes on.
    if (!_servers.emplace(port, std::move(server)).second)
        throw std::system_error(std::make_error_code(std::errc::address_in_use), "port " + std::to_string(port));
    return std::make_unique<Port>(this, port);
}

void MemoryNetwork::breakAll() {
    for (const auto& known : std::vector(_wires)) {
        if (const auto wire = known.lock(); wire && wire->self) {
            time().cancel(wire.get());  // what was on its way is lost
            // Must come before the next call, which a silent wire would swallow.
            wire->isSilent = false;
            wire->later(&Wire::failed);
        }
    }
}

void MemoryNetwork::silenceAll() {
    for (const auto& known : _wires) {
        if (const auto wire = known.lock()) {
            time().cancel(wire.get());
            // Neither end is told, and the wire still counts as a connection: it looks open but
            // carries nothing until breakAll.
            wire->isSilent = true;
        }
    }
}

int MemoryNetwork::connections() const {
    int count = 0;
    for (const auto& known : _wires) {
        const auto wire = known.lock();
        // Counted from the acceptance until the server's end closes, so attempts under way are
        // left out.
        count += wire && wire->self ? 1 : 0;
    }
    return count;
}

}  // namespace tilvora
