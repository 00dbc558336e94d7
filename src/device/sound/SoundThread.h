#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

namespace tilvora {

/// Whatever may wait for the sound device happens here, in the order of asking, while the game goes on. It lives as
/// long as the program: a system's sound server that doesn't answer can hold it for ever, so nobody waits for its end.
class SoundThread {
public:
    static SoundThread& instance();

    /// From any thread. `work` holds values only, nothing of the game's.
    void ask(std::function<void()> work);

private:
    SoundThread();
    void run();

    std::mutex _mutex;  // guards the next two
    std::condition_variable _hasWork;
    std::deque<std::function<void()>> _waiting;
};

}  // namespace tilvora
