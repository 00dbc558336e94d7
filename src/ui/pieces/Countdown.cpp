#include "ui/pieces/Countdown.h"

#include <algorithm>
#include <cmath>

#include "base/Loose.h"
#include "base/Time.h"

namespace tilvora {

namespace {
constexpr double A_YEAR = 365 * 24 * 3600;  // seconds; what "never ends" is told with more
}

std::string Countdown::written(int seconds, Form form) {
    const std::string rest = ":" + twoDigits(seconds % 60);
    if (form == Minutes) return twoDigits(seconds / 60) + rest;
    const int hours = seconds / 3600;
    return (form == Clock ? twoDigits(hours) : std::to_string(hours)) + ":" + twoDigits(seconds / 60 % 60) + rest;
}

Countdown::Countdown(const TextStyle& style, double seconds, Form form, Callback<> over)
    : TextField(style), _end(time().now() + std::min(seconds, A_YEAR)), _form(form), _over(std::move(over)) {
    tick();
}

/// The second that runs is not counted: the last one reads 0.
void Countdown::tick() {
    const double left = std::max(0.0, _end - time().now());
    const int whole = std::max(0, static_cast<int>(std::ceil(left - 0.001)) - 1);
    setText(written(whole, _form));
    time().after(left - whole, this, left > 0.001 ? &Countdown::tick : &Countdown::onOver);
}

void Countdown::stop() {
    _stopped = time().now();
    time().cancel(this);
}

void Countdown::goOn() {
    _end += time().now() - _stopped;
    tick();
}

void Countdown::onOver() {
    _over();
}

}  // namespace tilvora
