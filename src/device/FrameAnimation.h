#pragma once

#include <string_view>
#include <vector>

#include "base/Events.h"
#include "base/Owner.h"
#include "device/Node.h"

namespace tilvora {

/// The last frame has been shown for its time.
inline constexpr EventType<> ANIMATION_COMPLETED{"complete"};

/// Shows the children of a node whose names begin with a prefix one at a time, in the order of the art. Frames count
/// from 1.
///
///     _busy = std::make_unique<FrameAnimation>(icon->child("progress_mc"));
///     _busy->play({.from = 3, .repeats = true});
class FrameAnimation : public EventSource, public Owner {
public:
    explicit FrameAnimation(const NodePtr& holder, std::string_view prefix = "frame_");

    struct Way {
        int from = 1;
        bool repeats = false;  // from there again
    };
    void play(Way way);
    void play() { play(Way{}); }
    /// Holds it.
    void show(int frame);
    void stop();

    int frame() const { return _frame; }
    int count() const { return static_cast<int>(_frames.size()); }

private:
    void turnTo(int frame);
    void next();

    std::vector<std::weak_ptr<Node>> _frames;
    int _frame = 0;
    Way _way;
};

}  // namespace tilvora
