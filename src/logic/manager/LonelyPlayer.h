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
    /// Somebody may have come on a connection that is dead: another room is offered only once the server has said that
    /// the player is still alone.
    void onAloneForLong();

    LogicManager& _logic;
    bool _isOfferDue = false;  // with the next state of the table
};

}  // namespace tilvora
