#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Leads players back into a game that was still running when the program ended, or when they logged out. After the
/// next login it asks the game server whether one is open; home waits meanwhile. Every way home ends this; after an
/// absence it begins anew.
class OpenSessionProbe : public Owner {
public:
    static constexpr double TIME_LIMIT = 17;  // seconds; a router that says nothing takes 12, and the next one answers

    explicit OpenSessionProbe(LogicManager& logic) : _logic(logic) {}

    void checkOpenGamingSession();
    void handleGamingSessionsCheck(const ServerMessage& reply);
    /// The open game has been found: the way into its room begins.
    void leadBack();
    void onGamingCheckComplete();
    /// Without an answer home opens all the same, and the player reads how to return to a game that runs on.
    void onNoAnswer();
    /// The game is shown, or the player goes home.
    void cancel();
    /// The game goes to the background. True when there was something to interrupt; then the return begins it anew.
    bool interrupt();
    bool wasInterrupted() const { return _stage == Stage::Interrupted; }

    /// The connection serves only this question.
    bool isRunning() const { return _stage == Stage::Asking; }
    /// The start waits for the answer, or leads back into the game.
    bool isUnderWay() const { return _stage != Stage::None; }
    /// The room of the last session that may have an open game, "-1" when none was listed.
    const std::string& openSessionRoomId() const { return _openSessionRoomId; }

private:
    enum class Stage { None, Asking, LeadingBack, Interrupted };

    LogicManager& _logic;
    Stage _stage = Stage::None;
    std::string _openSessionRoomId = "-1";
};

}  // namespace tilvora
