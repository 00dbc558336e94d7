#pragma once

#include <string>

#include "base/Current.h"
#include "base/Events.h"
#include "base/Loop.h"
#include "device/Bitmap.h"
#include "device/Node.h"

namespace tilvora {

/// The graphics context stands and the first frame can be drawn; again after a lost context came back.
inline constexpr EventType<> GRAPHICS_READY{"graphicsReady"};

/// The layout has given the stage another size.
inline constexpr EventType<> STAGE_RESIZED{"stageResized"};
/// The window shows the stage larger or smaller than before, and has stopped changing.
inline constexpr EventType<> SCALE_CHANGED{"scaleChanged"};

/// What a window or screen of that size shows: as much as it holds, or a wide picture between two bars when it is
/// higher than wide.
Size pictureIn(Size window);

/// The root of the display tree, with its logical size: only the layout sets it, window sizes scale the picture.
/// By itself it does everything but draw, which is enough for tests.
class Stage : public EventSource, public LoopPart, public Current<Stage> {
public:
    explicit Stage(Size size);
    virtual ~Stage();

    double width() const { return _size.width; }
    double height() const { return _size.height; }
    Rect box() const { return {0, 0, _size.width, _size.height}; }
    void setSize(Size size);
    /// Pixels of the window for a unit of the stage, as of when the window last stopped changing.
    double scale() const { return _scale; }

    /// The game's layer, where screens, windows and effects stand.
    const NodePtr& root() const { return _root; }
    /// Behind it: what a room's theme lays there.
    const NodePtr& ground() const { return _ground; }
    /// Above it: splash and busy overlay.
    const NodePtr& top() const { return _top; }
    /// The topmost visible, touchable node at a point; none when there is none.
    NodePtr hit(Point place) const;
    /// What would be hit without that node.
    NodePtr hitWithout(const Node& node, Point place) const;
    /// A node by its names from the top or root layer down: "board/tile_7"; each name may skip levels.
    NodePtr find(std::string_view path) const;
    /// The tree as lines of text, for tests and for finding a node.
    std::string describe() const;

    /// Shows one frame now, before heavy work.
    virtual void drawNow() {}
    /// Stops the display, with frame ticks and tweens; delayed calls and the network go on.
    void stop();
    void start();
    bool isRunning() const { return _isRunning; }
    /// The picture as it is now; empty without graphics.
    virtual Bitmap picture() { return {}; }

    virtual Size windowSize() const { return _size; }
    virtual Size fullScreenSize() const { return _size; }

    void turn() override;
    double rest() const override { return _ended.empty() && _wasToldReady ? FOREVER : 0; }

protected:
    friend class Node;

    /// Something changed: the next turn draws a frame.
    void changed() { _isChanged = true; }
    /// Something that stood there has gone.
    void uncover(const Rect& box);
    /// Kept until the turn ends, so that no node is deleted inside its own event.
    void freeLater(NodePtr node) { _ended.push_back(std::move(node)); }

    /// In the first turn, not while the stage is made, and again after a lost context.
    void tellReady();

    const NodePtr& all() const { return _all; }

    bool _isChanged = true, _wasToldReady = false;
    Rect _uncovered;
    double _scale = 1;

private:
    Size _size;
    bool _isRunning = true;
    NodePtr _all, _ground, _root, _top;
    std::vector<NodePtr> _ended;
};

inline Stage& stage() {
    return Stage::current();
}

}  // namespace tilvora
