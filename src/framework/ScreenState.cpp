#include "framework/ScreenState.h"

#include <cmath>

#include "base/Calendar.h"
#include "framework/KeptValues.h"

namespace tilvora {

namespace {
constexpr const char* LAST_IN_GAME = "lastInGame";
}

void ScreenState::updateScreen(const std::string& screen) {
    _screen = screen;
    if (screen == SCREEN_HOME) isPlayingWithFriends = false;
}

void ScreenState::markLastInGamePresence() {
    _lastInGame = wallClock();
    KeptValues::instance().setValue(Moment{_lastInGame}, LAST_IN_GAME);
}

void ScreenState::resetLastInGamePresence() {
    _lastInGame = 0;
    KeptValues::instance().setValue({}, LAST_IN_GAME);
}

void ScreenState::retrieveLastInGamePresenceInTheLast() {
    _lastInGame = KeptValues::instance().getDateValueByKey(LAST_IN_GAME).value_or(Moment{}).milliseconds;
}

bool ScreenState::wasLastInGamePresenceInTheLast(int seconds) {
    if (_lastInGame == 0) return false;
    return std::floor(static_cast<double>(wallClock() - _lastInGame) / 1000) <= seconds;
}

void ScreenState::reset() {
    isBackground = isInterfaceHidden = isCovered = isPlayingWithFriends = false;
    _screen.clear();
    _lastInGame = 0;
}

}  // namespace tilvora
