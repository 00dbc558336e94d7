#pragma once

#include <string>
#include <string_view>

namespace tilvora {

/// A line for the people who look after this device or this code: what has no address to go to, and errors.
/// From any thread.
void writeLog(std::string_view text);

/// Where the lines go from now on, in place of the console. Throws std::system_error when the file can't be written.
void keepLog(const std::string& path);

/// Of the file or console that the lines go to. It is for the handler of a signal, which may call nothing above.
int logDescriptor();

}  // namespace tilvora
