/*
 * Launches a shell script that goes on by itself, and waits only for the shell that launched it.
 */
#include "device/RunBeside.h"

#ifdef __linux__
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#endif

namespace tilvora {

#ifdef __linux__

bool runBeside(const std::string& script, const std::vector<std::string>& words) {
    // The final "&" lets this shell exit at once, so `waitpid` is brief and leaves no zombie.
    // Status 0 says that the script was launched, not how it ended. "sh" becomes $0, so the words
    // begin at $1.
    std::vector<std::string> command = {"/bin/sh", "-c", "{ " + script + "; } >/dev/null 2>&1 &", "sh"};
    command.insert(command.end(), words.begin(), words.end());
    std::vector<char*> arguments;
    for (std::string& part : command) arguments.push_back(part.data());
    arguments.push_back(nullptr);
    pid_t shell = 0;
    int status = -1;
    if (posix_spawn(&shell, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return false;
    return waitpid(shell, &status, 0) == shell && status == 0;
}

#else

bool runBeside(const std::string&, const std::vector<std::string>&) {
    return false;
}

#endif

}  // namespace tilvora
