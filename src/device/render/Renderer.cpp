/*
 * Draws a tree of nodes into the window, but only where something has changed. `draw` first lets
 * `collect` refresh the nodes' boxes and gather the stale areas, adds what an older buffer lacks,
 * and then runs `drawNode` over the tree once for each area. A node with a shadow, glow or blur is
 * drawn off screen by `withHalo`, and `keep` holds that picture until something in it changes.
 * `collect` must come first, because `drawNode` and `keep` rely on the boxes it stores. Changed
 * areas are in stage coordinates and become pixels just before drawing.
 */
#include "device/render/Renderer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace tilvora {

namespace {

constexpr size_t MOST_BOXES = 4;  // each costs a walk through the tree
constexpr size_t OLDEST = 3;      // buffers that a window may take turns with
constexpr double SPREAD = 3;      // a blur reaches so many times its amount

/// The box with room around it for the filter's shadow, glow or blur.
Rect withHaloRoom(const Rect& box, const Filter& filter) {
    // A blur of 4 with an offset of 2, -3 needs 14 pixels at the left and right and 15 above and
    // below: 100 by 50 grows to 128 by 80. The room is the same on opposite sides, whichever way
    // the shadow falls.
    const double blur = SPREAD * std::max(filter.blurring, filter.halo.alpha > 0 ? filter.halo.blur : 0.0);
    const double x = blur + std::abs(filter.halo.dx), y = blur + std::abs(filter.halo.dy);
    return {box.x - x, box.y - y, box.width + 2 * x, box.height + 2 * y};
}

bool needsOffScreen(const Filter& filter) {
    return filter.halo.alpha > 0 || filter.blurring > 0;
}

}  // namespace

// The filters and the painter are handed the batch's pointer, so the batch has to be made before
// them; that follows the order in which the class declares its members, not this list.
Renderer::Renderer()
    : _batch(std::make_unique<Batch>()), _filters(_batch.get(), &_pages), _painter(_batch.get(), &_pages, &_filters) {}

Renderer::~Renderer() {
    // Without any filter drawn the ids are still 0, which OpenGL ignores here.
    glDeleteProgram(_blur.id);
    glDeleteProgram(_tint.id);
}

/// At the first shadow, glow or blur, since the first frame needs none.
void Renderer::makeFilterPrograms() {
    if (_blur.id) return;
    // Blurs in one direction with bell-shaped weights. A width of 2 takes 6 pixels on either side,
    // three times the width, as `SPREAD` does for the room. Dividing by the sum of the weights
    // keeps the brightness.
    _blur = gl::makeProgram(R"(
void main() {  // a: one step on the sheet, and how wide
    vec4 sum = texture(s, uv);
    float all = 1.0;
    for (int i = 1; i <= int(a.z * 3.0); ++i) {
        float share = exp(-float(i * i) / (2.0 * a.z * a.z));
        sum += share * (texture(s, uv + a.xy * float(i)) + texture(s, uv - a.xy * float(i)));
        all += 2.0 * share;
    }
    o = sum / all;
})");
    // Uses only the alpha of the blurred picture and fills it with one colour. Looking back by the
    // offset moves the result forward by it.
    _tint =
        gl::makeProgram("void main() { float k = min(1.0, texture(s, uv - b.xy).a) * a.a; o = vec4(a.rgb * k, k); }");
}

void Renderer::Change::add(const Rect& box) {
    if (box.isEmpty()) return;
    Rect whole = box;
    // Boxes that meet are drawn as one; with too many, the last two become one.
    for (bool hasGrown = true; hasGrown;) {
        hasGrown = false;
        for (size_t i = 0; i < boxes.size(); ++i) {
            // When four boxes are there already, the new one joins the first in the list even if
            // they lie apart. A grown box may meet others, so the search starts again; at the end
            // there are at most four, and none of them meet.
            if (boxes[i].intersected(whole).isEmpty() && boxes.size() < MOST_BOXES) continue;
            whole = whole.united(boxes[i]);
            boxes.erase(boxes.begin() + static_cast<std::ptrdiff_t>(i));
            hasGrown = true;
            break;
        }
    }
    boxes.push_back(whole);
}

void Renderer::collect(const Node& node, const Affine& toStage, const Rect& seen, bool isCovered, Change& change) {
    Node::Drawn& drawn = node._drawn;
    // A node without any mark keeps its stored box, and nothing below it is visited.
    if (!drawn.isStale && !drawn.isContentStale && !drawn.isStaleBelow) return;
    // When something moves in a node with a shadow, the shadow changes too, and it reaches farther.
    const bool isStale = drawn.isStale || drawn.isContentStale || (drawn.isStaleBelow && needsOffScreen(node._filter));
    const bool isSeen = node._isVisible && node._alpha > 0;
    // A node that is only stale itself keeps its picture; `keep` compares filter, clip, colours
    // and density later.
    if (drawn.isContentStale || drawn.isStaleBelow) _kept.erase(&node);

    Rect own = node.paintBox();
    const Affine inside = toStage * node.matrix();
    const Rect seenInside = node._clip ? seen.intersected(inside.apply(*node._clip)) : seen;
    for (const NodePtr& child : node._children) {
        // Below a covered or unseen node the walk goes on without adding areas, since the boxes
        // and marks there must still be brought up to date.
        if (child->_drawn.isStale || child->_drawn.isContentStale || child->_drawn.isStaleBelow)
            collect(*child, inside, seenInside, isCovered || isStale || !isSeen, change);
        own = own.united(child->_drawn.box);
    }
    if (node._clip) own = own.intersected(*node._clip);
    if (needsOffScreen(node._filter) && !own.isEmpty()) own = withHaloRoom(own, node._filter);
    const Rect box = isSeen ? node.matrix().apply(own) : Rect{};
    // Both the old and the new place count: where the node was must be cleared, where it is now
    // must be drawn. The stored box is in the parent's coordinates, hence `toStage` and not
    // `inside`.
    if (isStale && !isCovered) change.add(toStage.apply(drawn.box.united(box)).intersected(seen));
    drawn = {box, false, false, false};
}

bool Renderer::draw(const Node& all, const Rect& uncovered, const Screen& screen) {
    Change change = std::exchange(_again, {});
    change.add(uncovered);
    collect(all, {}, screen.stage.inverted().apply(screen.picture), false, change);
    _isWhole |= !screen.isLike(_screen);
    _screen = screen;
    if (change.boxes.empty() && !_isWhole) return false;

    // An older buffer lacks what the frames since then have changed.
    Change missing = change;
    // An age of 1 means the buffer holds the previous frame, 0 that its content is unknown. At age
    // 3 the changes of the last two frames are missing, so `_last` must hold at least two or
    // everything is drawn.
    const bool isWhole = _isWhole || screen.age == 0 || static_cast<size_t>(screen.age) > _last.size() + 1;
    for (int i = 0; !isWhole && i < screen.age - 1; ++i) {
        for (const Rect& box : _last[static_cast<size_t>(i)].boxes) missing.add(box);
    }
    _last.insert(_last.begin(), std::move(change));
    // After a new kind of screen the older boxes say nothing useful. With the list empty, each
    // buffer older than the previous frame is drawn whole. A frame that is whole only because of
    // its buffer's age keeps the list, as its own change is still right.
    if (_isWhole) _last.clear();
    if (_last.size() > OLDEST) _last.pop_back();
    _isWhole = false;

    _batch->draws = 0;
    // Until the last flush, quads in the batch may refer to places on the pages, so none of these
    // may be given to new pictures.
    _pages.setDrawing(true);
    _densities.startFrame();
    _painter.densities = &_densities;
    _batch->aim({nullptr, screen.width, screen.height, {}});
    if (isWhole) {
        _batch->clear();
        missing.boxes = {screen.stage.inverted().apply(screen.picture)};
    }
    for (const Rect& box : missing.boxes) {
        Rect pixels = screen.stage.apply(box);
        // Leaves at least a pixel on each side for soft edges and for pictures moved to whole
        // pixels: 10.4 with a width of 5.2 becomes 9 to 18.
        pixels = Rect{std::floor(pixels.x) - 1, std::floor(pixels.y) - 1, std::ceil(pixels.width) + 3,
                      std::ceil(pixels.height) + 3}
                     .intersected(screen.picture);
        if (pixels.isEmpty()) continue;
        _batch->clear(&pixels);
        _painter.redrawn = pixels;
        drawNode(all, {.matrix = screen.stage});
        // The next box changes `redrawn` and the cleared area, so what was gathered for this one
        // must go out first.
        _batch->flush();
    }
    _pages.setDrawing(false);
    _filters.endFrame();
    // The same areas start the next frame's change, so it is drawn even if no node is stale by
    // then.
    if (_densities.isMoving()) _again = std::move(missing);
    std::erase_if(_kept, [](const auto& kept) { return kept.second.life.expired(); });
    return true;
}

void Renderer::drawNode(const Node& node, const QuadPainter::State& outside) {
    if (!node._isVisible || node._alpha <= 0) return;
    // The stored box holds the children and the room for a halo too, so the whole branch can be
    // skipped.
    if (outside.matrix.apply(node._drawn.box).intersected(_painter.redrawn).isEmpty()) return;

    QuadPainter::State state = outside;
    state.matrix = outside.matrix * node.matrix();
    _painter.node = &node;
    state.alpha *= node._alpha;
    if (node._filter.changesColour()) state.colours = Filter::joined(outside.colours, node._filter.colours);
    if (needsOffScreen(node._filter)) {
        // `density` reads the painter's matrix, so the state is set before it is asked. It is set
        // again below, as making the kept picture changes the painter's state.
        _painter.state = state;
        const double density = _painter.density();
        const Kept& kept = keep(node, state.colours, density);
        state.colours = Filter::IDENTITY;  // the kept picture has them already
        _painter.state = state;
        _painter.image(kept.texture, kept.box);
        return;
    }
    std::optional<Outline> clip;
    if (node._clip) {
        // The outline lives in this call, and the children's states point to it; they are all
        // drawn before it ends.
        state.clip = &clip.emplace(state.matrix, *node._clip, outside.clip);
        if (clip->isEmpty()) return;
    }
    _painter.state = state;
    node.paint(_painter);
    for (const NodePtr& child : node._children) drawNode(*child, state);
}

const Renderer::Kept& Renderer::keep(const Node& node, const Filter::ColourMatrix& colours, double density) {
    const auto found = _kept.find(&node);
    if (found != _kept.end()) {
        const Kept& kept = found->second;
        // Nodes are found by address, which a new node may have inherited from one that is gone;
        // the check of `life` keeps it from getting the wrong picture.
        if (kept.filter == node._filter && kept.clip == node._clip && kept.colours == colours &&
            std::abs(kept.density - density) < 1e-4 * density && !kept.life.expired())
            return kept;
    }
    Rect own = node.paintBox();
    for (const NodePtr& child : node._children) own = own.united(child->_drawn.box);
    if (node._clip) own = own.intersected(*node._clip);
    // Whole pixels, so that the copy lies exactly where the original would.
    Rect box = withHaloRoom(own, node._filter);
    // At density 2, a box from 3.3 to 13.3 covers pixels 6.6 to 26.6. With a spare pixel on each
    // side it becomes 5 to 28, that is 2.5 to 14 in the node's coordinates and 23 pixels wide.
    const double left = std::floor(box.x * density) - 1, top = std::floor(box.y * density) - 1;
    box = {left / density, top / density, (std::ceil(box.right() * density) + 1 - left) / density,
           (std::ceil(box.bottom() * density) + 1 - top) / density};
    Kept kept{node.life(), withHalo(node, colours, box, density), box, node._filter, node._clip, colours, density};
    // Drawing the children may have kept pictures of their own in the meantime, so the place is
    // looked up anew instead of using `found`.
    return _kept.insert_or_assign(&node, std::move(kept)).first->second;
}

Texture Renderer::withHalo(const Node& node, const Filter::ColourMatrix& colours, const Rect& box, double density) {
    constexpr int LARGEST = 4096;
    const int width = std::clamp(static_cast<int>(std::lround(box.width * density)), 1, LARGEST);
    const int height = std::clamp(static_cast<int>(std::lround(box.height * density)), 1, LARGEST);
    const Filter& filter = node._filter;

    makeFilterPrograms();
    // What waits in the batch belongs to the target in use so far and must be drawn before the aim
    // changes. Aim, `redrawn` and densities are put back at the end, so that calls within calls
    // work for nested filters.
    _batch->flush();
    const Batch::Aim before = _batch->aimed();
    const Rect redrawn = _painter.redrawn;
    Densities* const densities = std::exchange(_painter.densities, nullptr);
    gl::Target picture = _spareTargets.take(width, height), second = _spareTargets.take(width, height);

    // The node itself, alone.
    _batch->aim({&picture, width, height, {}});
    _batch->clear();
    _painter.redrawn = {0, 0, double(width), double(height)};
    // Moves the box's top left corner to pixel 0, 0. The node's own alpha and the outer clip are
    // left out here; they apply when the finished picture is drawn.
    QuadPainter::State state{.matrix = {density, 0, 0, density, -box.x * density, -box.y * density},
                             .colours = colours};
    std::optional<Outline> clip;
    if (node._clip) state.clip = &clip.emplace(state.matrix, *node._clip, nullptr);
    _painter.state = state;
    node.paint(_painter);
    for (const NodePtr& child : node._children) drawNode(*child, state);
    // The passes below read this target, so all of the node must be on it by now.
    _batch->flush();

    // Blurs across into `second`, then down into `to`. Two passes with few samples equal one over
    // the whole area, and `to` may be `picture` itself, because it is no longer read in the second
    // pass.
    const auto blurInto = [&](gl::Target& to, double amount) {
        // The shader divides by the width, so it may not be 0. At 0.3 it takes no neighbours, as
        // 0.3 times 3 is below 1, and the pass is a plain copy.
        const auto wide = static_cast<float>(std::max(0.3, amount * density));
        for (const bool isAcross : {true, false}) {
            _batch->aim({isAcross ? &second : &to, width, height, {}});
            _batch->clear();
            glUseProgram(_blur.id);
            glUniform4f(_blur.a, isAcross ? 1.0f / static_cast<float>(width) : 0,
                        isAcross ? 0 : 1.0f / static_cast<float>(height), wide, 0);
            _batch->pass(_blur, isAcross ? picture.sheet : second.sheet);
        }
    };

    if (filter.blurring > 0) {
        blurInto(picture, filter.blurring);
    } else {
        // `picture` must stay sharp here, so the blur goes into a third target. `second` is then
        // free again and takes the coloured halo, with the node drawn over it.
        gl::Target soft = _spareTargets.take(width, height);
        blurInto(soft, filter.halo.blur);
        _batch->aim({&second, width, height, {}});
        _batch->clear();
        glUseProgram(_tint.id);
        const auto share = [&](int shift) { return static_cast<float>(filter.halo.colour >> shift & 255) / 255; };
        glUniform4f(_tint.a, share(16), share(8), share(0), static_cast<float>(filter.halo.alpha));
        glUniform4f(_tint.b, static_cast<float>(filter.halo.dx * density / width),
                    static_cast<float>(filter.halo.dy * density / height), 0, 0);
        _batch->pass(_tint, soft.sheet);
        const gl::Sheet& own = picture.sheet;
        const auto w = static_cast<float>(width), h = static_cast<float>(height);
        _batch->quad({own.id, {{{0, 0, 0, 0, ~0u}, {w, 0, 1, 0, ~0u}, {0, h, 0, 1, ~0u}, {w, h, 1, 1, ~0u}}}, {}});
        // The quad reads from `picture`, so it has to be drawn before the two targets are swapped.
        _batch->flush();
        _spareTargets.giveBack(soft);
        std::swap(picture, second);
    }

    // The copy is made before the targets go back, since others may then draw on them.
    const Texture texture = _pages.keep(picture, width, height);
    _spareTargets.giveBack(picture);
    _spareTargets.giveBack(second);
    _batch->aim(before);
    _painter.redrawn = redrawn;
    _painter.densities = densities;
    return texture;
}

Bitmap Renderer::read(int width, int height) {
    _batch->flush();
    Bitmap bitmap(width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
    // OpenGL gives the lowest row first, so the rows are swapped in pairs; with an odd height the
    // middle one stays.
    for (int y = 0; y < height / 2; ++y)
        std::swap_ranges(&bitmap.at(0, y), &bitmap.at(0, y) + width, &bitmap.at(0, height - 1 - y));
    for (uint32_t& pixel : bitmap.pixels) pixel |= 0xFF000000;  // the window's own alpha means nothing
    return bitmap;
}

}  // namespace tilvora
