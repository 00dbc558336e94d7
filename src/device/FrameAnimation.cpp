#include "device/FrameAnimation.h"

#include <algorithm>

#include "base/Frames.h"

namespace tilvora {

namespace {
/// Every tick shows the next frame. It is due after half a tick, so that rounding never makes it wait for another one.
constexpr double A_FRAME = Frames::SECONDS / 2;
}  // namespace

FrameAnimation::FrameAnimation(const NodePtr& holder, std::string_view prefix) {
    if (!holder) return;
    for (const NodePtr& child : holder->children()) {
        if (child->name().starts_with(prefix)) _frames.push_back(child);
    }
    turnTo(1);
}

void FrameAnimation::play(Way way) {
    if (_frames.empty()) return;
    _way = way;
    turnTo(way.from);
    frames().restart(A_FRAME, this, &FrameAnimation::next);
}

void FrameAnimation::show(int frame) {
    stop();
    turnTo(frame);
}

void FrameAnimation::stop() {
    frames().cancel(this, &FrameAnimation::next);
}

void FrameAnimation::turnTo(int frame) {
    _frame = std::clamp(frame, 1, std::max(1, count()));
    for (int i = 0; i < count(); ++i) {
        if (const NodePtr node = _frames[static_cast<size_t>(i)].lock()) node->setVisible(i + 1 == _frame);
    }
}

void FrameAnimation::next() {
    if (_frame == count() && !_way.repeats) return send(ANIMATION_COMPLETED);
    turnTo(_frame < count() ? _frame + 1 : _way.from);
    frames().after(A_FRAME, this, &FrameAnimation::next);
}

}  // namespace tilvora
