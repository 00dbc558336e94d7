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
        _changed.wait(lock, [this] { return _isEnding || _seconds > 0; });
        if (_isEnding) return;
        const double seconds = _seconds;
        lock.unlock();
        _network->wait(seconds);
        wake();
        lock.lock();
        _seconds = 0;
        _changed.notify_all();
    }
}

void WindowWaiter::wait(double seconds) {
    constexpr double LONGEST = 600;
    seconds = std::min(seconds, LONGEST);
    const bool isWatching = _network->isWatching();
    if (isWatching) {
        const std::lock_guard lock(_mutex);
        _seconds = seconds;
        _changed.notify_all();
    }
    SDL_WaitEventTimeout(nullptr, static_cast<int>(std::ceil(seconds * 1000)));
    if (!isWatching) return;
    _network->wake();
    std::unique_lock lock(_mutex);
    _changed.wait(lock, [this] { return _seconds == 0; });
}

void WindowWaiter::wake() {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

}  // namespace tilvora
