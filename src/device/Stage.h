#pragma once

#include <string>

#include "base/Current.h"
#include "base/Events.h"
#include "device/Bitmap.h"
#include "device/Node.h"

namespace tilvora {

/// The graphics context stands and the first frame can be drawn; again after a lost context came back.
inline constexpr EventType<> GRAPHICS_READY{"graphicsReady"};
inline constexpr EventType<> GRAPHICS_LOST{"graphicsLost"};

/// The root of the display tree and its logical size, fixed at the start; later window sizes scale the picture.
class Stage : public EventSource, public Current<Stage> {
public:
    explicit Stage(Size size);
    virtual ~Stage();

    double width() const { return _size.width; }
    double height() const { return _size.height; }
    Rect box() const { return {0, 0, _size.width, _size.height}; }

    /// The game's layer, where screens, windows and effects stand.
    const NodePtr& root() const { return _root; }
    /// Above it: splash, busy overlay and theme layers.
    const NodePtr& top() const { return _top; }
    /// The topmost visible, touchable node at a point; none when there is none.
    NodePtr hit(Point place) const;

    /// Something changed: the next turn draws a frame.
    void changed() { _isChanged = true; }
    /// Shows one frame now, before heavy work.
    virtual void drawNow() {}
    /// The display rests, with frame ticks and tweens; calls and sockets go on.
    virtual void stop();
    virtual void start();
    bool isRunning() const { return _isRunning; }
    virtual bool isGraphicsReady() const { return false; }
    /// The picture as it is now; empty without graphics.
    virtual Bitmap picture() { return {}; }

    virtual Size windowSize() const { return _size; }
    virtual Size fullScreenSize() const { return _size; }
    virtual void setFullScreen(bool) {}

    /// The tree as lines of text, for tests and for whoever looks for a node.
    std::string describe() const;

protected:
    friend class Node;

    Size _size;
    bool _isChanged = true;
    bool _isRunning = true;
    Rect _uncovered;  // where nodes stood that have left

private:
    NodePtr _all, _root, _top;
};

inline Stage& stage() {
    return Stage::current();
}

}  // namespace tilvora
