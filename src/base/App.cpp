/*
 * Tells listeners when the app comes to the front, goes behind or ends. The loop calls `turn`,
 * which also reports a long sleep as an absence.
 */
#include "base/App.h"

#include "base/Clock.h"

namespace tilvora {

App::App(std::map<std::string, std::string> parameters)
    : _parameters(std::move(parameters)), _asleep(Clock::current().secondsAsleep()) {
    loop().join(Phase::Input, this);
}

App::~App() {
    loop().leave(this);
}

void App::turn() {
    constexpr double NAP = 5;  // seconds that connections outlive
    const double asleep = Clock::current().secondsAsleep();
    // `_asleep` stays as it is here, so short naps add up: 3 s and 3 s more count as 6.
    if (asleep < _asleep + NAP) return;
    _asleep = asleep;
    if (!_isActive) return;
    // Both calls are needed, as `setActive` sends nothing for an unchanged state.
    setActive(false);
    setActive(true);
}

std::string App::parameter(const std::string& key) const {
    const auto found = _parameters.find(key);
    return found == _parameters.end() ? "" : found->second;
}

void App::setActive(bool isActive) {
    if (isActive == _isActive) return;
    _isActive = isActive;
    send(isActive ? ACTIVATED : DEACTIVATED);
}

void App::quit(int code) {
    if (loop().isQuitting()) return;
    send(EXITING);
    loop().quit(code);
}

}  // namespace tilvora
