#pragma once

#include <map>
#include <memory>
#include <string>

namespace tilvora {

class MemoryNetwork;
class RecordedAnalytics;
class TestClock;

struct PlatformOptions {
    std::string appDirectory;                       // "" is found from the program's place
    std::string storageDirectory;                   // "" is the user's own; several players need one each
    bool isAlone = false;                           // the storage is this game's own, as OpenGame.h tells
    std::string link;                               // of a friend, that the player comes by
    bool needsNetwork = false;                      // the servers are on other machines
    std::string authorities;                        // certificates to trust in place of the system's
    std::map<std::string, std::string> parameters;  // start parameters
};

/// Everything that the client stands on and that needs no screen. Made first, ended last; one at a time.
/// Its services are reached by free functions: `time()`, `frames()`, `http()`, `files()`, `app()`, `device()`, ...
class Platform {
public:
    /// The system's clock, files and sockets.
    explicit Platform(const PlatformOptions& options = {});
    virtual ~Platform();

protected:
    struct Parts;
    explicit Platform(std::unique_ptr<Parts> parts);

private:
    std::unique_ptr<Parts> _parts;
};

/// No window, no sound, no network but the one in memory, and a clock turned by hand. The storage is a new folder that
/// goes with the platform, unless the options name one.
///
///     ScriptedPlatform platform;
///     platform.clock().advance(21);
class ScriptedPlatform final : public Platform {
public:
    explicit ScriptedPlatform(PlatformOptions options = {});
    ~ScriptedPlatform() override;

    TestClock& clock() const;
    MemoryNetwork& network() const;
    RecordedAnalytics& analytics() const;

private:
    struct Scripted;
    std::string _folder;  // "" when it is not ours
};

}  // namespace tilvora
