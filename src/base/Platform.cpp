#include "base/Platform.h"

#include <algorithm>
#include <thread>

#include "base/Single.h"

namespace tilvora {

/// In the order of their making; each may use those above it.
struct Platform::Parts {
    Parts(std::unique_ptr<Clock> itsClock, int workers, const PlatformOptions& options)
        : clock(std::move(itsClock)), background(workers), app(options.parameters) {}

    Errors errors;
    std::unique_ptr<Clock> clock;
    Loop loop;
    Time time;
    Frames frames;
    Background background;
    App app;
};

Platform::Platform(std::unique_ptr<Parts> parts) : _parts(std::move(parts)) {}

Platform::~Platform() { Singles::takeDown(); }

std::unique_ptr<Platform> Platform::real(PlatformOptions options) {
    const int workers = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
    return std::unique_ptr<Platform>(
        new Platform(std::make_unique<Parts>(std::make_unique<SystemClock>(), workers, options)));
}

ScriptedPlatform::ScriptedPlatform(PlatformOptions options)
    : Platform(std::make_unique<Parts>(std::make_unique<TestClock>(), 0, options)),
      _clock(static_cast<TestClock*>(&Clock::current())) {}

}  // namespace tilvora
