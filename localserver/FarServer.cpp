#include "localserver/FarServer.h"

#include "base/Owner.h"
#include "base/Time.h"

namespace tilvora::localserver {

namespace {

class FarPeer final : public Peer, public Owner {
public:
    FarPeer(std::shared_ptr<Peer> peer, double seconds) : _peer(std::move(peer)), _seconds(seconds) {}
    void write(std::string_view bytes) override { time().after(_seconds, this, &FarPeer::arrive, std::string(bytes)); }
    void close() override { time().after(_seconds, this, &FarPeer::end); }

private:
    void arrive(const std::string& bytes) { _peer->write(bytes); }
    void end() { _peer->close(); }

    std::shared_ptr<Peer> _peer;
    double _seconds;
};

}  // namespace

Server farServer(Server server, double seconds) {
    if (seconds <= 0) return server;
    return [server = std::move(server), seconds](std::shared_ptr<Peer> peer) {
        return server(std::make_shared<FarPeer>(std::move(peer), seconds));
    };
}

}  // namespace tilvora::localserver
