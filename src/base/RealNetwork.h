#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Loop.h"
#include "base/Network.h"
#include "base/ServerPorts.h"

namespace tilvora {

/// The system's sockets. Names are looked up on a thread of the library's, TLS certificates are always checked.
/// It also is the loop's sleep: `wait` ends when something arrives. A layer with a window may call `wait` on a thread
/// of its own, as long as nothing else is called meanwhile but `wake`.
class RealNetwork final : public Network, public LoopPart, public LoopWaiter {
public:
    /// `authorities`: a file with the certificates to trust in place of the system's, for tests.
    explicit RealNetwork(std::string authorities = "");
    ~RealNetwork() override;

    std::unique_ptr<Stream> connect(const StreamTarget& target, Stream::Calls calls) override;
    std::unique_ptr<Listening> listen(uint16_t port, Server server) override {
        return _ports.listen(port, std::move(server));
    }

    void turn() override;
    double rest() const override { return _hasMore ? 0 : _areLastWordsLeft ? 0.1 : FOREVER; }
    void wait(double seconds) override;
    void wake() override;
    /// Whether anything but `wake` can end a wait.
    bool isWatching() const { return !_links.empty() || !_ports.isEmpty(); }

private:
    struct Link;
    class Client;

    void noticeConnected();

    std::string _authorities;
    void* _multi;
    std::vector<std::shared_ptr<Link>> _links;
    ServerPorts _ports;
    bool _hasMore = false;  // bytes may wait inside the library, where no poll sees them
    bool _areLastWordsLeft = false;
};

}  // namespace tilvora
