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
    /// Somebody may have come, and the line be dead: another room is offered when the server says that nobody has.
    void onAloneForLong();

    LogicManager& _logic;
    bool _isOfferDue = false;  // with the next view of the table
};

}  // namespace tilvora
