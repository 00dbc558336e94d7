/*
 * Runs queued work piece by piece on a detached thread, which starts when the instance is first
 * used.
 */
#include "device/sound/SoundThread.h"

#include <thread>
#include <utility>

namespace tilvora {

SoundThread& SoundThread::instance() {
    // Never deleted, as the detached thread uses its members until the process ends.
    static SoundThread& thread = *new SoundThread;
    return thread;
}

SoundThread::SoundThread() {
    std::thread([this] { run(); }).detach();
}

void SoundThread::ask(std::function<void()> work) {
    {
        const std::lock_guard lock(_mutex);
        _waiting.push_back(std::move(work));
    }
    _hasWork.notify_one();
}

void SoundThread::run() {
    std::unique_lock lock(_mutex);
    while (true) {
        _hasWork.wait(lock, [this] { return !_waiting.empty(); });
        std::function<void()> work = std::move(_waiting.front());
        _waiting.pop_front();
        // Others, and the work itself, can ask while it runs.
        lock.unlock();
        work();
        work = nullptr;  // what it held may ask in turn
        lock.lock();
    }
}

}  // namespace tilvora
