#include "logic/manager/Goodbye.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr double SEAT_IS_KEPT = 120;      // seconds; a server has given up a silent player's seat by then
constexpr double SESSION_IS_KEPT = 1200;  // when it has not noticed that the line is dead
}  // namespace

void Goodbye::say(const std::string& token) {
    _token = token;
    _playing = {};
    _repeats = 0;
    _logic.protocol().logout(token);
}

void Goodbye::sayAlone() {
    if (_token.empty()) return;
    _pause.beginAnew();
    _givenUpAt = time().now() + (mayPlay() ? SESSION_IS_KEPT : SEAT_IS_KEPT);
    trySayingIt();
}

void Goodbye::trySayingIt() {
    _logic.protocol().disconnect();
    _isAlone = time().now() < _givenUpAt;
    if (!_isAlone) return _token.clear();
    TCPConnector::instance().connect(Way::ToGame);
    time().restart(_pause.next(), this, &Goodbye::trySayingIt);
}

void Goodbye::sayUnlessPlaying(const std::string& token) {
    _token = token;
    _playing = {_logic.membershipID, _logic.userMD5};
    sayAlone();
}

void Goodbye::onLogin(const std::vector<std::string>& openTokens) {
    const bool isTheirs = _playing.membershipID == _logic.membershipID;
    if (!mayPlay() || (!isTheirs && !_isAlone)) return;  // the list of another player says nothing
    _playing = {};
    if (std::ranges::find(openTokens, _token) == openTokens.end()) return repeat();
    _token.clear();
    if (!_isAlone) return;  // the way into a room leads there
    onHeard();
    if (!isTheirs || ScreenState::wasLastInGamePresenceInTheLast()) return;  // they have logged out, or read it
    ScreenState::markLastInGamePresence();
    GeneralModel::instance().showWindow("tooltip", "UI_GameRunsOn");
}

void Goodbye::makeWay() {
    time().cancel(this);
    _isAlone = false;
}

bool Goodbye::onConnected() {
    _repeats = 0;
    if (_token.empty()) return false;
    if (!mayPlay()) {
        repeat();
    } else if (_isAlone) {
        // The answer lists the open games. A question for this one would take it from another device.
        _logic.protocol().login(_playing.membershipID, _playing.userMD5);
    }
    return _isAlone || _logic.isGoingHome();
}

void Goodbye::repeat() {
    ++_repeats;
    _logic.protocol().logout(_token);
}

bool Goodbye::takes(const ServerMessage& reply) {
    if (_isAlone && mayPlay() && reply.methodName == MethodName::LOGIN) {
        onLogin(reply.session.openTokens);
        return true;
    }
    if (reply.methodName != MethodName::LOGOUT) return _isAlone;
    const std::string& leaving = reply.departure.fromTable;
    const bool isOthers = !leaving.empty() && !game().isPlayerSelf(leaving);
    if (isOthers) return false;
    _token.clear();
    if (_repeats == 0 || _logic.isGoingHome()) return false;
    --_repeats;
    onHeard();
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
