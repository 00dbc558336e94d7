/*
 * Lets one sleep end for two sources. wait() switches the watcher on and sleeps in SDL; when the
 * network stirs, the watcher pushes an event that ends this sleep. When SDL ends it first, wait()
 * sets Stopping, wakes the network and stays until the watcher is Off.
 */
#include "device/window/WindowWaiter.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

namespace tilvora {

WindowWaiter::WindowWaiter(RealNetwork* network) : _network(network), _watcher([this] { watch(); }) {}

WindowWaiter::~WindowWaiter() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _changed.notify_all();
    _watcher.join();
}

void WindowWaiter::watch() {
    std::unique_lock lock(_mutex);
    while (true) {
        _changed.wait(lock, [this] { return _isEnding || _watch != Watch::Off; });
        if (_isEnding) return;
        // Unlocked while it blocks, or wait() could never set Stopping.
        lock.unlock();
        _network->wait(FOREVER);
        lock.lock();
        // Told to stop, it ends without a word: another event would only cost the game one more turn.
        if (_watch == Watch::On) wake();
        _watch = Watch::Off;
        _changed.notify_all();
    }
}

void WindowWaiter::wait(double seconds) {
    constexpr double LONGEST = 600;
    seconds = std::min(seconds, LONGEST);
    const bool isWatching = _network->isWatching();
    if (isWatching) {
        const std::lock_guard lock(_mutex);
        _watch = Watch::On;
        _changed.notify_all();
    }
    // Rounded up: 0.0002 seconds become 1 millisecond, not 0, which would return at once and keep
    // the loop spinning.
    SDL_WaitEventTimeout(nullptr, static_cast<int>(std::ceil(seconds * 1000)));
    if (!isWatching) return;
    std::unique_lock lock(_mutex);
    if (_watch == Watch::On) {
        _watch = Watch::Stopping;
        _network->wake();
    }
    _changed.wait(lock, [this] { return _watch == Watch::Off; });
}

void WindowWaiter::wake() {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

}  // namespace tilvora
