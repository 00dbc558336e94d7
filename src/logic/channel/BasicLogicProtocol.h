#pragma once

#include <memory>
#include <string>

#include "base/Single.h"
#include "framework/protocol/CryptoSymetricProvider.h"
#include "framework/protocol/Encrypt.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/channel/ChannelSettings.h"

namespace tilvora {

class ChannelSupervisor;

/// Speaks with the game server over the connection of `TCPConnector`: agrees on a fresh key after every connect,
/// encrypts and decrypts the messages, notices missing answers, and tells the logic manager by `ProtocolEvent`s.
/// `LogicProtocol` adds the requests of the tile game.
class BasicLogicProtocol : public Owner, public EventSource, public Single<BasicLogicProtocol> {
public:
    static constexpr int MAXIMUM_ATTEMPTS = 3;

    virtual ~BasicLogicProtocol() = default;

    /// Called once a run, when the configuration is known.
    void init(const ChannelSettings& settings, ChannelSupervisor* supervisor);

    /// Connects for a new way into a room, or back into a game that still runs.
    void connect();
    /// Makes a new connection to the current address.
    void initiateReconnect();
    /// Like initiateReconnect, but after a pause: the address has just failed.
    void reconnectSoon();
    void changeRouter(const std::string& address, int port);
    /// Closes the connection. Nothing is sent until the next one has agreed on a key.
    void disconnect();
    bool isConnected() const;
    /// False while a connection is being made: what is sent then gets lost.
    bool canSend() const { return isConnected() && !_isSendBlocked; }
    /// Nothing has come since a request or a new connection, and there is still time for it.
    bool isAnswerAwaited() const;

    void setSessionTimeout(int minutes);
    /// SESSION_TIMEOUT was sent, and the player has said nothing since.
    bool isIdle() const;
    /// The server's next message is due within that time, else the connection is made anew. 0 waits for none.
    void setFeedbackCount(int seconds = 8);
    /// Asks the router to compress; it answers when it does.
    void setCommpressionMode();

    /// A message is dropped, not kept, when there is no connection that has agreed on a key.
    void sendMessage(const MethodObject& method);
    /// A ready-made text, such as the server gives for playing automatically.
    void sendStringMessage(const std::string& text);

    bool isCompressionMode = false;
    bool reconnectFlag = false;  // the end of a handshake is told as RECONNECTED
    /// On iOS the player's turn has come while they were in the background. Messages of the game are dropped until they
    /// come back and the client asks for the whole state of the table.
    bool ignoreGamingMessages = false;

    // Requests that any game needs. Each names the session by its token; the logic manager decides when.
    void login(const std::string& membershipID, const std::string& userMD5);
    void logout(const std::string& token);
    struct RoomWish {
        std::string roomID, followedMember, roomLastUpdate, categoryID;
        int forcedFromSkill = 0;  // the category's lowest skill, for the one-on-one room
    };
    void joinRoom(const std::string& token, const RoomWish& wish);
    void getTableView(const std::string& token);
    void leaveRoom(const std::string& token);
    void joinGame(const std::string& token);
    void leaveGame(const std::string& token);
    void joinTable(const std::string& token, const std::string& seat);
    void leaveTable(const std::string& token);
    void changeRoomAccessPermission(const std::string& token, int permission);
    void findNextTurn(const std::string& token);
    void sendAGift(const std::string& token, int product, const std::string& receiver);
    void publishToClientsMessage(const std::string& token, const std::vector<MethodParam>& pairs);
    void keepAlive(const std::string& token);
    /// Like keepAlive, but only tests the connection: it doesn't put off the question whether the player is still
    /// there.
    void checkConnection(const std::string& token);
    void seatDownRobot(const std::string& token, const std::string& member, const std::string& room,
                       const std::string& seat, const std::string& level = "1");

    void onNoFeedback();

protected:
    BasicLogicProtocol();

    /// A request whose first parameter is the game token.
    void ask(std::string_view methodName, const std::string& token, std::vector<MethodParam> more = {});

private:
    void onConnection(TCPEvent&);
    void onReconnection(TCPEvent&);
    void onText(TCPEvent& event);
    void onClosed(TCPEvent&);
    void onFailed(TCPEvent&);
    void onSessionTimeout(TCPEvent&);

    void startInteraction();
    void askForKey();
    void offerKey(const std::string& keyText);
    void keyAnswered(const std::string& answer);
    void handshakeComplete();
    void failHandshake();
    void readMessage(const std::string& frame);
    void handleRouterError(const std::string& text);
    void raiseError(std::string_view methodName);
    std::string envelope(const std::string& text) const;
    bool canEnvelope() const { return !_settings.encryptMode || _cipher; }

    ChannelSettings _settings;
    ChannelSupervisor* _supervisor = nullptr;
    Encrypt::Handshake _handshake = Encrypt::HANDSHAKE_STARTED;
    std::unique_ptr<CryptoSymetricProvider> _cipher;
    char _frameKind = Encrypt::ROUTE;
    bool _isReadingMessages = false;  // else frames belong to the handshake
    bool _isSendBlocked = false;
    int _attempts = 0;    // key exchanges tried again on this connection
    int _unanswered = 0;  // waits that ended without a message since the last one
};

}  // namespace tilvora
