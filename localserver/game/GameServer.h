#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Crypto.h"
#include "base/Network.h"
#include "localserver/game/GameChannel.h"
#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

class Accounts;
class Rooms;

/// The memberships of the robots, as the packaged configuration names them.
std::vector<std::string> houseRobots();

struct GameSettings {
    RsaKeyPair key;
    HouseRules rules;
    std::vector<std::string> robots;                  // memberships of the house's own players
    std::function<void(const std::string&)> console;  // hears a line for each message, without anybody's secrets
};

/// The server that the game channel talks to: sessions, rooms and their tables. A session outlives its connection, so a
/// player who comes back finds the game where it is.
///
///     GameServer games(accounts, rooms, settings);
///     auto port = Network::current().listen(0, games.server());
class GameServer final : public Owner, public ChannelListener, public TableHost {
public:
    GameServer(Accounts& accounts, Rooms& rooms, GameSettings settings);
    ~GameServer() override;

    /// For any number of ports, which end before this object does.
    Server server();

    // What a test wants to happen to the next message of that name.
    void refuseNext(std::string_view methodName, int code) { _mishaps.push_back({std::string(methodName), code}); }
    void ignoreNext(std::string_view methodName) { _mishaps.push_back({std::string(methodName), IGNORE}); }
    /// The connection breaks before it is answered.
    void dropAt(std::string_view methodName) { _mishaps.push_back({std::string(methodName), DROP}); }
    void forgetMishaps() { _mishaps.clear(); }
    /// The newest messages, as they came.
    const std::deque<MethodObject>& heard() const { return _heard; }

    void onMessage(GameChannel& channel, const MethodObject& message) override;
    void onClosed(GameChannel& channel) override;

    void tellAll(int roomID, const std::function<MethodObject(const std::string&)>& write) override;
    void onGameStarted(int roomID, const std::vector<std::string>& memberships) override;
    void onGameEnded(int roomID, const std::string& winner, const std::vector<std::string>& memberships) override;
    std::string robot(int number) override;

private:
    static constexpr int IGNORE = -1, DROP = -2;
    struct Mishap {
        std::string methodName;
        int code;
    };
    struct Session {
        std::string token, playerID, membership;
        GameChannel* channel = nullptr;
        int roomID = 0;
        bool isLooking = false;  // has asked for a view of the room: from then on it hears what happens there
    };
    using Answer = void (GameServer::*)(Session&, const MethodObject&);
    struct Kind;
    static const std::map<std::string_view, Answer>& answers();

    bool hasMishap(GameChannel& channel, const MethodObject& message);
    void login(GameChannel& channel, const MethodObject& message);
    void joinRoom(Session& session, const MethodObject& message);
    void tableView(Session& session, const MethodObject& message);
    void joinTable(Session& session, const MethodObject& message);
    void joinGame(Session& session, const MethodObject& message);
    void leaveGame(Session& session, const MethodObject& message);
    void leaveTable(Session& session, const MethodObject& message);
    void leaveRoom(Session& session, const MethodObject& message);
    void logout(Session& session, const MethodObject& message);
    void moveTile(Session& session, const MethodObject& message);
    void getTile(Session& session, const MethodObject& message);
    void meld(Session& session, const MethodObject& message);
    void reshuffle(Session& session, const MethodObject& message);
    void findNextTurn(Session& session, const MethodObject& message);
    void publish(Session& session, const MethodObject& message);
    void startRobot(Session& session, const MethodObject& message);
    void changeAccess(Session& session, const MethodObject& message);
    void sayYes(Session& session, const MethodObject& message);

    void tell(Session& session, const MethodObject& message);
    static void refuse(GameChannel* channel, std::string_view methodName, int code);
    GameTable& tableOf(int roomID);
    int chooseRoom(const Session& session, const MethodObject& wish);
    void charge(const std::string& membership, int coins, bool hasWon = false, bool hasPlayed = false);

    Accounts& _accounts;
    Rooms& _rooms;
    GameSettings _settings;
    std::map<std::string, Session> _sessions;  // by token
    std::map<int, std::unique_ptr<GameTable>> _tables;
    std::vector<Mishap> _mishaps;
    std::deque<MethodObject> _heard;
};

}  // namespace tilvora::localserver
