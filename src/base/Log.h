#pragma once

#include <array>
#include <string>
#include <string_view>

namespace tilvora {

/// A line for the people who look after this device or this code: what has no address to go to, and errors.
/// From any thread.
void writeLog(std::string_view text);

/// Names the file that the lines go to from now on, each with its time, in place of the console. Throws
/// std::system_error when it can't be written.
void keepLog(const std::string& path);

// For the handler of a signal, which may call nothing above.

/// Of the file or console that the lines go to.
int logDescriptor();
/// "2026-12-31T23:59:59Z "
std::array<char, 22> timeMark();

}  // namespace tilvora
