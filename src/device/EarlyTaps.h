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
    /// Seconds until a player can have seen what is new, and has taken back a finger that was on its way.
    static constexpr double SEEN = 0.7;

    /// Something came to that place of the stage or moved there, or it goes and uncovers what lies below. What the
    /// player's own touch has brought is awaited.
    void changed(const Rect& box, bool isAwaited);
    /// Where the node stands. Behind a window nothing changes for the finger.
    void changed(const Node& what, bool isAwaited);

    /// A tap has ended that this node heard.
    void noteTap(const Touch& touch, const NodePtr& hearer);
    /// Whether a touch that begins there now comes too early: something has come there by itself, or the tap just
    /// before has brought or uncovered what lies there. What costs is not pressed either way.
    bool isEarly(Point place, bool costs) const { return isSecondOfTwo(place) || isNew(place, costs); }
    /// Quick taps at one place are meant for what the first of them met.
    bool isSecondOfTwo(Point place) const;
    bool isNew(Point place, bool costs) const;
    void forget();

private:
    struct Change {
        Rect box;
        double at;
        bool isAwaited;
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
};

}  // namespace tilvora
