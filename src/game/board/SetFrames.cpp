/*
 * Draws frames round sets on one layer and lets each fade by a timetable, at whose end it is
 * destroyed. The layer holds the frames; _frames only keeps weak pointers, by which they can be
 * found by place and removed early. The mark for held tiles is apart from these: there is at most
 * one, it has no timetable, and it stays until hideTarget().
 */
#include "game/board/SetFrames.h"

#include <cmath>

#include "device/Shapes.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenEffects.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

/// Seconds after the frame came, and how it is seen from then on.
struct Fade {
    double at, duration, alpha;
};
using Fades = std::vector<Fade>;

const Fades& fadesOf(SetFrames::Shows shows) {
    // Each list must end with alpha 0, since the frame is destroyed after its last step. TWICE
    // goes dark at 0.5 s, is back at 1, dark again at 1.5, back at 2, and fades out from 2.8 to
    // 3.3.
    static const Fades STEADY = {{3, 0.5, 0}}, BRIEFLY = {{2.5, 0.2, 0}}, ONCE = {{0.6, 0.1, 0}},
                       TWICE = {{0.5, 0.1, 0}, {1, 0, 1}, {1.5, 0.1, 0}, {2, 0, 1}, {2.8, 0.5, 0}};
    switch (shows) {
        case SetFrames::Shows::Steady: return STEADY;
        case SetFrames::Shows::Briefly: return BRIEFLY;
        case SetFrames::Shows::BlinkTwice: return TWICE;
        case SetFrames::Shows::BlinkOnce: return ONCE;
    }
    return STEADY;
}

}  // namespace

NodePtr SetFrames::add(const Rect& box, uint32_t colour, double thickness) {
    // Whole pixels also let two frames round the same set compare as equal later.
    const Size size{std::round(box.width), std::round(box.height)};
    auto frame = std::make_shared<BorderBox>(size, Colour{colour, 0}, BorderBox::Border{thickness, Colour{colour}});
    frame->setPosition({std::round(box.x), std::round(box.y)});
    frame->setTouchable(false);
    _layer->add(frame);
    return frame;
}

void SetFrames::frame(const Rect& box, uint32_t colour, Shows shows) {
    const double thickness = std::round(5.5 * SizeManager::i().design_appScale());
    const NodePtr frame = add(box, colour, thickness);
    frame->setFilter(Filter().glow(colour, 0.8, 2 * thickness));
    const Fades& fades = fadesOf(shows);
    for (const Fade& fade : fades) {
        Tween change = tween(frame, fade.duration).delay(fade.at).to({.alpha = fade.alpha});
        // Compares addresses, which works because fadesOf() hands out a reference to a lasting
        // list and the loop doesn't copy its steps.
        if (&fade == &fades.back()) change.then(frame.get(), &Node::destroy);
    }
    // Must come before the new frame joins the list, or it would remove itself.
    removeWhere([&](const Rect& before) { return before == frame->boundsInParent(); });  // two would glow too strongly
    std::erase_if(_frames, [](const std::weak_ptr<Node>& one) { return one.expired(); });
    _frames.push_back(frame);
}

/// It comes from a little further out.
void SetFrames::closeIn(const NodePtr& frame) {
    constexpr double SECONDS = 0.15;
    const Rect box = frame->boundsInParent();
    // A box of 100 by 50 starts at 1.4 times its size and one of 200 by 50 at 1.2 times; both
    // begin 20 further out on the left and on the right.
    const double larger = 0.8 * box.height / box.width;  // as far out for a long set
    frame->setScale(1 + larger);
    frame->setPosition({box.x - larger * box.width / 2, box.y - larger * box.height / 2});
    tween(frame, SECONDS).to({.x = box.x, .y = box.y, .scale = 1}).ease(Ease::QuadIn);
}

void SetFrames::celebrate(const Rect& box, Praise praise, bool hasWon) {
    const uint32_t colour = praise == Praise::Joined ? 0xFFEA00 : praise == Praise::Large ? HINT : 0xFF9500;
    frame(box, colour, hasWon ? Shows::Steady : Shows::Briefly);
    // frame() has just put the new one at the end of the list.
    closeIn(_frames.back().lock());
    const bool isSplendid = praise == Praise::Large || praise == Praise::First;
    playSound(isSplendid ? "MeldEffectBest" : "MeldEffectGood");
    // What won the game has stars of its own.
    if (isSplendid && !hasWon)
        ScreenEffects::instance().play(ScreenEffects::Once::Stars, _layer, {box.x, box.y, box.width, 0}, 0.4);
}

void SetFrames::showTarget(const Rect& box, const Node& held) {
    // Another size needs a new frame, as when a single tile becomes a set or the table grows; one
    // of the same size glides to its new place.
    if (!_target || _targetBox.width != box.width || _targetBox.height != box.height) {
        hideTarget();
        const double thickness = std::max(2.0, std::round(4 * SizeManager::i().design_appScale()));
        _target = add(box, 0xFFCBFB, thickness);
        _layer->add(_target, held.index());
    } else if (box != _targetBox) {
        tween(_target, 0.2).to({.x = std::round(box.x), .y = std::round(box.y)}).ease(Ease::Linear);
    }
    // Keeps the goal and not the place on the way there, so a repeated call with the same box
    // doesn't start the glide again.
    _targetBox = box;
}

void SetFrames::hideTarget() {
    if (_target) _target->destroy();
    _target = nullptr;
}

void SetFrames::removeWhere(const std::function<bool(const Rect& box)>& isMeant) {
    for (const std::weak_ptr<Node>& one : _frames) {
        const NodePtr frame = one.lock();
        if (frame && isMeant(frame->boundsInParent())) frame->destroy();
    }
}

void SetFrames::removeAll() {
    removeWhere([](const Rect&) { return true; });
    _frames.clear();
}

void SetFrames::removeFrom(const Rect& area) {
    // A frame across the edge belongs to the side where its centre lies.
    removeWhere([&](const Rect& box) { return area.contains(box.centre()); });
}

void SetFrames::removeAround(Point point) {
    removeWhere([&](const Rect& box) { return box.contains(point); });
}

}  // namespace tilvora
