#pragma once

#include <set>
#include <string>

#include "base/Single.h"
#include "base/Socket.h"
#include "framework/protocol/FrameReader.h"
#include "logic/channel/NextServer.h"
#include "logic/channel/TCPEvent.h"

namespace tilvora {

class ChannelSupervisor;

/// The one connection to the current game router: texts out, texts in. A connection that fails or is closed is made
/// again, see `nextServer`. A device without any network waits for one first; in the background nothing is tried.
class TCPConnector : public Owner, public EventSource, public Single<TCPConnector> {
public:
    TCPConnector();

    struct Settings {
        int autoReconnectSeconds = 5;  // an answer to a request or a handshake takes at most this long; 0 is for ever
        int connectSeconds = 8;        // below 0 the system's own limit holds
        int originalEnvMAXconAttempts = 2;  // failures tolerated before the environment is changed
    };
    /// Called once a run, when the configuration is known.
    void init(const std::string& address, int port, const Settings& settings, ChannelSupervisor* supervisor);
    /// Sets where the next connect goes; a connection that stands is left alone.
    void changeRouter(const std::string& address, int port);

    /// Connects for that purpose. What has failed before does not count any more.
    void connect(Way way);
    /// Replaces the connection. In the background it does nothing, except for a goodbye.
    void reconnect();
    /// Like reconnect, but after a pause: the address has just failed.
    void reconnectSoon();
    /// The router has answered: what the connection was made for is reached.
    void settle();
    /// Closes the connection, without an event, and calls off later tries.
    void disconnect();
    /// Something has come that can't be understood: acts as if the other side had closed.
    void breakOff();
    /// The router takes no key of ours: like breakOff, but never tries the same one again before the others.
    void leaveRouter();

    enum class Session { Keep, Restart };
    enum class Answer { NotAwaited, Awaited, AwaitedLonger };
    /// Sends one text; without a connection it is dropped. `Restart` begins the idle time anew.
    void sendMessage(const std::string& text, Session session = Session::Restart, Answer answer = Answer::NotAwaited);

    /// How long a session may be idle; the warning comes 2 minutes before that.
    void setSessionTime(int minutes);
    /// The warning has come, and nothing has begun the idle time anew since.
    bool isIdle() const;
    bool isConnected() const { return _socket.isConnected(); }
    bool isAnswerAwaited() const;

    void connectAgain();
    void onSessionTimeout();
    void onNoAnswer();

private:
    void onConnected();
    void onData(std::string_view bytes);
    void readFrames();
    void onClosed();

    void cancelConnects();
    void awaitAnswer(Answer answer = Answer::Awaited);
    void tryNext();
    void changeServer(NextServer next);
    void forgetFailures();
    bool isResting() const;

    Socket _socket;
    FrameReader _frames;
    std::string _address;
    int _port = 0;
    Settings _settings;
    ChannelSupervisor* _supervisor = nullptr;

    double _sessionSeconds = 60;
    Way _way = Way::ToRoom;
    int _failures = 0;              // in a row
    double _failedAt = 0;           // when the first of them came
    double _triedAt = 0;            // when the last connect began
    std::set<std::string> _failed;  // the addresses that have failed in this round
    bool _wasConnected = false;
};

}  // namespace tilvora
