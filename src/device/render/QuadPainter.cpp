/*
 * Turns pictures, boxes and sparks into quads in the target's pixels and hands them to the batch.
 * `image`, `box` and `spark` find the place on a sheet and pack their colours with the alpha in
 * `state`; all three end in `quad`, which applies the matrix, drops what misses `redrawn` and cuts
 * at the clip. What cannot be cut as an upright rectangle of one colour goes through `shape` as
 * two triangles. `state` and `redrawn` must be set before anything is painted.
 */
#include "device/render/QuadPainter.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

namespace {

/// Where in `box` one sees `piece` of a texture, when `box` shows `part` of it.
Rect placeOf(const Rect& piece, const Rect& part, const Rect& box) {
    // `part` may not be empty, since its size divides. When a part at 10, 0 of 20 by 20 fills a
    // box at 100, 100 of 40 by 40, a piece at 15, 5 of 10 by 10 is seen at 110, 110 and is 20 by
    // 20.
    const double across = box.width / part.width, down = box.height / part.height;
    return {box.x + (piece.x - part.x) * across, box.y + (piece.y - part.y) * down, piece.width * across,
            piece.height * down};
}

}  // namespace

double QuadPainter::density() const {
    // The length in pixels of one unit across, which stays the same when the matrix also turns.
    const double exact = std::hypot(state.matrix.a, state.matrix.b);
    return densities && node ? densities->of(*node, exact) : exact;
}

uint32_t QuadPainter::packed(const Colour& colour, bool isAdding) const {
    // Red moves from the highest colour byte to the lowest. 0xFF8000 at half alpha becomes
    // 0x80004080: alpha 128, blue 0, green 64, red 128. When adding, alpha stays 0 while the
    // colours are still multiplied by it, so such a quad never counts as opaque either.
    const double alpha = colour.alpha * state.alpha;
    uint32_t result = isAdding ? 0 : static_cast<uint32_t>(alpha * 255 + 0.5) << 24;
    for (int i = 0; i < 3; ++i) {
        const double share = (colour.rgb >> (16 - 8 * i) & 255) * alpha;
        result |= static_cast<uint32_t>(share + 0.5) << (8 * i);
    }
    return result;
}

void QuadPainter::image(const Texture& texture, const Rect& box, const Rect& part, const Colour& tint) {
    if (!texture || part.isEmpty()) return;
    const bool isFiltered = state.colours != Filter::IDENTITY;
    const Texture& shown = isFiltered ? _filters->shown(texture, state.colours) : texture;
    const Slot* slot = _pages->slotOf(shown);
    if (!slot) return;
    const uint32_t colour = packed(tint);
    // The parts of a stretched picture must keep touching each other, so only whole ones move to whole pixels.
    _isSharp = part == Rect{0, 0, double(texture.width()), double(texture.height())};
    // The slot knows the opaque part of the whole texture, so it is first limited to the part that
    // is shown.
    quad(slot->page->sheet, state.matrix, box, {part.x + slot->x, part.y + slot->y, part.width, part.height},
         placeOf(slot->solid.intersected(part), part, box), {colour, colour, colour, colour});
}

void QuadPainter::box(const Rect& box, const Corners& corners) {
    std::array<uint32_t, 4> colours;
    for (size_t i = 0; i < 4; ++i) {
        Colour colour = corners[i];
        if (state.colours != Filter::IDENTITY) {
            const auto& m = state.colours;
            const double in[] = {(colour.rgb >> 16 & 255) / 255.0, (colour.rgb >> 8 & 255) / 255.0,
                                 (colour.rgb & 255) / 255.0};
            uint32_t rgb = 0;
            for (size_t row = 0; row < 3; ++row) {
                // Each row holds three factors for red, green and blue, then two numbers that are
                // added as they are. The sum may leave the range from 0 to 1, and without the
                // clamp it would spill into the neighbouring byte.
                const double sum = m[row * 5] * in[0] + m[row * 5 + 1] * in[1] + m[row * 5 + 2] * in[2] +
                                   m[row * 5 + 3] + m[row * 5 + 4];
                rgb = rgb << 8 | static_cast<uint32_t>(std::clamp(sum, 0.0, 1.0) * 255 + 0.5);
            }
            colour.rgb = rgb;
        }
        colours[i] = packed(colour);
    }
    // All four corners take the same point in the middle of the white corner, so no neighbouring
    // picture can shine in. The whole box is named as solid; `quad` drops that again if a corner
    // is not opaque.
    quad(_pages->any().sheet, state.matrix, box, {Page::WHITE / 2.0, Page::WHITE / 2.0, 0, 0}, box, colours);
}

void QuadPainter::spark(const Texture& texture, const Affine& place, const Rect& box, const Colour& tint,
                        bool isAdding) {
    const Slot* slot = texture ? _pages->slotOf(texture) : nullptr;
    if (!slot) return;
    const uint32_t colour = packed(tint, isAdding);
    quad(slot->page->sheet, state.matrix * place, box,
         {double(slot->x), double(slot->y), double(texture.width()), double(texture.height())}, {},
         {colour, colour, colour, colour});
}

void QuadPainter::quad(const gl::Sheet& sheet, const Affine& matrix, const Rect& box, const Rect& onSheet,
                       const Rect& solid, const std::array<uint32_t, 4>& colours) {
    const Rect pixels = matrix.apply(box);
    if (pixels.intersected(redrawn).isEmpty()) return;
    Point shift;
    const bool isUpright = matrix.b == 0 && matrix.c == 0 && matrix.a > 0 && matrix.d > 0;
    const auto isNear = [](double a, double b) { return std::abs(a - b) < 0.01; };
    if (_isSharp && isUpright && isNear(pixels.width, onSheet.width) && isNear(pixels.height, onSheet.height)) {
        // Drawn for this very size: whole pixels keep it sharp.
        shift = {std::round(pixels.x) - pixels.x, std::round(pixels.y) - pixels.y};
    }

    const auto w = static_cast<float>(sheet.width), h = static_cast<float>(sheet.height);
    const auto corner = [&](double x, double y, double u, double v, uint32_t colour) {
        const Point place = matrix.apply(Point{x, y});
        return Batch::Corner{static_cast<float>(place.x + shift.x), static_cast<float>(place.y + shift.y),
                             static_cast<float>(u) / w, static_cast<float>(v) / h, colour};
    };
    Quad quad{sheet.id,
              {corner(box.x, box.y, onSheet.x, onSheet.y, colours[0]),
               corner(box.right(), box.y, onSheet.right(), onSheet.y, colours[1]),
               corner(box.x, box.bottom(), onSheet.x, onSheet.bottom(), colours[2]),
               corner(box.right(), box.bottom(), onSheet.right(), onSheet.bottom(), colours[3])},
              {}};
    const auto moved = [&](const Rect& rect) {
        return Rect{rect.x + shift.x, rect.y + shift.y, rect.width, rect.height};
    };
    const bool isOpaque = std::ranges::all_of(colours, [](uint32_t colour) { return colour >> 24 == 255; });
    // For a turned quad, the upright box round its solid part would claim pixels that it does not
    // cover.
    if (isUpright && isOpaque && !solid.isEmpty()) quad.solid = moved(matrix.apply(solid));
    if (!state.clip) return _batch->quad(quad);

    // The clip is compared with the place after the shift to whole pixels, or a sharp picture
    // would be cut by a fraction of a pixel.
    const Rect shown = moved(pixels), left = shown.intersected(state.clip->box());
    if (left.isEmpty()) return;
    if (state.clip->isUpright()) {
        if (left == shown) return _batch->quad(quad);
        if (quad.canBeCut()) return _batch->quad(quad.part(left));
    }
    // What the clip leaves is drawn with all the rest: no draw call of its own. Each triangle keeps its colours.
    const auto& [a, b, c, d] = quad.corners;
    shape(sheet.id, {a, b, c});
    shape(sheet.id, {c, b, d});
}

void QuadPainter::shape(GLuint sheet, std::vector<Batch::Corner> corners) {
    corners = state.clip->cut(std::move(corners));
    // Two triangles of a fan round the first corner make one quad. Five corners give 1, 0, 2, 3
    // and then 3, 0, 4, 4, where the repeated corner leaves an empty triangle. Fewer than three
    // corners draw nothing.
    for (size_t i = 1; i + 1 < corners.size(); i += 2) {
        const Batch::Corner& last = corners[std::min(i + 2, corners.size() - 1)];
        _batch->quad({sheet, {corners[i], corners[0], corners[i + 1], last}, {}});
    }
}

}  // namespace tilvora
