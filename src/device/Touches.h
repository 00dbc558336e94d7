#pragma once

#include <optional>

#include "base/Current.h"
#include "base/Loop.h"
#include "base/Owner.h"
#include "base/Time.h"
#include "device/EarlyTaps.h"
#include "device/Touch.h"

namespace tilvora {

/// The one finger. `Fingers` and the test's finger speak here; nodes hear it by `Node::onTouch`.
/// Every touch closes with one "ended" or one "cancelled".
class Touches : public Owner, public LoopPart, public Current<Touches> {
public:
    Touches();
    ~Touches();

    // What the finger does, in stage coordinates.
    void down(Point place, bool byMouse = false) { down(place, byMouse, time().now()); }
    /// One that had to wait is judged by what was there when it came down.
    void down(Point place, bool byMouse, double since);
    void move(Point place);
    void up(Point place);
    /// The mouse moves without a button: only the cursor may change.
    void hover(Point place);

    /// The mouse wheel over a place, in notches; up is positive. What scrolls there takes it, see `WheelTarget`.
    void wheel(Point place, double notches);

    /// Ends the running touch as "cancelled" when the turn is over.
    void cancel();
    /// The rest of the running touch is heard by that node alone, which a list does once the finger scrolls it. The
    /// others that heard its beginning hear "cancelled", and may go without ending it.
    void claim(const Node& node);

    /// What happens now is the player's own doing.
    bool isTelling() const { return _isTelling; }
    /// A finger on its way is no answer. Whatever comes, changes or goes says so, and for how many seconds that lasts:
    /// nothing there takes a touch until a player can have reacted. What their own touch brings is awaited, and takes
    /// the next one at once.
    void changed(const Node& what, double seconds = 0) {
        if (!_isTelling) _early.changed(what, seconds);
    }
    // What the window knows of the player's view and of its own delays, see EarlyTaps.
    void noteFrame(double before) { _early.noteFrame(before); }
    void noteReading(double since) { _early.noteReading(since); }
    double allSeenAt() const { return _early.allSeenAt(); }
    /// Nothing there takes a touch yet, or nothing that costs.
    bool isEarly(Point place, bool costs = false) const { return _early.isEarly(place, since(), costs); }
    bool isDoubleClick(Point place, const Node& below) const { return _early.isDoubleClick(place, since(), below); }
    /// The player had time to look at all that is there.
    void haveLooked() { _early.forget(); }

    void notePress(double time) { _lastPress = time; }
    /// When a button was pressed last; 0 before the first.
    double lastPress() const { return _lastPress; }
    /// When a finger last came down anywhere, or now while one is there; 0 before the first.
    double lastTouch() const { return _touch ? time().now() : _lastTouch; }
    /// No finger is there, and none has come down for a second: what opens by itself now meets none at work.
    bool isCalm() const { return time().now() - lastTouch() > 1; }
    static constexpr double TAP = 0.5;  // seconds; a longer one is a finger that rests, and may roll meanwhile
    /// The finger taps, or takes something along. One that only rests on the screen gives way to another.
    bool isBusy() const;
    /// It has gone further than one that taps, also if it has come back.
    bool hasMoved() const { return _touch && _hasMoved; }
    /// And takes something along.
    bool isDragging() const;
    /// The running touch's node; none without a touch.
    NodePtr target() const { return _touch ? _touch->target : nullptr; }
    bool isHandShown() const { return _isHandShown; }

    void turn() override;
    double rest() const override { return mustCancel() ? 0 : FOREVER; }

private:
    struct Start {
        Point place;
        bool byMouse;
        double time;
    };

    /// When the finger came down, or would now.
    double since() const { return _touch ? _began.time : time().now(); }
    void begin(const Start& start);
    bool mustCancel() const;
    void tell(TouchPhase phase, Point place);
    void onDeactivated();

    std::optional<Touch> _touch;
    std::optional<Start> _secondTap;  // nobody hears it, unless it becomes a drag
    Start _began{};
    std::vector<NodePtr> _way;  // from its target up as it began: who heard the beginning hears the end
    EarlyTaps _early;
    double _lastPress = 0, _lastTouch = 0;
    bool _isTelling = false;  // of what the player does
    bool _isCancelling = false;
    bool _hasMoved = false;
    bool _isHandShown = false;
};

inline Touches& touch() {
    return Touches::current();
}

}  // namespace tilvora
