#include "base/Background.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "base/Crashes.h"
#include "base/Time.h"

namespace tilvora {

namespace {

/// Pictures take megabytes for a moment. The system's library would keep them, for each thread on its own, so large
/// pieces go back at once and the threads share the rest.
void keepLittleMemory() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
    mallopt(M_ARENA_MAX, 2);
#endif
}

constexpr double RHYTHM = 20;  // seconds; giving memory back takes 1 to 3 ms

}  // namespace

Background::Background(int workers) {
    loop().join(Phase::Network, this);
    if (workers > 0) {
        keepLittleMemory();
        time().after(RHYTHM, this, &Background::giveMemoryBack);
    }
    for (int i = 0; i < workers; ++i) _workers.emplace_back([this] { work(); });
}

Background::~Background() {
    {
        const std::lock_guard lock(_mutex);
        _isEnding = true;
    }
    _hasWork.notify_all();
    for (std::thread& worker : _workers) worker.join();
    loop().leave(this);
}

void Background::start(Job job) {
    {
        const std::lock_guard lock(_mutex);
        _waiting.push_back(std::make_unique<Job>(std::move(job)));
    }
    _hasWork.notify_one();
}

void Background::work() {
    const SpareStack stack;
    std::unique_lock lock(_mutex);
    while (true) {
        _hasWork.wait(lock, [this] { return _isEnding || !_waiting.empty(); });
        if (_isEnding) return;
        std::unique_ptr<Job> job = std::move(_waiting.front());
        _waiting.pop_front();
        lock.unlock();
        job->work();
        lock.lock();
        _done.push_back(std::move(job));
        lock.unlock();
        loop().wake();
        lock.lock();
    }
}

void Background::turn() {
    std::vector<std::unique_ptr<Job>> done;
    {
        const std::lock_guard lock(_mutex);
        if (_workers.empty()) {
            done.assign(std::make_move_iterator(_waiting.begin()), std::make_move_iterator(_waiting.end()));
            _waiting.clear();
        } else {
            done.swap(_done);
        }
    }
    for (const auto& job : done) {
        if (_workers.empty()) job->work();
        guarded(job->deliver);
    }
}

/// The system's library keeps what was freed between things that still live: some MB more after each game.
void Background::giveMemoryBack() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
    time().after(RHYTHM, this, &Background::giveMemoryBack);
}

double Background::rest() const {
    const std::lock_guard lock(_mutex);
    const bool isReady = !_done.empty() || (_workers.empty() && !_waiting.empty());
    return isReady ? 0 : FOREVER;
}

}  // namespace tilvora
