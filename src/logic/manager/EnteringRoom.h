#pragma once

#include <optional>
#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
#include "logic/manager/WayBack.h"
#include "logic/model/Room.h"

namespace tilvora {

class LogicManager;

/// The way in: login, the room, its rules and the table's state; `Seating` goes on from there. Each step is the answer
/// to the one before. None is taken without the game screen's art.
class EnteringRoom : public Owner {
public:
    static constexpr int VIEW_RETRIES = 4;

    explicit EnteringRoom(LogicManager& logic) : _logic(logic) {}

    /// The way from home into a room. Category 0 or 1 is any ordinary one.
    void goToRoom(unsigned category, int roomID = -1);
    /// The way from one room into another.
    void changeRoom(unsigned category);
    /// The way ends here, wherever it has got to, with all that was begun and wished for it.
    void giveUp();
    /// The game screen is not shown yet, and the game goes to the background. A game that runs is found open again.
    void breakOff();

    /// The rules of the room are here: its table comes next.
    void goOnToTable();

    void login();
    /// After a lost connection: back into the game that runs, without a new login.
    void resumeGame();
    /// Logs in once more on a connection that has seen a login.
    void loginAnew();
    /// The server has replaced the session: the player enters the same room with the new one.
    void goOnWith(const std::string& token);
    void handleLogin(const ServerMessage& reply);

    /// Asks for the next room, see `NextRoom`.
    void joinRoom();
    void handleJoinRoom(const ServerMessage& reply);

    void getTableView();
    /// The way in is done: the game screen comes, and the table's state for it.
    void showGame();
    /// The state of a table goes to `Goodbye` or `WayBack` when one of them awaits it. Otherwise the first one after an
    /// entry opens the game screen, and later ones renew it.
    void handleTableView(const ServerMessage& reply);
    void handleViewRefused(const ServerMessage& reply);
    void expectFirstTableView();
    /// Much may have happened there since the player looked away: its next state counts as the first one again.
    void outdateTable() { _isFirstView = true; }
    /// The state of the table has come. False when the player has moved tiles since it was asked for, which it lacks.
    bool onTableViewCame();
    void onTilesMoved() { _outdatedViews = _viewsUnderWay; }
    bool isFirstViewAwaited() const { return _isFirstView; }

private:
    struct Gate;
    /// True when the player has been turned back there.
    bool turnBackUnlessReady(const Gate& gate);
    /// Begins another way into a room. What was wished for the one before ends.
    void begin(const NextRoom& next);
    /// The player is logged in: into the room that they wish for, back to what they have left open, or home.
    void takeWay(const std::optional<WayBack::OpenGame>& open);
    /// Enters the next room with a new session, which has no seat yet.
    void joinNewRoom();
    /// The last session has ended, and with it the player's seat: back to that room, unless a game may have been lost
    /// there.
    void onTableLost();
    void askForRules();
    void handleInitialGameState(const ServerMessage& reply);
    void onNoTableView();
    /// The oldest request for the table's state is over. False when tiles have moved since it was sent.
    bool endRequest();
    void onLowSkill();

    LogicManager& _logic;
    std::string _tableToken;  // of the session that has last come to a table
    bool _isFirstView = true;
    int _gtvRetries = 0;  // requests since the last state of a table
    int _viewsUnderWay = 0, _outdatedViews = 0;
    int _clientIDScale = -1000;  // messages are numbered, and each login begins another thousand
};

}  // namespace tilvora
