/*
 * Writes cleaned lines to the console, or to a log file with a time mark once keepLog has named
 * one. A mutex orders the writers, while the current descriptor is also kept in an atomic, so that
 * a signal handler can read it without locking.
 */
#include "base/Log.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>
#include <optional>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/LogFile.h"

namespace tilvora {

namespace {

std::mutex mutex;
std::optional<LogFile> file;
std::atomic<int> descriptor = STDERR_FILENO;

}  // namespace

void writeLog(std::string_view text) {
    // Line breaks stay, and so do bytes from 128 up, which carry UTF-8. A zero byte becomes '?',
    // so c_str() below doesn't cut the line short.
    std::string line(text);
    // Others wrote parts of it, and a terminal would obey control characters.
    std::ranges::replace_if(line, [](unsigned char c) { return (c < ' ' && c != '\n') || c == 127; }, '?');
    const std::lock_guard lock(mutex);
    if (!file) return void(std::fprintf(stderr, "%s\n", line.c_str()));
    file->write(timeMark().data() + line);
    // Writing may have begun a new file, and with it a new descriptor.
    descriptor = file->descriptor();
}

void keepLog(const std::string& path) {
    const std::lock_guard lock(mutex);
    file.emplace(path);
    descriptor = file->descriptor();
}

int logDescriptor() {
    return descriptor;
}

std::array<char, 22> timeMark() {
    const Date now = universalDate(SystemClock().wallMilliseconds());
    // The mark takes 21 characters and the closing zero, which lets writeLog use data() as a C
    // string.
    std::array<char, 22> mark{};
    std::snprintf(mark.data(), mark.size(), "%04d-%02d-%02dT%02d:%02d:%02dZ ", now.year, now.month, now.day, now.hour,
                  now.minute, now.second);
    return mark;
}

}  // namespace tilvora
