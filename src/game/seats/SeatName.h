#pragma once

#include <string>

#include "device/TextField.h"

namespace tilvora {

/// A player's name as it fits into one line: whole, else narrow, else its first or second word, else the shorter of
/// these, cut with a point.
struct SeatName {
    std::string text;
    TextStyle style;
};
SeatName fitName(const std::string& written, TextStyle style, double width);

}  // namespace tilvora
