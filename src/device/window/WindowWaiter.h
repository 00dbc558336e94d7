#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "base/Loop.h"
#include "base/RealNetwork.h"

namespace tilvora {

/// The loop's sleep where there is a window: it ends for the window's events as well as for the network's.
/// While the game's thread waits for the window, a second one watches the sockets; never both at once.
class WindowWaiter final : public LoopWaiter {
public:
    explicit WindowWaiter(RealNetwork* network);
    ~WindowWaiter() override;

    void wait(double seconds) override;
    void wake() override;

private:
    void watch();

    RealNetwork* _network;
    enum class Watch { Off, On, Stopping };

    std::mutex _mutex;  // guards the next three
    std::condition_variable _changed;
    Watch _watch = Watch::Off;
    bool _isEnding = false;
    std::thread _watcher;
};

}  // namespace tilvora
