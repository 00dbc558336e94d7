#pragma once

#include "base/Owner.h"

namespace tilvora {

class LogicManager;

/// From the wish for a room until its game screen stands. A room that does not open within 21 s is given up.
class RoomWatch : public Owner {
public:
    explicit RoomWatch(LogicManager& logic) : _logic(logic) {}

    void watchForStuck();
    void notStuck();
    bool isOnTheWay() const;
    /// There is no way into the room that was wished for: the player goes or stays home, and reads that.
    void giveUpRoom(const char* reason);

private:
    void onStuckOnInitLoadingRoom();

    LogicManager& _logic;
};

}  // namespace tilvora
