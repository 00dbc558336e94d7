#pragma once

#include <map>
#include <set>
#include <vector>

#include "base/Network.h"

namespace tilvora {

/// Joins clients and servers of one process on the platform's clock. Ports have a meaning here, hosts only when dead.
/// Its fields are levers for tests; they hold for what happens from then on.
class MemoryNetwork final : public Network {
public:
    ~MemoryNetwork() override;
    std::unique_ptr<Stream> connect(const StreamTarget& target, Stream::Calls calls) override;
    std::unique_ptr<Listening> listen(uint16_t port, Server server) override;

    bool isUnreachable = false;  // every connect fails
    std::set<std::string> deadHosts;
    std::set<uint16_t> silent;  // ports that neither accept nor refuse
    double latency = 0;         // seconds for each piece
    size_t pieceSize = 0;       // bytes are split into pieces of that size; 0 leaves them whole
    /// Breaks every connection that stands, as a lost network does: both ends hear it.
    void breakAll();
    /// No connection that stands carries anything more, and neither end hears of it.
    void silenceAll();
    int connections() const;

private:
    struct Wire;
    class Client;
    class ServerEnd;
    class Port;

    std::map<uint16_t, Server> _servers;
    std::vector<std::weak_ptr<Wire>> _wires;
};

}  // namespace tilvora
