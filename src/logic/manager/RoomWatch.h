#pragma once

#include "base/Owner.h"

namespace tilvora {

class LogicManager;

/// Watches the way into a room, from the player's wish until the game screen is shown. A room that does not open within
/// 21 s is given up; once its rules are known, the table has the same time.
class RoomWatch : public Owner {
public:
    explicit RoomWatch(LogicManager& logic) : _logic(logic) {}

    void watchForStuck();
    void notStuck();
    bool isOnTheWay() const;
    /// No way leads into the room that the player has chosen: they go or stay home, and read why.
    void giveUpRoom(const char* reason);

private:
    void onStuckOnInitLoadingRoom();

    LogicManager& _logic;
};

}  // namespace tilvora
