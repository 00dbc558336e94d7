/*
 * Thins out and reorders a list of quads, lowest first, before it is drawn. `dropHidden` walks
 * down from the top and gathers opaque rectangles as covers; what a cover hides wholly is left
 * out, and what is hidden in part is cut into the pieces around it. `gatherSheets` sorts quads
 * into layers of one sheet each and moves a quad down only past layers that it does not touch.
 * Both judge a quad by the box round its corners, even if it is turned, and swap the new list into
 * the one they were given.
 */
#include "device/render/Quad.h"

#include <algorithm>

namespace tilvora {

namespace {

constexpr double LARGE = 64 * 64;  // pixels; leaving out less costs more than it saves
constexpr size_t MOST = 32;        // covers, and pieces that a quad is cut into

double area(const Rect& box) {
    return box.width * box.height;
}

Rect boxOf(const Quad& quad) {
    const auto [left, right] = std::ranges::minmax(quad.corners, {}, &Quad::Corner::x);
    const auto [top, bottom] = std::ranges::minmax(quad.corners, {}, &Quad::Corner::y);
    return {left.x, top.y, double(right.x) - left.x, double(bottom.y) - top.y};
}

/// What is left of the box around the cover.
void cutAround(const Rect& box, const Rect& cover, std::vector<Rect>& left) {
    // The cover must meet the box. Strips above and below take the full width, those at the sides
    // only the hidden height, so no pieces overlap: a cover of 60 by 60 in the middle of 100 by
    // 100 leaves two of 100 by 20 and two of 20 by 60.
    const Rect hidden = box.intersected(cover);
    const auto add = [&](double x, double y, double right, double bottom) {
        if (right > x && bottom > y) left.push_back({x, y, right - x, bottom - y});
    };
    add(box.x, box.y, box.right(), hidden.y);
    add(box.x, hidden.bottom(), box.right(), box.bottom());
    add(box.x, hidden.y, hidden.x, hidden.bottom());
    add(hidden.right(), hidden.y, box.right(), hidden.bottom());
}

std::vector<Rect> seenOf(const Rect& box, const std::vector<Rect>& covers) {
    std::vector<Rect> seen{box}, next;
    for (const Rect& cover : covers) {
        if (area(cover.intersected(box)) < LARGE) continue;
        next.clear();
        for (const Rect& piece : seen) {
            if (piece.intersected(cover).isEmpty()) {
                next.push_back(piece);
            } else {
                cutAround(piece, cover, next);
            }
        }
        // The pieces from before this cover stay: some hidden pixels are drawn, but nothing
        // visible is lost.
        if (next.size() > MOST) break;
        seen.swap(next);
    }
    return seen;
}

}  // namespace

// Checks what `part` relies on, as that divides by the width and height and gives the first
// corner's colour to all four.
bool Quad::canBeCut() const {
    const auto& [a, b, c, d] = corners;
    return a.y == b.y && c.y == d.y && a.x == c.x && b.x == d.x && a.x < b.x && a.y < c.y && a.colour == b.colour &&
           a.colour == c.colour && a.colour == d.colour;
}

Quad Quad::part(const Rect& box) const {
    const Corner &first = corners.front(), &last = corners.back();
    const auto corner = [&](double x, double y) {
        const double across = (x - first.x) / (last.x - first.x), down = (y - first.y) / (last.y - first.y);
        return Corner{static_cast<float>(x), static_cast<float>(y),
                      static_cast<float>(first.u + across * (last.u - first.u)),
                      static_cast<float>(first.v + down * (last.v - first.v)), first.colour};
    };
    return {sheet,
            {corner(box.x, box.y), corner(box.right(), box.y), corner(box.x, box.bottom()),
             corner(box.right(), box.bottom())},
            solid.intersected(box)};
}

void dropHidden(std::vector<Quad>& quads) {
    if (std::ranges::none_of(quads, [](const Quad& quad) { return area(quad.solid) >= LARGE; })) return;
    std::vector<Rect> covers;
    std::vector<Quad> seen;  // the highest first
    for (auto quad = quads.rbegin(); quad != quads.rend(); ++quad) {
        const Rect box = boxOf(*quad);
        const auto hides = [&](const Rect& cover) { return cover.intersected(box) == box; };
        if (std::ranges::any_of(covers, hides)) continue;
        if (covers.empty() || area(box) < LARGE || !quad->canBeCut()) {
            seen.push_back(*quad);
        } else {
            // Several covers may together hide what none of them hides alone; then there is no
            // piece to add.
            for (const Rect& piece : seenOf(box, covers)) seen.push_back(quad->part(piece));
        }
        // The whole solid part counts, even if the quad was cut: what is missing from it lies
        // under higher opaque quads.
        if (area(quad->solid) >= LARGE && covers.size() < MOST) covers.push_back(quad->solid);
    }
    std::ranges::reverse(seen);
    quads.swap(seen);
}

void gatherSheets(std::vector<Quad>& quads) {
    constexpr size_t BACK = 24;  // layers; looking further finds next to nothing
    struct Layer {
        GLuint sheet = 0;
        Rect box;  // round all of them
        // The pointers lead into the list that was passed in, so it may not change before the
        // copying at the end.
        std::vector<std::pair<Rect, const Quad*>> quads;

        bool touches(const Rect& other) const {
            return !box.intersected(other).isEmpty() && std::ranges::any_of(quads, [&](const auto& quad) {
                return !quad.first.intersected(other).isEmpty();
            });
        }
    };
    std::vector<Layer> layers;
    for (const Quad& quad : quads) {
        const Rect box = boxOf(quad);
        Layer* home = nullptr;
        // Looks from the highest layer down. With sheets A, B, A, the third quad joins the first
        // unless it touches the second: two layers instead of three.
        for (size_t back = 1; !home && back <= std::min(BACK, layers.size()); ++back) {
            Layer& layer = layers[layers.size() - back];
            if (layer.sheet == quad.sheet) home = &layer;
            // Any lower home would put the quad beneath something that it has to cover.
            if (!home && layer.touches(box)) break;
        }
        if (!home) home = &layers.emplace_back(Layer{.sheet = quad.sheet, .box = box});
        home->box = home->box.united(box);
        home->quads.emplace_back(box, &quad);
    }
    std::vector<Quad> gathered;
    gathered.reserve(quads.size());
    for (const Layer& layer : layers) {
        for (const auto& [box, quad] : layer.quads) gathered.push_back(*quad);
    }
    quads.swap(gathered);
}

}  // namespace tilvora
