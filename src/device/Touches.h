#pragma once

#include <optional>

#include "base/Current.h"
#include "base/Loop.h"
#include "base/Owner.h"
#include "device/Touch.h"

namespace tilvora {

/// The one finger. The window and the test's finger both speak here; nodes hear it by `Node::onTouch`.
/// Every touch closes with one "ended" or one "cancelled".
class Touches : public Owner, public LoopPart, public Current<Touches> {
public:
    Touches();
    ~Touches();

    // What the finger does, in stage coordinates.
    void down(Point place, bool byMouse = false);
    void move(Point place);
    void up(Point place);
    /// The mouse moves without a button: only the cursor may change.
    void hover(Point place);

    /// The mouse wheel over a place, in notches; up is positive. What scrolls there takes it, see `WheelTarget`.
    void wheel(Point place, double notches);

    /// Ends the running touch as "cancelled" when the turn is over.
    void cancel() { _isCancelling = _touch.has_value(); }
    /// The rest of the running touch is heard by that node alone, which a list does once the finger scrolls it. The
    /// others that heard its beginning hear "cancelled", and may go without ending it.
    void claim(const Node& node);
    /// Two quick taps at one place are meant for one button: the second is not for what the first has brought there.
    bool isForAnother(const Node& button, const Touch& touch) const;
    void notePress(const Node& button, const Touch& touch);
    /// When a button was pressed last; 0 before the first.
    double lastPress() const { return _press ? _press->time : 0; }
    /// The running touch's node; none without a touch.
    NodePtr target() const { return _touch ? _touch->target : nullptr; }
    bool isHandShown() const { return _isHandShown; }

    void turn() override;
    double rest() const override { return mustCancel() ? 0 : FOREVER; }

private:
    bool mustCancel() const;
    void tell(TouchPhase phase, Point place);
    void onDeactivated();

    struct Press {
        std::weak_ptr<const Node> button;
        Rect box;  // on the stage
        Point place;
        double time;
    };

    std::optional<Touch> _touch;
    std::optional<Press> _press;  // the last one
    std::vector<NodePtr> _way;    // from its target up as it began: who heard the beginning hears the end
    bool _isCancelling = false;
    bool _isHandShown = false;
};

inline Touches& touch() {
    return Touches::current();
}

}  // namespace tilvora
