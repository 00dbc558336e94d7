#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Network.h"

namespace tilvora {

/// The ports that this program serves, for clients on the same machine.
class ServerPorts {
public:
    std::unique_ptr<Network::Listening> listen(uint16_t port, Server server);

    /// New clients come in, and what both sides have to say goes its way.
    void turn();
    bool isEmpty() const { return _ports.empty() && _accepted.empty(); }
    /// Names each socket that may have news, and whether it also waits to be written to.
    void watch(const std::function<void(int socket, bool isWriting)>& watch) const;

private:
    struct Accepted;
    class ServerEnd;
    class Port;

    std::vector<Port*> _ports;
    std::vector<std::shared_ptr<Accepted>> _accepted;
};

}  // namespace tilvora
