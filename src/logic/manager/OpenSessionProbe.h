#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// A player who left in the middle of a game finds it again at the next start: we log in to see whether one is open.
class OpenSessionProbe : public Owner {
public:
    static constexpr double TIME_LIMIT = 12;  // seconds; the start does not wait longer

    explicit OpenSessionProbe(LogicManager& logic) : _logic(logic) {}

    void checkOpenGamingSession();
    void handleGamingSessionsCheck(const ServerMessage& reply);
    void onGamingCheckComplete();
    void cancel();
    bool isRunning() const { return _isRunning; }
    /// It has run, or need not.
    bool isDone = false;
    /// Of the game that was found, "-1" when there is none.
    const std::string& openSessionRoomId() const { return _openSessionRoomId; }

private:
    LogicManager& _logic;
    bool _isRunning = false;
    std::string _openSessionRoomId = "-1";
};

}  // namespace tilvora
