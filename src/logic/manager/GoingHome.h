#pragma once

#include "base/Callback.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Logout, and the way back to the home screen in three stages: the server hears of it, the game screen's art is given
/// up, home is shown.
class GoingHome : public Owner {
public:
    explicit GoingHome(LogicManager& logic) : _logic(logic) {}

    /// The server has yet to answer our logout, which takes 2 s at most. All other messages are dropped meanwhile.
    bool isGoingHome = false;
    void goingHome1();
    /// The player wants to go home. Whoever leaves a game loses it, so they are asked first. `agreed` is called when
    /// they go.
    void askToLeave(const Callback<>& agreed = {});
    /// Leaves without a question. A player who is sent home reads why there, in the window named by `reason`. A
    /// "tooltip" says the `words`.
    void backToLobby(const std::string& reason = "", const std::string& words = "");
    /// The player is on the way into a room again: calls off the way home.
    void cancel();
    void logout();
    void handleLogout(const ServerMessage& reply);

    /// Shows home, and asks for the player's profile and coins as they are by now. Players whose game runs on read that
    /// they can return to it.
    void showHome();

    void resetModels();
    void logoutAndReset();
    /// Resets the client without telling the server.
    void onlyReset();
    /// Closes the connection and shows home at once. A game that runs stays open: the next way into a room leads back
    /// to it, and so does the next start.
    void navigateToReferencePage();
    /// Like navigateToReferencePage; a player who sat at a table, or may have an open game, reads why.
    void loseConnection();
    /// Like navigateToReferencePage; the player reads that another of their devices goes on.
    void leaveToOtherDevice();
    /// Takes the player home, but gives up no game that runs.
    void goHomeAfterError();
    /// The player logs out: no game and no way home goes on behind the login.
    void leaveForGood();
    /// Everything begins anew after a lost network.
    void netReconnect();

private:
    /// Ends all that was begun for the room, the way there and the game.
    void endRoom();
    void awaitGoodbye(bool isAnswered);
    void leaveChannel();
    void goingHome2();
    void resetState();
    /// Cancels every way home and every reconnect.
    void stopAllRoads();

    LogicManager& _logic;
    // What is to be told at home.
    bool _isLossToTell = false;  // of the connection
    std::string _reason, _words;
};

}  // namespace tilvora
