#include "logic/channel/TCPConnector.h"

#include <algorithm>

#include "base/Reachability.h"
#include "base/Time.h"
#include "framework/ScreenState.h"
#include "logic/channel/ChannelSupervisor.h"

namespace tilvora {

namespace {
constexpr double SYSTEM_LIMIT = 120;  // what systems wait for a connection unless told
constexpr double FIRST_PAUSE = 2, PAUSE = 5;
constexpr double LONGEST_OUTAGE = 30;  // seconds; a lift or a tunnel costs no game
constexpr int FRAMES_A_TURN = 200;     // more at once is a fault or an attack; the game goes on between them
}  // namespace

TCPConnector::TCPConnector()
    : Single("TCPConnector"),
      _socket(this, {.connected = &TCPConnector::onConnected,
                     .data = &TCPConnector::onData,
                     .closed = &TCPConnector::onClosed,
                     .failed = &TCPConnector::onClosed}) {}

void TCPConnector::init(const std::string& address, int port, const Settings& settings, ChannelSupervisor* supervisor) {
    changeRouter(address, port);
    _settings = settings;
    _supervisor = supervisor;
}

void TCPConnector::changeRouter(const std::string& address, int port) {
    _address = address;
    _port = port;
}

void TCPConnector::connect(Purpose purpose) {
    cancelConnects();
    if (!_supervisor || ScreenState::isBG()) return;  // before `init` there is no address
    if (purpose == Purpose::EnterRoom && !_supervisor->admitToRoom()) return;
    _frames.clear();
    _triedAt = time().now();
    const double limit = _settings.connectSeconds > 0 ? _settings.connectSeconds : SYSTEM_LIMIT;
    _socket.connect(_address, static_cast<uint16_t>(_port), limit);
    time().cancel(this, &TCPConnector::onNoAnswer);
    awaitAnswer();
}

void TCPConnector::connectSoon() {
    cancelConnects();
    time().after(FIRST_PAUSE, this, &TCPConnector::connect, Purpose::EnterRoom);
}

void TCPConnector::cancelConnects() {
    time().cancel(this, &TCPConnector::connectAgain);
    time().cancel(this, &TCPConnector::connect);
}

void TCPConnector::connectAgain() {
    if (ScreenState::isBG()) return;
    // Without any network a try would tell nothing.
    const bool isTooEarly = !reachability().hasNetwork() && time().now() < _closedAt + LONGEST_OUTAGE;
    if (isTooEarly) return time().restart(1, this, &TCPConnector::connectAgain);
    // Tries that reach nobody are one reconnect together: the outage has an end of its own.
    if (_attempts > 1 || _supervisor->admitReconnect()) connect();
}

void TCPConnector::disconnect() {
    _socket.close();
    _frames.clear();
    _attempts = 0;
    cancelConnects();
    time().cancel(this, &TCPConnector::onSessionTimeout);
    time().cancel(this, &TCPConnector::onNoAnswer);
}

void TCPConnector::sendMessage(const std::string& text, Session session, Answer answer) {
    if (!isConnected()) return;
    _socket.write(frameOf(text));
    if (session == Session::Restart) time().restart(_sessionSeconds, this, &TCPConnector::onSessionTimeout);
    if (answer == Answer::Awaited) awaitAnswer();
}

void TCPConnector::awaitAnswer() {
    // Measured from the oldest request that nothing has answered.
    if (_settings.autoReconnectSeconds <= 0 || time().isArmed(this, &TCPConnector::onNoAnswer)) return;
    time().after(_settings.autoReconnectSeconds, this, &TCPConnector::onNoAnswer);
}

void TCPConnector::setSessionTime(int minutes) {
    constexpr int WARNING = 2;
    _sessionSeconds = minutes > WARNING ? (minutes - WARNING) * 60 : 60;
    time().restart(_sessionSeconds, this, &TCPConnector::onSessionTimeout);
}

void TCPConnector::onConnected() {
    const auto& type = _wasConnected ? TCPEvent::RECONNECTED : TCPEvent::CONNECTION_ESTABLISHED;
    _wasConnected = true;
    time().cancel(this, &TCPConnector::onNoAnswer);
    awaitAnswer();  // the handshake has its own full time
    send(type, {});
}

void TCPConnector::onData(std::string_view bytes) {
    _attempts = 0;  // a gate accepts connections also when nobody is behind it
    time().cancel(this, &TCPConnector::onNoAnswer);
    _frames.add(bytes);
    if (!time().isArmed(this, &TCPConnector::readFrames)) readFrames();
}

void TCPConnector::readFrames() {
    for (int count = 0; count < FRAMES_A_TURN; ++count) {
        std::optional<std::string> text = _frames.next();
        if (!text) return _frames.isBroken() ? breakOff() : void();
        send(TCPEvent::MESSAGE_RECIEVED, {std::move(*text)});
    }
    time().restart(0, this, &TCPConnector::readFrames);
}

void TCPConnector::breakOff() {
    _socket.close();
    onClosed();
}

void TCPConnector::onClosed() {
    _frames.clear();
    time().cancel(this, &TCPConnector::onNoAnswer);
    decideAfterClose();
    send(TCPEvent::CONNECTION_CLOSED, {});
}

void TCPConnector::setOriginalEnvMAXconAttempts(int limit) {
    _settings.originalEnvMAXconAttempts = limit;
    _closesInEnvironment = 0;
}

void TCPConnector::decideAfterClose() {
    const int limit = _settings.originalEnvMAXconAttempts;
    if (limit > FAIL_OVER_IS_OVER) {
        if (++_closesInEnvironment < limit) {
            _supervisor->switchToOtherRouter();
        } else {
            _closesInEnvironment = 0;
            _supervisor->switchToOtherEnv("ldd");
        }
        return;
    }
    if (_attempts == 0) _closedAt = time().now();
    const double end = _closedAt + LONGEST_OUTAGE;
    if (_attempts > 0 && _triedAt >= end) {
        _attempts = 0;  // the next wish for a connection has all of them again
        return send(TCPEvent::CONNECTION_FAILED, {});
    }
    const bool isOthersTurn = ++_attempts > 2 && _attempts % 2 == 1;
    if (isOthersTurn) return _supervisor->switchToOtherRouter();
    const double left = std::max(0.0, end - time().now());
    time().restart(std::min(_attempts == 1 ? FIRST_PAUSE : PAUSE, left), this, &TCPConnector::connectAgain);
}

void TCPConnector::onSessionTimeout() {
    send(TCPEvent::SESSION_TIMEOUT, {});
}

void TCPConnector::onNoAnswer() {
    _supervisor->initiateReconnect();
}

}  // namespace tilvora
