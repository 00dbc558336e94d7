#include "logic/channel/TCPConnector.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Reachability.h"
#include "base/Time.h"
#include "framework/ScreenState.h"
#include "logic/channel/ChannelSupervisor.h"

namespace tilvora {

namespace {
constexpr double SYSTEM_LIMIT = 120;          // seconds that systems wait for a connection unless told
constexpr double FIRST_PAUSE = 2, PAUSE = 5;  // seconds between two rounds of tries
constexpr int FRAMES_A_TURN = 200;            // more at once is a fault or an attack; the game goes on between them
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

void TCPConnector::connect(Way way) {
    _way = way;
    forgetFailures();
    reconnect();
}

/// In the background the player needs no table. Only a goodbye can't wait for their return.
bool TCPConnector::isResting() const {
    return ScreenState::isBG() && _way != Way::ForGoodbye;
}

void TCPConnector::settle() {
    _way = Way::InSession;
    forgetFailures();
}

void TCPConnector::forgetFailures() {
    _failures = 0;
    _failed.clear();
}

void TCPConnector::reconnect() {
    cancelConnects();
    if (!_supervisor || isResting()) return;  // before `init` there is no address
    if (!_supervisor->admitToRoom()) return;
    _frames.clear();
    _triedAt = time().now();
    const double limit = _settings.connectSeconds > 0 ? _settings.connectSeconds : SYSTEM_LIMIT;
    _socket.connect(_address, static_cast<uint16_t>(_port), limit);
    time().cancel(this, &TCPConnector::onNoAnswer);
    awaitAnswer();
}

void TCPConnector::reconnectSoon() {
    cancelConnects();
    time().after(FIRST_PAUSE, this, &TCPConnector::reconnect);
}

void TCPConnector::cancelConnects() {
    time().cancel(this, &TCPConnector::connectAgain);
    time().cancel(this, &TCPConnector::reconnect);
}

void TCPConnector::connectAgain() {
    if (isResting()) return forgetFailures();
    // Without any network a try would tell nothing.
    const bool isTooEarly = !reachability().hasNetwork() && time().now() < _failedAt + longestOutage(_way);
    if (isTooEarly) return time().restart(1, this, &TCPConnector::connectAgain);
    // A row of tries that reach no server counts as one reconnect: `longestOutage` ends it.
    const bool isReconnect = _way == Way::InSession && _failures == 1;
    if (!isReconnect || _supervisor->admitReconnect()) reconnect();
}

void TCPConnector::disconnect() {
    _socket.close();
    _frames.clear();
    forgetFailures();
    cancelConnects();
    time().cancel(this, &TCPConnector::onSessionTimeout);
    time().cancel(this, &TCPConnector::onNoAnswer);
}

void TCPConnector::sendMessage(const std::string& text, Session session, Answer answer) {
    if (!isConnected()) return;
    _socket.write(frameOf(text));
    if (session == Session::Restart) time().restart(_sessionSeconds, this, &TCPConnector::onSessionTimeout);
    if (answer != Answer::NotAwaited) awaitAnswer(answer);
}

void TCPConnector::awaitAnswer(Answer answer) {
    constexpr int LONGER = 3;  // seconds; whoever waits for a room still gets in when its first request was lost
    // Measured from the oldest request that nothing has answered.
    if (_settings.autoReconnectSeconds <= 0 || time().isArmed(this, &TCPConnector::onNoAnswer)) return;
    const int longer = answer == Answer::AwaitedLonger ? LONGER : 0;
    time().after(_settings.autoReconnectSeconds + longer, this, &TCPConnector::onNoAnswer);
}

bool TCPConnector::isAnswerAwaited() const {
    return time().isArmed(this, &TCPConnector::onNoAnswer);
}

void TCPConnector::setSessionTime(int minutes) {
    constexpr int WARNING = 2;
    _sessionSeconds = minutes > WARNING ? (minutes - WARNING) * 60 : 60;
    time().restart(_sessionSeconds, this, &TCPConnector::onSessionTimeout);
}

bool TCPConnector::isIdle() const {
    return !time().isArmed(this, &TCPConnector::onSessionTimeout);
}

void TCPConnector::onConnected() {
    const auto& type = _wasConnected ? TCPEvent::RECONNECTED : TCPEvent::CONNECTION_ESTABLISHED;
    _wasConnected = true;
    time().cancel(this, &TCPConnector::onNoAnswer);
    awaitAnswer();  // the handshake has its own full time
    send(type, {});
}

void TCPConnector::onData(std::string_view bytes) {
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

void TCPConnector::leaveRouter() {
    if (_way == Way::InSession && _failures == 0) {
        _failures = 1;  // only a line that broke leads back to the same router
        _failedAt = time().now();
    }
    breakOff();
}

void TCPConnector::breakOff() {
    _socket.close();
    onClosed();
}

void TCPConnector::onClosed() {
    _frames.clear();
    time().cancel(this, &TCPConnector::onNoAnswer);
    tryNext();
    send(TCPEvent::CONNECTION_CLOSED, {});
}

void TCPConnector::tryNext() {
    if (isResting()) return forgetFailures();
    const double now = time().now();
    if (_failures++ == 0) _failedAt = now;
    const NextServer next = nextServer(_way, _failures, _triedAt - _failedAt, _settings.originalEnvMAXconAttempts);
    if (next == NextServer::None) {
        forgetFailures();  // the next wish for a connection has all tries again
        return send(TCPEvent::CONNECTION_FAILED, {});
    }
    _failed.insert(_address);
    if (next != NextServer::Same && reachability().hasNetwork()) changeServer(next);
    if (!_failed.contains(_address)) return time().restart(0, this, &TCPConnector::connectAgain);
    _failed.clear();
    if (_way == Way::ForGoodbye && reachability().hasNetwork()) return;  // it begins anew by itself
    const double pause = now < _failedAt + FIRST_PAUSE ? FIRST_PAUSE : PAUSE;
    const double left = std::max(0.0, _failedAt + longestOutage(_way) - now) + 0.01;  // surely the last try then
    time().restart(std::min(pause, left), this, &TCPConnector::connectAgain);
}

void TCPConnector::changeServer(NextServer next) {
    _supervisor->changeServer(next);
    const int tries = _settings.originalEnvMAXconAttempts;
    const bool wasLast = next == NextServer::OtherRouter && _failed.contains(_address);
    if (!wasLast || !mayLeaveEnvironment(_way, tries)) return;
    _supervisor->changeServer(NextServer::OtherEnvironment);
    _failures += tries - _failures % tries;  // the next environment has all its tries, which are two or more
}

void TCPConnector::onSessionTimeout() {
    send(TCPEvent::SESSION_TIMEOUT, {});
}

void TCPConnector::onNoAnswer() {
    errors().noteTrouble("The router " + _address + ":" + std::to_string(_port) + " does not answer");
    _way == Way::InSession ? _supervisor->initiateReconnect() : breakOff();
}

}  // namespace tilvora
