#pragma once

#include <memory>

#include "device/Bitmap.h"
#include "device/Symbols.h"

namespace tilvora {

class Image;

/// A small symbol drawn here and now, without a group: its box from the top left corner, at most 2048 pixels each way.
/// What has no size becomes a red square, so that somebody sees it.
Bitmap bitmapOf(const Symbol& symbol);
/// Only that part of it, seen from its origin, however large. A worker may draw it too, so it throws what goes wrong.
Bitmap bitmapOf(const Symbol& symbol, const Rect& part);
/// Drawn like that, as an image that stands where the symbol's box does.
std::shared_ptr<Image> imageOf(const Symbol& symbol);
std::shared_ptr<Image> imageOf(const Symbol& symbol, const Rect& part);

}  // namespace tilvora
