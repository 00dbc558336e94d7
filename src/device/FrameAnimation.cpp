#include "device/FrameAnimation.h"

#include <algorithm>

#include "base/Frames.h"

namespace tilvora {

FrameAnimation::FrameAnimation(const NodePtr& holder, std::string_view prefix, double framesPerSecond)
    : _seconds(1 / framesPerSecond - Frames::SECONDS / 2) {
    // Half a tick is taken off above, so that rounding never makes a frame wait for the next tick.
    if (!holder) return;
    for (const NodePtr& child : holder->children()) {
        if (child->name().starts_with(prefix)) _frames.push_back(child);
    }
    turnTo(1);
}

void FrameAnimation::play(Way way) {
    if (_frames.empty()) return;
    _way = way;
    _isPlaying = true;
    turnTo(way.from);
    frames().restart(_seconds, this, &FrameAnimation::next);
}

void FrameAnimation::show(int frame) {
    stop();
    turnTo(frame);
}

void FrameAnimation::stop() {
    _isPlaying = false;
    frames().cancel(this, &FrameAnimation::next);
}

void FrameAnimation::turnTo(int frame) {
    _frame = std::clamp(frame, 1, std::max(1, count()));
    for (int i = 0; i < count(); ++i) {
        if (const NodePtr node = _frames[static_cast<size_t>(i)].lock()) node->setVisible(i + 1 == _frame);
    }
}

void FrameAnimation::next() {
    if (_frame == count() && !_way.repeats) {
        _isPlaying = false;
        send(ANIMATION_COMPLETED);
        return;
    }
    turnTo(_frame < count() ? _frame + 1 : _way.from);
    frames().after(_seconds, this, &FrameAnimation::next);
}

}  // namespace tilvora
