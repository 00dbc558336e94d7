/*
 * Tracks the shown screen and the player's last presence in a game, which is held in memory and
 * stored per player. `retrieveLastInGamePresenceInTheLast()` has to name the player before
 * anything is marked, as it decides where marks are stored.
 */
#include "framework/ScreenState.h"

#include <cmath>
#include <cstdlib>
#include <utility>

#include "base/Calendar.h"

namespace tilvora {

void ScreenState::updateScreen(const std::string& screen) {
    _screen = screen;
    if (screen == SCREEN_HOME) isPWFmode = false;
}

void ScreenState::markLastInGamePresence() {
    constexpr int64_t OFTEN = 5000;  // ms; the disk need not hear of every message
    _lastGame.seenAt = wallClock();
    // Measured against the stored time, not the last mark: after a write at 0 ms, a mark at 3000
    // stays in memory and one at 6000 is written. `abs` lets a clock that was set back far enough
    // cause a write too.
    if (std::abs(_lastGame.seenAt - LastGame::of(_player).seenAt) >= OFTEN) _lastGame.keepFor(_player);
}

void ScreenState::resetLastInGamePresence() {
    _lastGame = {};
    if (LastGame::of(_player).seenAt != 0) _lastGame.keepFor(_player);
}

void ScreenState::retrieveLastInGamePresenceInTheLast(const std::string& player) {
    _player = player;
    _lastGame = LastGame::of(player);
}

bool ScreenState::wasLastInGamePresenceInTheLast(int seconds) {
    if (_lastGame.seenAt == 0) return false;
    // Rounded down, so 180.9 seconds still lie within 180.
    return std::floor(static_cast<double>(wallClock() - _lastGame.seenAt) / 1000) <= seconds;
}

void ScreenState::noteMeld(int gameID) {
    if (std::exchange(_lastGame.meldedIn, gameID) != gameID && _lastGame.seenAt != 0) _lastGame.keepFor(_player);
}

void ScreenState::reset() {
    isBackground = isBackground_UI = isCovered = isPWFmode = false;
    _screen.clear();
    _player.clear();
    _lastGame = {};
}

}  // namespace tilvora
