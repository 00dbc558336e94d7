#pragma once

#include "device/Tween.h"

namespace tilvora {

/// A movement that was let go: it goes on with the speed that it had, slows down and ends inside its range. One that
/// would run out of it goes a little way past the end and comes back.
///
///     throwValue(this, &List::setHolderY, {.from = y, .speed = speed, .lowest = top - overflow, .highest = top})
///         .each(this, &List::updateBar).then(this, &List::onStopped);
struct Throw {
    double from = 0, speed = 0;  // units and units a second
    double resistance = 300;     // units a second, each second
    double lowest = 0, highest = 0;
};

/// The way of a throw: out to `turn` in `seconds`, then back to `end` in `back` seconds, if they differ.
struct ThrowPath {
    double turn, end, seconds, back;
};
ThrowPath pathOf(const Throw& thrown);

/// Answers the last part of the movement, whose end is the end. `stopTweens(owner, setter)` stops it in place.
template <class Class, class Member>
Tween throwValue(Class* owner, Member setter, const Throw& thrown) {
    const ThrowPath path = pathOf(thrown);
    Tween out = tween(owner, setter, thrown.from, path.turn, path.seconds).ease(Ease::QuintOut);
    if (path.back <= 0) return out;
    return tween(owner, setter, path.turn, path.end, path.back).delay(path.seconds).ease(Ease::SineInOut);
}

}  // namespace tilvora
