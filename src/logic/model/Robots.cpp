/*
 * Builds the list of robots from the configured memberships and marks which of them have joined. A
 * new list starts with nobody joined, so note() has to follow it.
 */
#include "logic/model/Robots.h"

#include "framework/resources/BasicResourceManager.h"
#include "logic/model/GameModel.h"
#include "logic/model/GameModelEvent.h"

namespace tilvora {

void Robots::initRobotsList() {
    constexpr const char* NAMES[] = {"Nova", "Pixel"};
    constexpr int SKILL = 4;
    _robots.clear();
    size_t number = 0;
    for (const std::string& membership : BasicResourceManager::instance().configuration().robotsGUIList) {
        // The names take turns: the first robot is Nova, the second Pixel, the third Nova again.
        _robots[membership] = {.displayName = NAMES[number++ % std::size(NAMES)], .skill = SKILL};
    }
    if (!ScreenState::isBackground) _game.send(GameModelEvent::ROBOT_DETAILS);
}

void Robots::note(const std::string& membershipID, bool joined) {
    if (const auto robot = _robots.find(membershipID); robot != _robots.end()) robot->second.joined = joined;
}

}  // namespace tilvora
