/*
 * Runs a short chain of steps in one process: the constructor of Tour counts a visit and begins a
 * fetch, the fetched file starts a countdown, and the end of the countdown quits the loop. The
 * server that answers the fetch belongs to Tour as well.
 */
#include <cstdio>

#include "base/Clock.h"
#include "base/Fetch.h"
#include "base/LocalStore.h"
#include "base/Network.h"
#include "base/Platform.h"
#include "base/Time.h"

// Shows what the client stands on at work: a setting that survives, a file fetched from a small server, a timer.

namespace tilvora {
namespace {

struct SmallServer : ConnectionHandler {
    explicit SmallServer(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}
    // Answers the first data that comes, whatever it asks for. The length must match the text: 26
    // characters and the line break make 27.
    void onData(std::string_view) override {
        peer->write("HTTP/1.1 200 OK\r\nContent-Length: 27\r\n\r\n106 tiles in four colours.\n");
        peer->close();
    }
    std::shared_ptr<Peer> peer;
};

class Tour : public Owner {
public:
    Tour() : _store("floor") {
        const Value* before = _store.find("visits");
        // A missing value, or one that is no whole number, counts as 0, so the first start prints
        // 1.
        const int64_t visits = (before && before->get<int64_t>() ? *before->get<int64_t>() : 0) + 1;
        _store.set("visits", visits);
        std::printf("A setting that survives: you have started this %lld time%s.\n", static_cast<long long>(visits),
                    visits == 1 ? "" : "s");
        // The port is already open, as members are made before this body runs. It was asked for as
        // 0, which lets the system choose, so the real number comes from port().
        fetch("http://localhost:" + std::to_string(_port->port()) + "/tiles.txt", this, &Tour::onFile);
    }

private:
    void onFile(Fetched& file) {
        // A failed fetch changes only this text; the timer still follows.
        std::printf("A file fetched over the network: %s",
                    file.result == Fetched::Completed ? file.bytes.c_str() : "it did not come.\n");
        std::printf("A timer, three times half a second: ");
        onTick(3);
    }

    // Prints 3, 2 and 1 half a second apart, then "done." at 0. The flush is needed because the
    // numbers end without a line break.
    void onTick(int left) {
        std::printf(left > 0 ? "%d " : "done.\n", left);
        std::fflush(stdout);
        if (left > 0) return time().after(0.5, this, &Tour::onTick, left - 1);
        std::puts("Next comes the window, with the game's table in it.");
        loop().quit();
    }

    LocalStore _store;
    std::unique_ptr<Network::Listening> _port = Network::current().listen(
        0, [](std::shared_ptr<Peer> peer) { return std::make_unique<SmallServer>(std::move(peer)); });
};

}  // namespace
}  // namespace tilvora

int main() {
    // The platform comes first, because the tour opens a store and a port as soon as it is made.
    tilvora::Platform platform;
    tilvora::Tour tour;
    return tilvora::loop().run();
}
