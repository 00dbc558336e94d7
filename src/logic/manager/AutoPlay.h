#pragma once

#include <vector>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// The server plays for the player: for some minutes, or a single turn. It gives the messages, we send them back, one a
/// second, as if they were our own.
class AutoPlay : public Owner {
public:
    explicit AutoPlay(LogicManager& logic) : _logic(logic) {}

    enum class Mode { Off, Turns, SingleMove };
    void activateFindNextTurn(Mode mode);
    void findNextTurn();
    void handleFindNextTurn(const ServerMessage& reply);
    /// The player's turn is over: what was left to send is out of date, and a single turn is done.
    void onTurnEnded();
    void stopFindNextTurn();
    /// What is left to send is out of date. The mode goes on.
    void dropMessages();
    /// The player wants to play on, perhaps in the middle of a turn.
    void takeOver();
    bool isFindNextTurnMode() const { return _mode != Mode::Off; }

private:
    void sendNext();
    void onTimeOver();
    void endMode();
    void onTableView();

    LogicManager& _logic;
    Mode _mode = Mode::Off;
    std::vector<std::string> _messages;  // to send, the next one last
    double _playedAt = 0;                // when the last one went out in the running turn; 0: none has
};

}  // namespace tilvora
