#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "device/Touch.h"

namespace tilvora {

/// Knows the taps that can't mean what lies under them: it came there while the finger was on its way.
class EarlyTaps {
public:
    /// Seconds until a player can have seen what came by itself, and has taken back a finger that was on its way.
    static constexpr double SEEN = 0.7;

    /// Something came to that place of the stage, or has gone from it. What the player's own touch has brought is
    /// awaited.
    void changed(const Rect& box, bool isAwaited);
    /// Less than `SEEN` ago, by whatever.
    bool hasChanged(Point place) const;
    /// By itself, so that a finger may be on its way to something else.
    bool isUnseen(Point place) const;

    /// A touch has ended that this node heard; it began where `touch` is, unless it was pulled away.
    void noteTap(const Touch& touch, const NodePtr& hearer);
    /// Whether a touch that begins there now comes too early: something has come there by itself, or the tap just
    /// before has brought or uncovered what lies there.
    bool isEarly(Point place);
    void forget();

private:
    struct Change {
        Rect box;
        double at;
        bool isAwaited;
    };
    struct Tap {
        std::weak_ptr<Node> hearer;
        Point place;
        double at;
        bool byMouse;
    };

    bool isSecondOfTwo(Point place);

    std::vector<Change> _changes;
    std::optional<Tap> _last;
};

}  // namespace tilvora
