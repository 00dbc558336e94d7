#pragma once

#include <optional>
#include <string>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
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
    /// The player looks at something else before the game is shown. A game that runs is found open again.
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
    struct OpenGame {
        std::string token, roomID;
        bool wasLeft = false;  // by the player, who could not know that it had begun
    };
    /// The first of the open games that the player has not left. The others run out by themselves.
    std::optional<OpenGame> openGameOf(const ServerMessage::Session& session);

    /// Asks for the next room, see `NextRoom`.
    void joinRoom();
    void handleJoinRoom(const ServerMessage& reply);

    void getTableView();
    /// The way in is done: the game screen comes, and the table's state for it.
    void showGame();
    /// The first view of an entry chooses a seat; the others only show.
    void handleTableView(const ServerMessage& reply);
    void handleViewRefused();
    void expectFirstTableView();
    /// False when the player has moved tiles since the view was asked for: it does not know of them.
    bool onTableViewCame();
    void onTilesMoved() { _outdatedViews = _viewsUnderWay; }
    bool isFirstViewAwaited() const { return _isFirstView; }

private:
    struct Gate;
    /// True when the player has been turned back there.
    bool turnBackUnlessReady(const Gate& gate);
    /// Begins another way into a room. What was wished for the one before ends.
    void begin(const NextRoom& next);
    /// Goes on with an open game, by the token that it was played with.
    void goBackTo(const OpenGame& open);
    /// With a new session, which has no seat yet.
    void joinNewRoom();
    /// The table went with the session before this one: back to its room, unless a game may have been lost there.
    void onTableLost();
    void askForRules();
    void handleInitialGameState(const ServerMessage& reply);
    void onNoTableView();
    /// The oldest request for a view has its answer, which is false when tiles have moved since.
    bool endRequest();
    void onLowSkill();

    LogicManager& _logic;
    bool _isFirstView = true;
    int _gtvRetries = 0;  // requests since the last view
    int _viewsUnderWay = 0, _outdatedViews = 0;
    int _clientIDScale = -1000;  // messages are numbered by the thousand, one for each login
};

}  // namespace tilvora
