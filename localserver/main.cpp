#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <stdexcept>
#include <system_error>

#include "base/Crashes.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/LocalServers.h"
#include "base/Log.h"
#include "base/Loop.h"
#include "base/Platform.h"
#include "base/TextTools.h"
#include "localserver/OpenGames.h"
#include "localserver/Options.h"
#include "localserver/Servers.h"

namespace {

using namespace tilvora;
using namespace tilvora::localserver;

/// A newer build or package has taken this program's place. It serves the games that are open, but keeps no later ones
/// from the new servers.
bool isReplaced() {
    std::error_code none;
    return std::filesystem::read_symlink("/proc/self/exe", none).native().ends_with(" (deleted)");
}

/// Each client takes one of the files that a program may have open, and shells allow few unless asked.
void allowManyClients() {
    rlimit files{};
    if (::getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
}

int serve(const Options& options, const std::function<void(const std::string&)>& console) {
    allowManyClients();
    const Platform platform({.storageDirectory = options.folder});
    // Of several that start at once, only one has this port and goes on to take the user's own folder.
    OpenGames games(static_cast<uint16_t>(options.port + LocalServers::DOOR));
    if (!files().claimSomeStorage("servers"))
        throw std::runtime_error("Other servers keep their players in " + files().storageDirectory() +
                                 ". Name another folder");
    if (options.isWithGames && options.log.empty()) {  // nobody reads their console
        tolerated([] { keepLog(files().storageDirectory() + "/servers.log"); });
        writeLog("The servers start.");  // with room behind it on the disk, which may be full when there is more to say
    }
    Servers servers(options.rules, console, {.port = options.port, .delay = options.delay});
    servers.community.offer(options.offer);
    for (auto [call, mishap] : options.mishaps) {
        mishap.isLasting = true;
        servers.community.mishap(call, mishap);
    }
    if (options.isWithGames)
        games.leaveWithTheLast([&servers] { return !isReplaced() && servers.games.isAnybodyPlaying(); });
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
    logCrashes();
    Options options;
    const auto console = [&options](const std::string& line) {
        if (!options.log.empty()) return writeLog(line);
        std::puts(line.c_str());
        std::fflush(stdout);
    };
    const auto fail = [](const std::string& reason) {
        std::fprintf(stderr, "%s\n", reason.c_str());
        if (logDescriptor() != STDERR_FILENO) writeLog(reason);
        return 1;
    };
    try {
        options = readOptions(wishes);
        if (!options.log.empty()) keepLog(options.log);
        return serve(options, console);
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s. See localserver --help.\n", error.what());
        return 2;
    } catch (const std::system_error& error) {
        const bool isTaken = error.code() == std::errc::address_in_use;
        const std::string advice = isTaken ? ". Are the servers running already? --port takes others." : "";
        return fail(error.what() + advice);
    } catch (const std::exception& error) {
        return fail(error.what());
    }
}
