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

/// Where it is at any time.
class ThrowPath {
public:
    explicit ThrowPath(const Throw& thrown);

    double seconds() const { return _out + _back; }
    double end() const { return _end; }
    double at(double seconds) const;

private:
    double _from, _turn, _end;  // where it starts, is farthest and ends
    double _out, _back = 0;     // seconds from one to the next
};

/// `stopTweens(owner, setter)` stops it where it is.
template <class Class, class Member>
Tween throwValue(Class* owner, Member setter, const Throw& thrown) {
    const ThrowPath path(thrown);
    const auto set = [=](double seconds) { (owner->*setter)(path.at(seconds)); };
    return tweens().move(owner, Operation(setter), set, 0, path.seconds(), path.seconds()).ease(Ease::Linear);
}

}  // namespace tilvora
