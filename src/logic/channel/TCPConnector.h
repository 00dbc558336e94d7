#pragma once

#include <string>

#include "base/Single.h"
#include "base/Socket.h"
#include "framework/protocol/FrameReader.h"
#include "logic/channel/TCPEvent.h"

namespace tilvora {

class ChannelSupervisor;

/// The one connection to the current game router: texts out, texts in, and what happens after a close.
/// On a new way into a room a close moves on to the next router or environment. Once a router has accepted a key it
/// connects again, after 2 s and then every 5 s, in turn to the same router and to another one, and gives up after half
/// a minute. A device without any network waits for one first.
class TCPConnector : public Owner, public EventSource, public Single<TCPConnector> {
public:
    static constexpr int FAIL_OVER_IS_OVER = -1;

    TCPConnector();

    struct Settings {
        int autoReconnectSeconds = 5;  // an answer to a request or a handshake takes at most this long; 0 is for ever
        int connectSeconds = 8;        // below 0 the system's own limit holds
        int originalEnvMAXconAttempts = 2;  // closes tolerated before the environment is changed
    };
    /// Called once a run, when the configuration is known.
    void init(const std::string& address, int port, const Settings& settings, ChannelSupervisor* supervisor);
    /// Sets where the next connect goes; a connection that stands is left alone.
    void changeRouter(const std::string& address, int port);

    enum class Purpose { EnterRoom, Probe };
    /// Replaces the connection; a probe needs no art of the game screen. Does nothing in the background.
    void connect(Purpose purpose = Purpose::EnterRoom);
    /// After a pause, to an address that has just failed.
    void connectSoon();
    /// Raises no event. A connect that was to come later does not come.
    void disconnect();
    /// What came cannot be understood: as if the other side had closed.
    void breakOff();

    enum class Session { Keep, Restart };
    enum class Answer { NotAwaited, Awaited };
    /// One text; dropped without a connection.
    void sendMessage(const std::string& text, Session session = Session::Restart, Answer answer = Answer::NotAwaited);

    /// How long a session may be idle; the warning comes 2 minutes before that.
    void setSessionTime(int minutes);
    void setOriginalEnvMAXconAttempts(int limit);
    bool isConnected() const { return _socket.isConnected(); }

    void connectAgain();
    void onSessionTimeout();
    void onNoAnswer();

private:
    void onConnected();
    void onData(std::string_view bytes);
    void readFrames();
    void onClosed();

    void cancelConnects();
    void awaitAnswer();
    void decideAfterClose();

    Socket _socket;
    FrameReader _frames;
    std::string _address;
    int _port = 0;
    Settings _settings;
    ChannelSupervisor* _supervisor = nullptr;

    double _sessionSeconds = 60;
    int _attempts = 0;             // since a server has last spoken, or the last wish for no connection
    double _closedAt = 0;          // when the connection before them ended
    double _triedAt = 0;           // when the last of them began
    int _closesInEnvironment = 0;  // before the first accepted key
    bool _wasConnected = false;
};

}  // namespace tilvora
