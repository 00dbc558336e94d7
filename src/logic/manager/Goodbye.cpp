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
constexpr double SEAT_IS_KEPT = 1200;  // seconds, when the server has not noticed that the line is dead
}  // namespace

void Goodbye::say(const std::string& token) {
    _token = token;
    _mayPlay = false;
    _repeats = 0;
    _logic.protocol().logout(token);
}

void Goodbye::sayAlone() {
    if (_token.empty()) return;
    _pause.beginAnew();
    _givenUpAt = time().now() + SEAT_IS_KEPT;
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
    _mayPlay = true;
    sayAlone();
}

void Goodbye::onLogin(const std::vector<std::string>& openTokens) {
    if (!std::exchange(_mayPlay, false)) return;
    std::ranges::find(openTokens, _token) == openTokens.end() ? repeat() : _token.clear();
}

void Goodbye::makeWay() {
    time().cancel(this);
    _isAlone = false;
}

bool Goodbye::onConnected() {
    _repeats = 0;
    if (_token.empty()) return false;
    if (!_mayPlay) {
        repeat();
    } else if (_isAlone) {
        _logic.protocol().getTableView(_token);
    }
    return _isAlone || _logic.isGoingHome();
}

void Goodbye::repeat() {
    ++_repeats;
    _logic.protocol().logout(_token);
}

bool Goodbye::takes(const ServerMessage& reply) {
    if (_isAlone && _mayPlay && reply.methodName == MethodName::GET_TABLE_VIEW) {
        _mayPlay = false;
        const bool isPlaying = reply.table.status == GameStatus::PROGRESS && !reply.rack.places.empty();
        isPlaying ? onGameFound() : repeat();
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

void Goodbye::onGameFound() {
    _token.clear();
    onHeard();
    if (CommunityManager::instance().userID.empty()) return;  // they have logged out
    ScreenState::markLastInGamePresence();
    GeneralModel::instance().showWindow("tooltip", "UI_GameRunsOn");
}

void Goodbye::onHeard() {
    if (_isAlone) _logic.protocol().disconnect();
    makeWay();
    // A game that began meanwhile has cost the player something.
    CommunityManager& community = CommunityManager::instance();
    if (!community.userID.empty()) community.self.activateSelfUserProcess(true);
}

}  // namespace tilvora
