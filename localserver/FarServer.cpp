/*
 * Puts a peer of its own between a server and its client, so that what the server writes or closes
 * reaches the real peer later. The handler that the server returns is passed back unwrapped, so
 * what the client sends is not held up here.
 */
#include "localserver/FarServer.h"

#include <algorithm>

#include "base/Owner.h"
#include "base/Time.h"

namespace tilvora::localserver {

namespace {

class FarPeer final : public Peer, public Owner {
public:
    FarPeer(std::shared_ptr<Peer> peer, double seconds)
        : _peer(std::move(peer)), _seconds(seconds), _connected(time().now() + seconds) {}
    // With 0.2 seconds, a write at the very start waits 0.2 for the connection and 0.2 for the
    // way, 0.4 in all; once connected, 0.2. The bytes are copied because the view may be gone by
    // then.
    void write(std::string_view bytes) override { time().after(way(), this, &FarPeer::arrive, std::string(bytes)); }
    void close() override { time().after(way(), this, &FarPeer::end); }

private:
    /// What a client sends at once had to wait for the connection.
    double way() const { return std::max(_connected - time().now(), 0.0) + _seconds; }
    void arrive(const std::string& bytes) { _peer->write(bytes); }
    void end() { _peer->close(); }

    std::shared_ptr<Peer> _peer;
    double _seconds, _connected;
};

}  // namespace

Server farServer(Server server, double seconds) {
    if (seconds <= 0) return server;
    return [server = std::move(server), seconds](std::shared_ptr<Peer> peer) {
        return server(std::make_shared<FarPeer>(std::move(peer), seconds));
    };
}

}  // namespace tilvora::localserver
