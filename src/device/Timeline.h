#pragma once

#include "device/Tween.h"

namespace tilvora {

/// Movements and calls, each so many seconds from now. They stand still with the display and end with the owner.
///
///     Timeline line(this);
///     line.at(0.4, tween(cup, 0.3).to({.scale = 1}));
///     line.at(1.0, this, &WinnerWindow::showCoins);
class Timeline {
public:
    explicit Timeline(Owner* owner) : _owner(owner) {}

    void at(double seconds, Tween tween) { tween.delay(seconds); }
    template <class Class, class Member>
    void at(double seconds, Class* owner, Member operation) {
        at(seconds, tweens().wait(_owner).then(owner, operation));
    }

private:
    Owner* _owner;
};

}  // namespace tilvora
