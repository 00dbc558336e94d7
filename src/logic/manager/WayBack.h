#pragma once

#include <optional>
#include <set>
#include <string>

#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Back to a game that the player has left open. A login lists their sessions, of which some may only wait at a table,
/// so that table is asked first: a session without a game is ended, and the player logs in again.
class WayBack {
public:
    explicit WayBack(LogicManager& logic) : _logic(logic) {}

    struct OpenGame {
        std::string token, roomID;
        bool wasLeft = false;  // by the player, who could not know that it had begun
    };
    /// The first of the sessions in a room that the player has not left.
    std::optional<OpenGame> openGameOf(const ServerMessage::Session& session);
    void askForGame(const OpenGame& open);
    /// Goes on with an open game, by the token that it was played with.
    void goBackTo(const OpenGame& open);

    /// The next state of a table is the answer to a question of this way, or concerns a room that the player leaves.
    bool isAnswerAwaited() const;
    /// The table's state, or its refusal.
    void onAnswer(const ServerMessage& view);
    /// A new connection, or another way into a room: a game may have begun where none ran.
    void forgetQuestion() {
        _asked.reset();
        _ended.clear();
    }

private:
    LogicManager& _logic;
    std::optional<OpenGame> _asked;  // whether a game runs there
    std::set<std::string> _ended;    // on this way, without a game; a server may go on listing them
};

}  // namespace tilvora
