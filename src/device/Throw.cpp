#include "device/Throw.h"

#include <algorithm>
#include <cmath>

namespace tilvora {

ThrowPath::ThrowPath(const Throw& thrown) : _from(thrown.from) {
    constexpr double SHORTEST = 0.3, LONGEST = 1, BACK = 0.5;  // seconds
    constexpr double START_SLOPE = 5;                          // of the curve that it slows down by
    constexpr double PAST_THE_END = 0.15;                      // of the way that it would still have gone
    _out = std::clamp(std::abs(thrown.speed) / thrown.resistance, SHORTEST, LONGEST);
    const double highest = std::max(thrown.lowest, thrown.highest);
    const double goal = _from + thrown.speed * _out / START_SLOPE;
    _turn = _end = std::clamp(goal, thrown.lowest, highest);
    const bool beganInside = _from >= thrown.lowest && _from <= highest;
    if (_end == goal || !beganInside) return;
    _turn += (goal - _end) * PAST_THE_END;
    _out = START_SLOPE * (_turn - _from) / thrown.speed;  // so that it starts as fast as it was
    _back = BACK;
}

double ThrowPath::at(double seconds) const {
    if (seconds < _out) return _from + (_turn - _from) * eased(Ease::QuintOut, seconds / _out);
    return _back > 0 ? _turn + (_end - _turn) * eased(Ease::SineInOut, std::min(1.0, (seconds - _out) / _back)) : _end;
}

}  // namespace tilvora
