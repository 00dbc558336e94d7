#pragma once

#include "base/Owner.h"
#include "framework/protocol/MethodObject.h"

namespace tilvora {

class LogicManager;

/// The two messages that set a table from scratch: its whole state, with the moves of the running turn played again on
/// top of it, and the start of a game.
class TableSnapshots : public Owner {
public:
    explicit TableSnapshots(LogicManager& logic) : _logic(logic) {}

    void handleGetTableView(const MethodObject& reply);
    void handleStartGame(const MethodObject& message);

private:
    void updateSeats(const MethodObject& reply);
    void replayMoves(const std::string& moves);
    void findPlace(const MethodObject& reply);
    void offerOtherRoom();
    void checkFutureSkill();

    LogicManager& _logic;
};

}  // namespace tilvora
