#pragma once

#include <functional>

#include "device/Touch.h"

namespace tilvora {

/// Watches a node for a gesture, beside its plain listeners and taking nothing from them. Ends with itself or its
/// owner.
///
///     Gesture _zoom{_board, Gesture::DoubleTap, this, &TableView::onDoubleTap};   // void onDoubleTap(const Touch&)
class Gesture : public Owner {
public:
    enum Kind { DoubleTap, SwipeLeft, SwipeRight };

    template <class Class>
    Gesture(const NodePtr& node, Kind kind, Class* owner, void (Class::*operation)(const Touch&))
        : _kind(kind), _life(owner->life()), _tell([=](const Touch& touch) { (owner->*operation)(touch); }) {
        node->onTouch(this, &Gesture::onTouch);
    }
    ~Gesture() = default;

    bool isOn = true;

    void onTouch(const Touch& touch);

private:
    bool isMade(const Touch& touch);

    Kind _kind;
    std::weak_ptr<const void> _life;
    std::function<void(const Touch&)> _tell;
    Point _began, _lastTap;
    double _beganAt = 0, _lastTapAt = -1;
};

}  // namespace tilvora
