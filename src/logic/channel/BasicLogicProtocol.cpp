/*
 * Turns the texts of TCPConnector into ProtocolEvents, and requests into frames for the router.
 * Each new connection goes through startInteraction; with encryption on, askForKey, offerKey and
 * keyAnswered then exchange keys until handshakeComplete lifts the send block. After that onText
 * hands each frame to readMessage, which unpacks, decrypts and parses it, while sendMessage wraps
 * requests with envelope. _isReadingMessages separates the two phases, and _attempts is shared by
 * all key retries of one connection. init has to come first, since it sets the listeners and the
 * supervisor.
 */
#include "logic/channel/BasicLogicProtocol.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Loose.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/protocol/CryptoRsaProvider.h"
#include "framework/protocol/LZW.h"
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/ChannelSupervisor.h"
#include "logic/channel/TCPConnector.h"

namespace tilvora {

namespace {

constexpr std::string_view KEY_ACCEPTED = "SymmetricKeyAccepted";
constexpr std::string_view COMPRESSION_SET = "CompressionSet";
constexpr std::string_view KEEP_ALIVE_ACCEPTED = "KeepAliveAccepted";
constexpr std::string_view ROUTER_ERROR = "RouterError";
constexpr int NOT_SERVED_HERE = 1120;

using Session = TCPConnector::Session;
using Answer = TCPConnector::Answer;

TCPConnector& connector() {
    return TCPConnector::instance();
}

// Compares the part before the first ';', or the whole text when there is none: "RouterError;x=1"
// and "RouterError" match, "RouterErrors" does not.
bool isRouterError(std::string_view text) {
    return text.substr(0, text.find(';')) == ROUTER_ERROR;
}

/// Whether the router itself says that. It may do so encrypted or not.
bool isInTheClear(std::string_view text) {
    return isRouterError(text) || text == KEEP_ALIVE_ACCEPTED;
}

// For a text that is empty or all zero bytes find_last_not_of gives npos, and npos + 1 wraps to 0,
// so the result is empty.
std::string_view withoutPadding(std::string_view text) {
    return text.substr(0, text.find_last_not_of('\0') + 1);
}

/// Chat and the moves of a turn come in crowds and need no answer of their own.
Answer answerTo(std::string_view methodName) {
    if (methodName == MethodName::JOIN_ROOM) return Answer::AwaitedLonger;  // a busy server takes its time
    const bool isCommon = methodName == MethodName::TILES_MOVE || methodName == MethodName::PUBLISH_TO_CLIENTS_MESSAGE;
    return isCommon ? Answer::NotAwaited : Answer::Awaited;
}

}  // namespace

BasicLogicProtocol::BasicLogicProtocol() : Single("LogicProtocol") {}

void BasicLogicProtocol::init(const ChannelSettings& settings, ChannelSupervisor* supervisor) {
    _settings = settings;
    _supervisor = supervisor;
    _frameKind = settings.serverDebug ? Encrypt::DEBUG : Encrypt::ROUTE;
    MessageParser::instance().setDebug(settings.serverDebug);

    TCPConnector& channel = connector();
    channel.listen(TCPEvent::CONNECTION_ESTABLISHED, this, &BasicLogicProtocol::onConnection);
    channel.listen(TCPEvent::RECONNECTED, this, &BasicLogicProtocol::onReconnection);
    channel.listen(TCPEvent::MESSAGE_RECIEVED, this, &BasicLogicProtocol::onText);
    channel.listen(TCPEvent::CONNECTION_CLOSED, this, &BasicLogicProtocol::onClosed);
    channel.listen(TCPEvent::CONNECTION_FAILED, this, &BasicLogicProtocol::onFailed);
    channel.listen(TCPEvent::SESSION_TIMEOUT, this, &BasicLogicProtocol::onSessionTimeout);
    // Comes last so that the listeners are in place before the connector is set up. It also hands
    // over the supervisor, without which the connector's reconnect returns at once.
    channel.init(settings.logicURL, settings.logicPort, settings.connection, supervisor);
}

void BasicLogicProtocol::connect() {
    // The way limits where failed tries may lead: one for a room may move on to another
    // environment, one for a running game may not.
    connector().connect(ScreenState::wasLastInGamePresenceInTheLast() ? Way::ToGame : Way::ToRoom);
}

void BasicLogicProtocol::initiateReconnect() {
    connector().reconnect();
}

void BasicLogicProtocol::reconnectSoon() {
    connector().reconnectSoon();
}

void BasicLogicProtocol::changeRouter(const std::string& address, int port) {
    connector().changeRouter(address, port);
}

void BasicLogicProtocol::disconnect() {
    // TCPConnector::disconnect sends no CONNECTION_CLOSED itself, so the cleanup of onClosed is
    // done here as well.
    connector().disconnect();
    setFeedbackCount(0);
    _isSendBlocked = true;
}

bool BasicLogicProtocol::isConnected() const {
    return connector().isConnected();
}

bool BasicLogicProtocol::isAnswerAwaited() const {
    return connector().isAnswerAwaited();
}

void BasicLogicProtocol::setSessionTimeout(int minutes) {
    connector().setSessionTime(minutes);
}

bool BasicLogicProtocol::isIdle() const {
    return connector().isIdle();
}

void BasicLogicProtocol::setFeedbackCount(int seconds) {
    time().cancel(this, &BasicLogicProtocol::onNoFeedback);
    if (seconds > 0) time().after(seconds, this, &BasicLogicProtocol::onNoFeedback);
}

void BasicLogicProtocol::onNoFeedback() {
    if (ScreenState::isBG()) return;
    // The count is compared before it grows: with a maximum of 3, four silent waits in a row
    // reconnect and the fifth raises CRITICAL_ERROR. Waits that end in the background are not
    // counted.
    if (_unanswered++ > MAXIMUM_ATTEMPTS) {
        send(ProtocolEvent::CRITICAL_ERROR, {});
    } else if (_settings.loadUDDIonSchedualeTimer) {
        _supervisor->initiateReconnect();
    } else {
        initiateReconnect();
    }
}

void BasicLogicProtocol::onReconnection(TCPEvent&) {
    // This class does not clear the flag again, so later handshakes are told as RECONNECTED too
    // unless its user resets it.
    reconnectFlag = true;
    startInteraction();
}

void BasicLogicProtocol::onConnection(TCPEvent&) {
    startInteraction();
}

void BasicLogicProtocol::startInteraction() {
    // Compression is agreed per connection; a flag left over from the last one would make
    // readMessage unpack plain frames.
    isCompressionMode = false;
    _attempts = 0;
    _isSendBlocked = true;  // the other side knows no key of ours yet
    _isReadingMessages = !_settings.encryptMode;
    if (_isReadingMessages) {
        handshakeComplete();
    } else {
        askForKey();
    }
}

void BasicLogicProtocol::onClosed(TCPEvent&) {
    setFeedbackCount(0);
    _isSendBlocked = true;
}

void BasicLogicProtocol::onFailed(TCPEvent&) {
    raiseError(MethodName::CONNECTION_FAILED);
}

void BasicLogicProtocol::onSessionTimeout(TCPEvent&) {
    send(ProtocolEvent::SESSION_TIMEOUT, {});
}

// The handshake: "00" asks for the router's key, "01" offers ours, and the router accepts it.

void BasicLogicProtocol::askForKey() {
    // The state is set while the key is still on its way: it tells onText to take the next text as
    // the router's key.
    _handshake = Encrypt::HANDSHAKE_PUBLIC_KEY_RECIEVED;
    connector().sendMessage({Encrypt::NOT_ENCRYPTED, Encrypt::GET_PUBLIC_KEY}, Session::Keep, Answer::Awaited);
}

void BasicLogicProtocol::onText(TCPEvent& event) {
    const std::string& text = event.message;
    if (_isReadingMessages) {
        readMessage(text);
    } else if (isRouterError(text)) {
        handleRouterError(text);
    } else if (_handshake == Encrypt::HANDSHAKE_PUBLIC_KEY_RECIEVED) {
        _handshake = Encrypt::HANDSHAKE_SYMMETRIC_KEY_RECIEVED;
        offerKey(text);
    } else if (_handshake == Encrypt::HANDSHAKE_SYMMETRIC_KEY_RECIEVED) {
        keyAnswered(text);
    }
}

void BasicLogicProtocol::offerKey(const std::string& keyText) {
    if (keyText == KEY_ACCEPTED) track("Err3_HANDSHAKE_wrongPubKey");
    const std::vector<std::string> fields = split(keyText);
    if (fields.size() == 1 && !fields[0].empty()) track("Err4_HANDSHAKE_noPubKey0");
    // A usable key has two fields. Counting from 0, three unusable answers are each followed by a
    // new request and the fourth fails the handshake, sooner if refused offers have used up some
    // of the tries.
    if (fields.size() < 2 || fields[0].empty()) {
        if (_attempts >= MAXIMUM_ATTEMPTS) return failHandshake();
        ++_attempts;
        _handshake = Encrypt::HANDSHAKE_PUBLIC_KEY_RECIEVED;
        connector().sendMessage({Encrypt::NOT_ENCRYPTED, Encrypt::GET_PUBLIC_KEY}, Session::Keep, Answer::Awaited);
        return;
    }
    // The router sends the exponent first.
    CryptoRsaProvider rsa;
    rsa.setRSAPublicKey(fields[1], fields[0]);
    const auto& known = _settings.routerKeys;
    // Stands before the symmetric key is made and sent, so a router whose fingerprint is not
    // accepted gets no key from us.
    if (!known || (!known->empty() && std::ranges::find(*known, rsa.fingerprint()) == known->end())) {
        BasicResourceManager& resources = BasicResourceManager::instance();
        errors().noteTrouble("The key of the router " + resources.logicURL() +
                             " is not among those of the configuration: " + rsa.fingerprint());
        resources.noteIncident("UNKNOWN_ROUTER_KEY");
        return failHandshake();
    }
    _cipher = std::make_unique<CryptoSymetricProvider>();
    // An empty result means that this encryption gave nothing to send, so it is tried again, three
    // times in all.
    for (int i = 0; i < MAXIMUM_ATTEMPTS; ++i) {
        const std::string key = trim(rsa.encryptRSA(_cipher->getSymetricKey()));
        if (key.empty()) continue;
        const std::string offer = std::string{Encrypt::NOT_ENCRYPTED, Encrypt::SET_SYMMETRIC_KEY} + key;
        return connector().sendMessage(offer, Session::Keep, Answer::Awaited);
    }
    failHandshake();
}

void BasicLogicProtocol::failHandshake() {
    // Sent before leaveRouter, which closes the socket and raises CONNECTION_CLOSED, so that the
    // reason comes ahead of its consequence.
    raiseError(MethodName::HANDSHAKE_FAILED);
    connector().leaveRouter();
}

void BasicLogicProtocol::keyAnswered(const std::string& answer) {
    if (answer == KEY_ACCEPTED) {
        _handshake = Encrypt::HANDSHAKE_COMPLETE;
        _isReadingMessages = true;
        return handshakeComplete();
    }
    const bool isLast = _attempts >= MAXIMUM_ATTEMPTS;
    // A refusal at _attempts 1 is tracked as "Err1_HANDSHAKE_1_" plus the answer; at 3 the prefix
    // is "Err2_HANDSHAKE_" and the router is left. A retry starts over with askForKey, so offerKey
    // makes a new cipher.
    track((isLast ? "Err2_HANDSHAKE_" : "Err1_HANDSHAKE_") + std::to_string(_attempts) + "_" + answer);
    if (isLast) return failHandshake();
    ++_attempts;
    askForKey();
}

void BasicLogicProtocol::handshakeComplete() {
    // Lifted before the event goes out, so that a listener can send its first request while
    // handling it.
    _isSendBlocked = false;
    send(reconnectFlag ? ProtocolEvent::RECONNECTED : ProtocolEvent::HANDSHAKE_COMPLETE, {});
}

void BasicLogicProtocol::handleRouterError(const std::string& text) {
    // During the handshake any router error, whatever its code, means leaving this router. Later
    // the number decides: "RouterError;x=1120" leaves it, while another number or none asks for a
    // reconnect.
    if (!_isReadingMessages) return connector().leaveRouter();
    const std::vector<std::string> fields = split(text, ";");
    const std::vector<std::string> code = split(fields.size() > 1 ? fields[1] : "", "=");
    const bool isElsewhere = code.size() > 1 && toInt(code[1]) == NOT_SERVED_HERE;
    isElsewhere ? _supervisor->leaveRouter() : _supervisor->initiateReconnect();
}

void BasicLogicProtocol::readMessage(const std::string& frame) {
    // Compared before any unpacking, since this notice is expected as plain text; the frames after
    // it are taken as compressed.
    if (frame == COMPRESSION_SET) {
        isCompressionMode = true;
        return;
    }
    std::string text = frame;
    // envelope encrypts first and compresses second, so reading has to unpack before it decrypts.
    if (isCompressionMode) {
        LZW::Fault fault;
        std::optional<std::string> unpacked = LZW::decompress(frame, &fault);
        if (fault == LZW::Fault::TooLong) return connector().breakOff();
        if (!unpacked) return raiseError(MethodName::WRONG_PATTERN);
        text = std::move(*unpacked);
    }
    if (_settings.encryptMode && !isInTheClear(text)) {
        std::optional<std::string> plain = _cipher->decrypt(text);
        if (!plain) {
            track("Error1_DecryptMsg");
            track("Error1_DecryptMsg_not whole blocks");
            return;
        }
        text = std::move(*plain);
    }
    // Returns before the lines below, so a keep-alive answer neither resets _unanswered nor
    // settles the connector. The connector's own wait for an answer has already ended in its
    // onData.
    if (withoutPadding(text) == KEEP_ALIVE_ACCEPTED) return;
    if (std::optional<MethodObject> method = MessageParser::parseMessage(text)) {
        // A parsed message, not the finished handshake, is what counts as success here: settle
        // switches the connector to InSession and forgets its failures.
        _unanswered = 0;
        connector().settle();
        BasicResourceManager::instance().settleInEnv();
        send(ProtocolEvent::MESSAGE_RECEIVED, {std::move(*method)});
    } else if (isRouterError(text)) {
        handleRouterError(std::string(withoutPadding(text)));
    } else {
        raiseError(MethodName::WRONG_PATTERN);
    }
}

void BasicLogicProtocol::raiseError(std::string_view methodName) {
    // Local failures take the form of a server message with the result "Error", so listeners
    // handle both in one place. They bypass readMessage and leave _unanswered as it is.
    send(ProtocolEvent::MESSAGE_RECEIVED, {{std::string(methodName), {{ParamName::RESULT, "Error"}}}});
}

void BasicLogicProtocol::setCommpressionMode() {
    // isCompressionMode stays off until readMessage sees the router's answer, so requests sent
    // meanwhile go out uncompressed.
    connector().sendMessage({Encrypt::NOT_ENCRYPTED, Encrypt::SET_COMPRESSION_MODE}, Session::Keep);
}

// Puts two characters before the text: whether it is encrypted, and the frame kind. Callers must
// check canEnvelope first, because _cipher is used here without a test.
std::string BasicLogicProtocol::envelope(const std::string& text) const {
    if (!_settings.encryptMode) return std::string{Encrypt::NOT_ENCRYPTED, _frameKind} + text;
    const std::string cipherText = _cipher->encrypt(text);
    return std::string{Encrypt::ENCRYPTED, _frameKind} + (isCompressionMode ? LZW::compress(cipherText) : cipherText);
}

void BasicLogicProtocol::sendMessage(const MethodObject& method) {
    const Answer answer = answerTo(method.methodName);
    // Sent ahead of the block check, so listeners hear of it even when the request is then
    // dropped.
    if (answer != Answer::NotAwaited) send(ProtocolEvent::ANSWER_AWAITED, {});
    if (_isSendBlocked) return;
    const std::string text = MessageParser::instance().getMessage(method);
    // _isSendBlocked starts out false, so before the first handshake this check is what keeps
    // envelope from using a null _cipher.
    if (!canEnvelope()) return;
    connector().sendMessage(envelope(text), Session::Restart, answer);
}

void BasicLogicProtocol::checkConnection(const std::string& token) {
    if (!canSend() || connector().isAnswerAwaited()) return;  // the answer to this one would pass for the other's
    const std::string text = MessageParser::instance().getMessage(
        {std::string(MethodName::KEEP_ALIVE), {{ParamName::GAME_LOGIC_TOKEN, token}}});
    // Bypasses sendMessage, so no ANSWER_AWAITED is raised.
    if (canEnvelope()) connector().sendMessage(envelope(text), Session::Keep, Answer::Awaited);
}

void BasicLogicProtocol::sendStringMessage(const std::string& text) {
    if (!_isSendBlocked && canEnvelope()) connector().sendMessage(envelope(text));
}

}  // namespace tilvora
