/*
 * Copies a tree of pieces and works out its boxes. `naturalBox` and `box` call each other down the
 * tree and keep no result, so a changed matrix or stretch deep inside shows in every box above it
 * at the next call. Hidden pieces count as well.
 */
#include "device/art/Piece.h"

#include <algorithm>

#include "base/TextTools.h"

namespace tilvora {

std::unique_ptr<Piece> Piece::copy() const {
    auto result = std::make_unique<Piece>();
    result->name = name;
    result->matrix = matrix;
    result->attributes = attributes;
    result->clip = clip;
    result->clipBox = clipBox;
    result->alpha = alpha;
    result->isVisible = isVisible;
    result->slices = slices;
    result->stretched = stretched;
    for (const Item& item : items) result->items.push_back({item.strokes, item.piece ? item.piece->copy() : nullptr});
    return result;
}

Piece* Piece::child(std::string_view name) {
    for (const Item& item : items) {
        if (item.piece && item.piece->name == name) return item.piece.get();
    }
    return nullptr;
}

Rect Piece::naturalBox() const {
    Rect all;
    for (const Item& item : items)
        all = all.united(item.strokes ? item.strokes->box : item.piece->matrix.apply(item.piece->box()));
    return clipBox.isEmpty() ? all : all.intersected(clipBox);
}

Rect Piece::box() const {
    // Scales from the piece's origin, not its corner: x 10 and width 50, stretched to 100, give
    // factor 2, thus x 20 and width 100.
    const Rect natural = naturalBox();
    const double x = stretched.width > 0 ? stretched.width / natural.width : 1;
    const double y = stretched.height > 0 ? stretched.height / natural.height : 1;
    return {natural.x * x, natural.y * y, natural.width * x, natural.height * y};
}

bool Piece::isFlat() const {
    return contains(name, "stop_raster") || slices || !clip.empty() ||
           std::ranges::none_of(items, [](const Item& item) { return item.piece != nullptr; });
}

}  // namespace tilvora
