#pragma once

#include <string>
#include <vector>

#include "device/Geometry.h"

namespace tilvora {

/// As `measure`, but kept on disk: a symbol is read at every start and measured once.
std::vector<Rect> measuredBefore(const std::string& svg, const std::vector<std::string>& ids);

/// Changes when the application's fonts do, and with them the texts in art.
std::string fontMark();

}  // namespace tilvora
