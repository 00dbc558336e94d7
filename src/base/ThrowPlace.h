#pragma once

#include <string>

namespace tilvora {

/// The calls that led to the exception being handled, the innermost first, one a line: "name [program+0x1234]".
/// "" where the system can't tell. Call it in a `catch` block, on the thread that threw.
std::string placeOfThrow();

}  // namespace tilvora
