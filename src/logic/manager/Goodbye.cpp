#include "logic/manager/Goodbye.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/Refusal.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr double SEAT_IS_KEPT = 120;      // seconds; a server has given up a silent player's seat by then
constexpr double SESSION_IS_KEPT = 1200;  // when it has not noticed that the connection is dead
}  // namespace

void Goodbye::say(const std::string& token) {
    saveUp(token);
    _isSure = models().table.isSelfInGame();
    _logic.seating.mayHaveBegun() ? _logic.protocol().getTableView(token) : _logic.protocol().logout(token);
}

void Goodbye::saveUp(const std::string& token) {
    _token = token;
    _membershipID = _logic.membershipID;
    _isSure = false;
    _repeats = 0;
}

void Goodbye::sayAlone() {
    if (_token.empty()) return;
    _pause.beginAnew();
    _begunAt = time().now();
    trySayingIt();
}

void Goodbye::trySayingIt() {
    _logic.protocol().disconnect();
    const double tried = time().now() - _begunAt;
    if (tried > (_isSure ? SEAT_IS_KEPT : SESSION_IS_KEPT)) _token.clear();
    const bool isResting = ScreenState::isBG() && tried > SEAT_IS_KEPT;  // until the return: it costs battery
    _isAlone = !_token.empty() && !isResting;
    if (!_isAlone) return;
    TCPConnector::instance().connect(Way::ForGoodbye);
    time().restart(_pause.next(), this, &Goodbye::trySayingIt);
}

bool Goodbye::hasChannel() const {
    return _isAlone || _logic.isGoingHome();
}

void Goodbye::onLogin(const ServerMessage::Session& sessions) {
    // The list of another player says nothing.
    if (_token.empty() || _isSure || _membershipID != _logic.membershipID) return;
    sessions.hasRoom(_token) ? _token.clear() : repeat();  // the way into a room leads there
}

void Goodbye::end(const std::string& token) {
    saveUp(token);
    _isSure = true;
    repeat();
}

void Goodbye::onGameFound() {
    _token.clear();
    onHeard();
    // Whoever has logged out meanwhile is led back by their next login.
    if (_membershipID != _logic.membershipID) return LastGame{.seenAt = wallClock()}.keepFor(_membershipID);
    if (ScreenState::wasLastInGamePresenceInTheLast()) return;
    ScreenState::markLastInGamePresence();
    if (!_logic.isHomeToCome()) GeneralModel::instance().tell("UI_GameRunsOn");  // else home says so
}

void Goodbye::makeWay() {
    time().cancel(this);
    _isAlone = false;
}

bool Goodbye::onConnected() {
    _repeats = 0;
    if (_token.empty()) return false;
    // Nobody comes back to the game of a player whom another one has followed on this device.
    const bool isOthersWay = !hasChannel() && _membershipID != _logic.membershipID;
    const bool isCountedDown = hasChannel() && _logic.seating.silence() < 0;
    if (_isSure || isOthersWay || isCountedDown) {
        repeat();
    } else if (hasChannel()) {
        _logic.protocol().getTableView(_token);
    }
    return hasChannel();
}

void Goodbye::repeat() {
    ++_repeats;
    _logic.protocol().logout(_token);
}

bool Goodbye::takes(const ServerMessage& reply) {
    if (hasChannel() && !_isSure && reply.methodName == MethodName::GET_TABLE_VIEW) {
        if (!_token.empty()) TableSnapshots::isPlayingIn(reply) ? onGameFound() : repeat();
        return true;
    }
    // It began before the server heard the goodbye, and is lost: home says that it is over.
    const bool isStart = _logic.isGoingHome() && reply.methodName == MethodName::START_NEW_GAME;
    if (isStart && std::ranges::count(reply.players.ids, game().playerID) > 0) game().stillInGame.isEndUntold = true;
    if (reply.methodName != MethodName::LOGOUT) return _isAlone;
    const std::string& leaving = reply.departure.fromTable;
    const bool isOthers = !leaving.empty() && !game().isPlayerSelf(leaving);
    if (isOthers) return false;
    const bool isHeard = !reply.isRefused || isSessionOver(reply.refusal.code);
    if (isHeard) _token.clear();
    if (_repeats == 0 || _logic.isGoingHome()) return false;
    --_repeats;
    if (isHeard) onHeard();
    return true;
}

void Goodbye::onHeard() {
    if (_isAlone) _logic.protocol().disconnect();
    makeWay();
    // A game that began meanwhile has cost the player something.
    CommunityManager& community = CommunityManager::instance();
    if (!community.userID.empty()) community.self.activateSelfUserProcess(true);
}

}  // namespace tilvora
