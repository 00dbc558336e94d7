#include <algorithm>
#include <cstdio>
#include <optional>
#include <stdexcept>
#include <system_error>

#include "base/Files.h"
#include "base/LogFile.h"
#include "base/Loop.h"
#include "base/Platform.h"
#include "base/TextTools.h"
#include "localserver/OpenGames.h"
#include "localserver/Options.h"
#include "localserver/Servers.h"

namespace {

using namespace tilvora;
using namespace tilvora::localserver;

int serve(const Options& options) {
    std::optional<LogFile> log;
    if (!options.log.empty()) log.emplace(options.log);
    const auto console = [&log](const std::string& line) {
        if (log) return log->write(line);
        std::puts(line.c_str());
        std::fflush(stdout);
    };
    const Platform platform({.storageDirectory = options.folder});
    // Of several that start at once, only one has this port and goes on to take the user's own folder.
    OpenGames games(static_cast<uint16_t>(options.port + 3));
    if (!files().claimSomeStorage("servers"))
        throw std::runtime_error("Other servers keep their players in " + files().storageDirectory() +
                                 ". Name another folder");
    Servers servers(options.rules, console, {.port = options.port, .delay = options.delay});
    servers.community.offer(options.offer);
    for (auto [call, mishap] : options.mishaps) {
        mishap.isLasting = true;
        servers.community.mishap(call, mishap);
    }
    if (options.isWithGames) games.leaveWithTheLast();
    console("Both servers are ready. Ctrl-C ends them.");
    return loop().run();
}

}  // namespace

int main(int count, char** words) {
    const std::vector<std::string> wishes(words + 1, words + count);
    if (std::ranges::count(wishes, "--help") > 0) {
        std::fputs(usage().c_str(), stdout);
        return 0;
    }
    try {
        return serve(readOptions(wishes));
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s. See localserver --help.\n", error.what());
        return 2;
    } catch (const std::system_error& error) {
        const bool isTaken = error.code() == std::errc::address_in_use;
        std::fprintf(stderr, "%s%s\n", error.what(),
                     isTaken ? ". Are the servers running already? --port takes others." : "");
        return 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
