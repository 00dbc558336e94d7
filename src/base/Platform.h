#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/App.h"
#include "base/Background.h"
#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Frames.h"
#include "base/Loop.h"
#include "base/Time.h"

namespace tilvora {

struct PlatformOptions {
    std::string appDirectory;                       // "" is found from the program's place
    std::string storageDirectory;                   // "" is the user's own; several players need one each
    std::map<std::string, std::string> parameters;  // start parameters
};

/// Everything that the client stands on and that needs no screen. Made first, ended last; a test makes one for each client.
/// The services are reached by free functions: `time()`, `frames()`, `http()`, `files()`, `app()`, ...
class Platform {
public:
    /// The system's clock, files and sockets.
    static std::unique_ptr<Platform> real(PlatformOptions options = {});
    ~Platform();

protected:
    struct Parts;
    explicit Platform(std::unique_ptr<Parts> parts);

private:
    std::unique_ptr<Parts> _parts;
};

/// No window, no sound, no network but the one in memory; the clock is turned by hand.
///
///     ScriptedPlatform platform;
///     platform.clock().advance(21);
class ScriptedPlatform : public Platform {
public:
    explicit ScriptedPlatform(PlatformOptions options = {});
    TestClock& clock() { return *_clock; }

private:
    TestClock* _clock;
};

}  // namespace tilvora
