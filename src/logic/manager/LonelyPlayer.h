#pragma once

#include "base/Owner.h"

namespace tilvora {

class LogicManager;

/// A player who sits alone without a game is offered another room after a while; in the practice room, robots join.
class LonelyPlayer : public Owner {
public:
    explicit LonelyPlayer(LogicManager& logic) : _logic(logic) {}

    void checkLonelyPlayer();
    void addPracticeRobots();

private:
    void onAloneForLong();

    LogicManager& _logic;
};

}  // namespace tilvora
