#pragma once

#include "base/Callback.h"
#include "device/Touch.h"

namespace tilvora {

/// Watches a node for a gesture, beside its plain listeners and taking nothing from them. Ends with itself or its
/// owner.
///
///     Gesture _zoom{_board, Gesture::DoubleTap, this, &TableView::onDoubleTap};   // void onDoubleTap(const Touch&)
///     Gesture _copy{text, Gesture::DoubleTap, this, &Windows::onCopy, index};     // void onCopy(int index)
class Gesture : public Owner {
public:
    enum Kind { Tap, DoubleTap, SwipeLeft, SwipeRight };

    template <class Class, class Member, class... Values>
    Gesture(const NodePtr& node, Kind kind, Class* owner, Member operation, Values... values)
        : _kind(kind), _tell(owner, operation, std::move(values)...) {
        node->onTouch(this, &Gesture::onTouch);
    }
    ~Gesture() = default;

    bool isOn = true;

    void onTouch(const Touch& touch);

private:
    bool isSwipe(const Touch& touch) const;
    /// Whether the tap is the second of two.
    bool countTap(const Touch& touch);

    Kind _kind;
    Callback<const Touch> _tell;
    Point _began, _lastTap;
    double _beganAt = 0, _lastTapAt = -1;
};

}  // namespace tilvora
