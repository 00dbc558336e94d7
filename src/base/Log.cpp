#include "base/Log.h"

#include <cstdio>
#include <mutex>
#include <optional>

#include "base/LogFile.h"

namespace tilvora {

namespace {

std::mutex mutex;
std::optional<LogFile> file;

}  // namespace

void writeLog(std::string_view text) {
    std::string line(text);
    for (char& c : line) {
        const bool isControl = (c >= 0 && c < ' ' && c != '\n') || c == 127;
        if (isControl) c = '?';  // others wrote parts of it; a terminal would obey them
    }
    const std::lock_guard lock(mutex);
    if (file) return file->write(line);
    std::fprintf(stderr, "%s\n", line.c_str());
}

void keepLog(const std::string& path) {
    const std::lock_guard lock(mutex);
    file.emplace(path);
}

}  // namespace tilvora
