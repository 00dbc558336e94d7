#pragma once

#include <cstdlib>

namespace tilvora {

/// Whoever starts a test may want it longer, or another one of its kind: `HOURS=10 test_game`.
template <class Number>
Number fromOutside(const char* variable, Number usual) {
    const char* words = std::getenv(variable);
    return words ? static_cast<Number>(std::atof(words)) : usual;
}

}  // namespace tilvora
