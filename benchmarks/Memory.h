#pragma once

#include <unistd.h>

#include <fstream>
#include <string>

namespace tilvora {

/// The process' share of memory, in MB.
inline double proportionalMemory(pid_t process) {
    std::ifstream lines("/proc/" + std::to_string(process) + "/smaps_rollup");
    for (std::string word; lines >> word;) {
        if (word != "Pss:") continue;
        double kilobytes = 0;
        lines >> kilobytes;
        return kilobytes / 1024;
    }
    return 0;
}

}  // namespace tilvora
