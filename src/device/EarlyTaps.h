#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "device/Touch.h"

namespace tilvora {

/// Knows the taps that can't mean what lies under them: it came there while the finger was on its way.
class EarlyTaps {
public:
    /// The node came by itself or means something else now, or it goes and uncovers what lies below. Behind a window
    /// nothing changes for the finger.
    void changed(const Node& what);
    /// A tap has ended that this node heard.
    void noteTap(const Touch& touch, const NodePtr& hearer);
    /// A touch has ended, perhaps as a tap.
    void noteEnd(const Touch& touch) { _touchedAt = touch.time; }

    /// Whether a touch that begins there now comes too early.
    bool isEarly(Point place, bool costs) const { return isSecondOfTwo(place) || isNew(place, costs); }
    /// Quick taps at one place are meant for what the first of them met.
    bool isSecondOfTwo(Point place) const;
    /// Nobody can have reacted yet to what has come there by itself. What costs waits until it was surely seen, and as
    /// long as nobody can have reacted to what their last touch has done.
    bool isNew(Point place, bool costs) const;
    void forget();

private:
    struct Change {
        Rect box;
        double at;
    };
    struct Tap {
        std::weak_ptr<Node> hearer;
        std::string path;
        Point place;
        double at;
        bool byMouse;
    };

    std::vector<Change> _changes;
    std::optional<Tap> _last;
    double _touchedAt = 0;
};

}  // namespace tilvora
