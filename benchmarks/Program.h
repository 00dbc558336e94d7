#pragma once

#include <sys/types.h>

#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

/// One of our programs in a process of its own, as its users start it. It is asked to end with this.
class Program {
public:
    /// Its name, and what would stand behind that on the command line.
    explicit Program(const std::string& name, const std::vector<std::string>& words);
    ~Program();
    Program(const Program&) = delete;

    /// Until it says that on its console. Throws when it ends or takes longer than a minute.
    void awaitLine(std::string_view line);
    /// Of one core, by all its threads over ten seconds.
    double percentOfCore() const;
    /// Memory that it alone has written to, in MB; what it only reads of libraries others may share.
    double ownMemory() const;

private:
    std::string folder() const { return "/proc/" + std::to_string(_process) + "/"; }
    double secondsWorked() const;

    pid_t _process = 0;
    int _console = -1;
    std::string _said;
};

}  // namespace tilvora
