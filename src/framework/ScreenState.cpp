#include "framework/ScreenState.h"

#include <cmath>
#include <cstdlib>

#include "base/Calendar.h"
#include "framework/GeneralCachManager.h"

namespace tilvora {

namespace {
constexpr const char* LAST_IN_GAME = "lastInGame";
}

void ScreenState::updateScreen(const std::string& screen) {
    _screen = screen;
    if (screen == SCREEN_HOME) isPWFmode = false;
}

void ScreenState::markLastInGamePresence() {
    constexpr int64_t OFTEN = 5000;  // ms; the disk need not hear of every message
    _lastInGame = wallClock();
    GeneralCachManager& cache = GeneralCachManager::instance();
    const int64_t written = cache.getDateValueByKey(LAST_IN_GAME).value_or(Moment{}).milliseconds;
    if (std::abs(_lastInGame - written) >= OFTEN) cache.setValue(Moment{_lastInGame}, LAST_IN_GAME);
}

void ScreenState::resetLastInGamePresence() {
    _lastInGame = 0;
    GeneralCachManager::instance().setValue({}, LAST_IN_GAME);
}

void ScreenState::retrieveLastInGamePresenceInTheLast() {
    _lastInGame = GeneralCachManager::instance().getDateValueByKey(LAST_IN_GAME).value_or(Moment{}).milliseconds;
}

bool ScreenState::wasLastInGamePresenceInTheLast(int seconds) {
    if (_lastInGame == 0) return false;
    return std::floor(static_cast<double>(wallClock() - _lastInGame) / 1000) <= seconds;
}

void ScreenState::reset() {
    isBackground = isBackground_UI = isCovered = isPWFmode = false;
    _screen.clear();
    _lastInGame = 0;
}

}  // namespace tilvora
