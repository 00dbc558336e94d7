/*
 * Builds the services that the client stands on as one block of parts, and takes them down again
 * in the reverse order. The base constructor makes whatever needs no choice; the network and the
 * reachability are filled in afterwards, with system versions here or with the ones for tests in
 * the scripted platform. Objects registered with Singles go before the parts, since a destructor's
 * body runs before its members are freed.
 */
#include "base/Platform.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <thread>

#include "base/App.h"
#include "base/Background.h"
#include "base/Clock.h"
#include "base/Coding.h"
#include "base/Crypto.h"
#include "base/Device.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Frames.h"
#include "base/HttpClient.h"
#include "base/Loop.h"
#include "base/MemoryNetwork.h"
#include "base/OpenGame.h"
#include "base/Reachability.h"
#include "base/RealNetwork.h"
#include "base/Services.h"
#include "base/Single.h"
#include "base/Time.h"

namespace tilvora {

/// Listeners and delayed calls are told apart by the addresses of their functions.
struct Twins {
    void one() {}
    void other() {}
};

/// In the order of their making; each may use those above it.
struct Platform::Parts {
    Parts(std::unique_ptr<Clock> itsClock, int workers, const PlatformOptions& options)
        : clock(std::move(itsClock)),
          files(options.appDirectory, options.storageDirectory),
          background(workers),
          app(options.parameters) {
        // Volatile makes the program compare the addresses when it runs. Otherwise the compiler,
        // which may take two functions for different, could settle the answer before the linker
        // has merged them.
        void (Twins::* volatile one)() = &Twins::one;
        if (one == &Twins::other)
            throw std::runtime_error(
                "Tilvora was linked so that equal functions are one (--icf=all), and would mix up its timers. "
                "Link it with --icf=none");
    }
    virtual ~Parts() = default;

    Errors errors;
    std::unique_ptr<Clock> clock;
    Loop loop;
    Time time;
    Frames frames;
    Files files;
    Device device;
    std::unique_ptr<Network> network;
    Background background;  // wakes the loop through the network, so it ends first
    HttpClient http;
    std::unique_ptr<Reachability> reachability;
    Services services;
    App app;
    // Empty unless the game is alone. As the last part it ends first, so its thread is joined
    // while the loop that it wakes still exists.
    std::optional<OpenGame> openGame;
};

Platform::Platform(std::unique_ptr<Parts> parts) : _parts(std::move(parts)) {}

Platform::Platform(const PlatformOptions& options)
    : _parts(std::make_unique<Parts>(std::make_unique<SystemClock>(),
                                     std::max(1, static_cast<int>(std::thread::hardware_concurrency())), options)) {
    // Needs the files, so the parts come first. When it throws, `~Platform` does not run, but the
    // parts made so far are still freed.
    if (options.isAlone) claimStorageOrCall(options.link);
    _parts->network = std::make_unique<RealNetwork>(options.authorities);
    // Only after the claim: its constructor unlinks the meeting file, which would cut off a game
    // that still holds the folder.
    if (options.isAlone) _parts->openGame.emplace();
    _parts->reachability =
        options.needsNetwork ? std::make_unique<SystemReachability>() : std::make_unique<Reachability>();
}

Platform::~Platform() {
    Singles::takeDown();
}

struct ScriptedPlatform::Scripted : Platform::Parts {
    explicit Scripted(const PlatformOptions& options) : Parts(std::make_unique<TestClock>(), 0, options) {
        network = std::make_unique<MemoryNetwork>();
        reachability = std::make_unique<Reachability>();
        services.analytics = std::make_unique<RecordedAnalytics>();
        device.language = "en";
    }
    static PlatformOptions withFolder(PlatformOptions options) {
        // The random name keeps platforms that run side by side out of each other's folders.
        if (options.storageDirectory.empty())
            options.storageDirectory = std::filesystem::temp_directory_path() / ("tilvora-" + toHex(randomBytes(8)));
        return options;
    }
};

ScriptedPlatform::ScriptedPlatform(PlatformOptions options)
    : Platform(std::make_unique<Scripted>(Scripted::withFolder(options))),
      _folder(options.storageDirectory.empty() ? files().storageDirectory() : "") {}

ScriptedPlatform::~ScriptedPlatform() {
    // Waiting for the base destructor would be too late, as the folder is gone by then.
    Singles::takeDown();  // stores write into the folder for the last time
    std::error_code ignored;
    if (!_folder.empty()) std::filesystem::remove_all(_folder, ignored);
}

TestClock& ScriptedPlatform::clock() const {
    // The cast is unchecked and relies on `Scripted` having made a TestClock.
    return static_cast<TestClock&>(Clock::current());
}

MemoryNetwork& ScriptedPlatform::network() const {
    return static_cast<MemoryNetwork&>(Network::current());
}

RecordedAnalytics& ScriptedPlatform::analytics() const {
    return static_cast<RecordedAnalytics&>(*services().analytics);
}

}  // namespace tilvora
