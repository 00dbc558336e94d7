#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Crypto.h"
#include "base/Network.h"
#include "localserver/game/GameChannel.h"
#include "localserver/game/Ledger.h"
#include "localserver/game/RoomDoor.h"
#include "localserver/game/Sessions.h"
#include "localserver/game/Tables.h"

namespace tilvora::localserver {

class Accounts;
class Rooms;

/// A player of the house. Clients ask for robots by the memberships that their Config.xml names.
struct HouseRobot {
    std::string membership, name;
};
const std::vector<HouseRobot>& houseRobots();

struct GameSettings {
    RsaKeyPair key;
    HouseRules rules;
    std::vector<HouseRobot> robots;
    std::function<void(const std::string&)> console;  // hears who does what, without anybody's secrets
};

/// The server that the game channel talks to. It finds the session and the table of each message, and answers every
/// refusal; behind it stand the sessions, the door to the rooms, the tables and the ledger.
///
///     GameServer games(accounts, rooms, settings);
///     auto port = Network::current().listen(0, games.server());
class GameServer final : public Owner, public ChannelListener, public TableHost {
public:
    GameServer(Accounts& accounts, Rooms& rooms, GameSettings settings);

    /// For any number of ports, which may let nobody in after this object's end.
    Server server();

    /// Also those who have closed the game: for some minutes they find theirs as it is, and then they have left it.
    bool isAnybodyPlaying() const { return _tables.isAnyGameRunning(); }

    // What a test wants to happen to the next message of that name.
    void refuseNext(std::string_view methodName, int code) { _mishaps.push_back({std::string(methodName), code}); }
    void ignoreNext(std::string_view methodName) { _mishaps.push_back({std::string(methodName), IGNORE}); }
    /// The connection breaks before it is answered.
    void dropAt(std::string_view methodName) { _mishaps.push_back({std::string(methodName), DROP}); }
    void forgetMishaps() { _mishaps.clear(); }
    /// The newest messages, as they came.
    const std::deque<MethodObject>& heard() const { return _heard; }
    int heardInAll() const { return _heardInAll; }

    void onMessage(GameChannel& channel, const MethodObject& message) override;
    void onClosed(GameChannel& channel) override { _sessions.onClosed(channel); }
    bool isInUse(const GameChannel& channel) const override { return _sessions.isAnyOn(channel); }

    void tellAll(int roomID, const std::function<ServerMessage(const std::string&)>& write) override;
    Terms onGameStarted(int roomID, const std::vector<std::string>& players, int robots) override;
    void onGameEnded(int roomID, const std::vector<std::string>& places) override;
    void onGameLeft(int roomID, const std::string& player) override;
    bool canPlay(int roomID, const std::string& playerID) override;
    void onRobotPlays(int roomID, const std::string& buyer) override;
    std::string robot(int number) override;
    bool isCompanyHere() override;
    void note(int roomID, const std::string& membership, const std::string& deed) override;

private:
    static constexpr int IGNORE = -1, DROP = -2;
    struct Mishap {
        std::string methodName;
        int code;
    };
    /// In no room there is no table: a client that thinks so is told to enter anew.
    enum class Needs { Session, Room };
    struct Answer {
        Refusal (GameServer::*give)(Session&, const MethodObject&);
        Needs needs = Needs::Room;
    };
    static const std::map<std::string_view, Answer>& answers();

    /// Does what a test has ordered for this message. False when it is to be answered as usual.
    bool playMishap(GameChannel& channel, const MethodObject& message);
    Refusal answerTo(GameChannel& channel, const MethodObject& message);
    Refusal login(GameChannel& channel, const MethodObject& message);
    Refusal joinRoom(Session& session, const MethodObject& message);
    Refusal tableView(Session& session, const MethodObject& message);
    Refusal joinTable(Session& session, const MethodObject& message);
    Refusal joinGame(Session& session, const MethodObject& message);
    Refusal leave(Session& session, const MethodObject& message);
    Refusal leaveRoom(Session& session, const MethodObject& message);
    Refusal logout(Session& session, const MethodObject& message);
    Refusal moveTile(Session& session, const MethodObject& message);
    Refusal getTile(Session& session, const MethodObject& message);
    Refusal meld(Session& session, const MethodObject& message);
    Refusal reshuffle(Session& session, const MethodObject& message);
    Refusal findNextTurn(Session& session, const MethodObject& message);
    Refusal publish(Session& session, const MethodObject& message);
    Refusal startRobot(Session& session, const MethodObject& message);
    Refusal changeAccess(Session& session, const MethodObject& message);
    Refusal sayYes(Session& session, const MethodObject& message);

    static void tell(const Session& session, const ServerMessage& message);
    GameTable& tableOf(const Session& session) { return _tables.at(session.roomID); }
    const RoomType& typeOf(int roomID) { return _tables.at(roomID).type(); }
    void end(const std::string& token);
    void endSilentSessions();

    Accounts& _accounts;
    Rooms& _rooms;
    GameSettings _settings;
    Sessions _sessions;
    Tables _tables;
    RoomDoor _door;
    Ledger _ledger;
    std::vector<Mishap> _mishaps;
    std::deque<MethodObject> _heard;
    int _heardInAll = 0;
};

}  // namespace tilvora::localserver
