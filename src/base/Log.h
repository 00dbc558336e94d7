#pragma once

#include <string_view>

namespace tilvora {

/// A line for the people who look after this device or this code: what has no address to go to, and errors.
/// From any thread.
void writeLog(std::string_view text);

}  // namespace tilvora
