#pragma once

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Out of the game, off the seat, out of the room: our own steps, and those of the others.
class Leaving : public Owner {
public:
    explicit Leaving(LogicManager& logic) : _logic(logic) {}

    void leaveGame();
    void leaveTable();
    /// The next room follows by itself: see GameModel::goToRoomId and EnteringRoom::goToVipID.
    void leaveRoom();

    void handleLeaveGame(const ServerMessage& reply);
    void handleLeaveTable(const ServerMessage& reply);
    void handleLeaveRoom(const ServerMessage& reply);

private:
    void enterNextRoom();
    void onThrownOut();

    LogicManager& _logic;
};

}  // namespace tilvora
