#pragma once

#include <optional>
#include <vector>

#include "base/Loop.h"
#include "device/Fingertip.h"
#include "device/Touch.h"

namespace tilvora {

/// Knows the taps that can't mean what lies under them: it came there while the finger was on its way.
class EarlyTaps {
public:
    /// The node came by itself or means something else now, or it goes and uncovers what lies below. Behind a window
    /// nothing changes for the finger. `seconds` is how long that lasts.
    void changed(const Node& what, double seconds);
    // On a busy machine something may be seen long after it came, and a finger heard long after it came down. Only
    // buttons that cost something wait for that: if all did, quick taps would go unheard on such a machine.

    /// A frame is shown now. `before` is when the drawing of the one before it began.
    void noteFrame(double before);
    /// The touches that are heard now may have come as early as that.
    void noteReading(double since) { _unheardSince = since; }
    /// By then the player has surely seen all that has happened.
    double allSeenAt() const;
    /// A touch has ended or was cancelled. `tapped` is what it met; none when the finger has moved away.
    void noteEnd(const Touch& touch, const NodePtr& tapped);
    /// A touch has come too early there, at that time.
    void noteUnheard(Point place, double came) { _unheard = {place, came}; }

    /// Whether a touch there comes too early; `came` is when its finger came down. A button that costs waits longer
    /// than anything else.
    bool isEarly(Point place, double came, bool costs) const {
        return isSecondOfTwo(place, came, costs) || isNew(place, came, costs);
    }
    /// Quick taps at one place are meant for what the first of them met.
    bool isSecondOfTwo(Point place, double came, bool costs) const;
    /// Many double-click whatever they see, some of them slowly: the second click meets the node that the first has
    /// uncovered, or that has come just before. A first tap on something behind that node was meant for the node
    /// itself.
    bool isDoubleClick(Point place, double came, const Node& below) const;
    /// Something has come there by itself, and nobody can have reacted to it yet. What costs also waits, wherever it
    /// is, until the player can have seen what their last touch has done.
    bool isNew(Point place, double came, bool costs) const;
    void forget() { *this = {}; }

private:
    /// What has come after that moment is too new for the finger.
    double latest(double came, bool costs) const;
    /// The last tap has ended there after that moment, and what it met has gone.
    bool isSecondSince(double moment, Point place) const;

    struct Change {
        Rect box;
        double at, seenAt;  // the second counts for what costs
    };
    struct Tap {
        Aim hearer;
        Point place;
        double at;
        bool byMouse;
    };

    struct Unheard {
        Point place;
        double at = -FOREVER;
    };

    std::vector<Change> _changes;
    std::optional<Tap> _last;
    Unheard _unheard;
    double _touchedAt = 0, _unheardSince = FOREVER;
};

}  // namespace tilvora
