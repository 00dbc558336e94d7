#include "logic/manager/Goodbye.h"

#include <utility>

#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/CommunityManager.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr double SEAT_IS_KEPT = 120;  // seconds; a server has given up a silent player's seat by then
}  // namespace

void Goodbye::say(const std::string& token) {
    _token = token;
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

void Goodbye::sayUnlessPaid(const std::string& token) {
    _unclear = token;
    CommunityManager::instance().listen(CommunityManager::COINS_TOLD, this, &Goodbye::onCoinsTold);
}

void Goodbye::onCoinsTold(const int& missing) {
    const std::string token = std::exchange(_unclear, "");
    if (token.empty() || missing > 0) return;
    _token = token;
    sayAlone();
}

void Goodbye::makeWay() {
    _unclear.clear();
    time().cancel(this);
    _isAlone = false;
}

bool Goodbye::onConnected() {
    _repeats = 0;
    if (_token.empty()) return false;
    repeat();
    return _isAlone || _logic.isGoingHome();
}

void Goodbye::repeat() {
    ++_repeats;
    _logic.protocol().logout(_token);
}

bool Goodbye::takes(const ServerMessage& reply) {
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
