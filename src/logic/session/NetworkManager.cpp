#include "logic/session/NetworkManager.h"

#include <utility>

#include "base/Reachability.h"
#include "base/Time.h"
#include "device/Touches.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/session/BasicSessionManager.h"

namespace tilvora {

namespace {

constexpr double PROBE_LIMIT = 10;  // seconds
constexpr const char* PROBLEM = "UI_CheckInternet";

void warnOfNoInternet() {
    GeneralModel::instance().showWindow("noConnection", "UI_logic_noInternet2");
}

}  // namespace

void NetworkManager::init() {
    _isInternetAvailable = false;
    if (!_wasInit) {
        _wasInit = true;
        reachability().listen(NETWORK_CHANGED, this, &NetworkManager::onNetworkChanged);
        rest().listen(REST_CONNECTION_ERROR, this, &NetworkManager::onHttpConnectionError);
        rest().listen(REST_ANSWERED, this, &NetworkManager::restHttpConnectionCounter);
        GeneralModel::instance().listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, this, &NetworkManager::onWindow);
        GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &NetworkManager::forgetWarnings);
    }
    checkInternet();
}

void NetworkManager::onNetworkChanged() {
    _isAutoCheck = true;
    checkInternet();
}

bool NetworkManager::isNetworkReachable() const {
    return _isInternetAvailable && reachability().hasNetwork();
}

void NetworkManager::checkInternet(bool isForced) {
    if (!_wasInit) return;
    if (isForced) _isInternetAvailable = _isAutoCheck = true;
    if (!reachability().hasNetwork()) {
        if (!isForced) _isInternetAvailable = false;
        if (_isAutoCheck) warnOfNoInternet();
        return finish();
    }
    const std::string& address = configuration().urlMonitorAddress;
    if (!address.empty()) return reachability().probe(address, PROBE_LIMIT, this, &NetworkManager::onVerdict);
    // Without an address to ask, the device's word counts.
    _isInternetAvailable = true;
    finish();
}

void NetworkManager::onVerdict(HttpReply& reply) {
    const bool isAvailable = reply.failure == HttpFailure::None, hasChanged = isAvailable != _isInternetAvailable;
    _isInternetAvailable = isAvailable;
    if (!isAvailable && _isAutoCheck && hasChanged) warnOfNoInternet();
    finish();
}

void NetworkManager::finish() {
    send(INTERNET_CHECKED);
    _isAutoCheck = false;
}

void NetworkManager::onHttpConnectionError() {
    if (++_failures % 2 == 0) checkInternet(!std::exchange(_wasWarned, true));
    askForAnswer();
}

void NetworkManager::forgetWarnings() {
    _wasWarned = false;
    _toldAt = 0;
}

void NetworkManager::checkConnectionManually() {
    if (!RoomTypesManager::instance().mobile().checkURL.empty()) return askForAnswer();
    // The start goes on as soon as a check finds the internet, and warns by itself when it does not.
    checkInternet(BasicSessionManager::instance().isInitiated());
}

void NetworkManager::askForAnswer() {
    const MobileSettings& settings = RoomTypesManager::instance().mobile();
    if (settings.checkURL.empty() || settings.noResponseAfter <= 0 || ScreenState::isBG()) return;
    http().send({.address = settings.checkURL, .isRepeatable = true, .limit = settings.noResponseAfter}, this,
                &NetworkManager::onManualAnswer);
}

void NetworkManager::restHttpConnectionCounter() {
    constexpr double COINS_ARE_TOLD = 2;  // seconds; they may show that the game has been won
    // A single lost call keeps nobody out of a room.
    if (std::exchange(_failures, 0) >= 2) time().restart(COINS_ARE_TOLD, this, &NetworkManager::tellOfGame);
    forgetWarnings();
}

void NetworkManager::tellOfGame() {
    const bool waits = ScreenState::atHome() && !logic().watch.isOnTheWay();
    if (waits && ScreenState::wasLastInGamePresenceInTheLast())
        GeneralModel::instance().showWindow("tooltip", "UI_GameRunsOn");
}

void NetworkManager::onWindow(GeneralModelEvent::WindowUpdate& window) {
    if (window.windowInfo.text == PROBLEM) _toldAt = time().now();
}

void NetworkManager::onManualAnswer(HttpReply& reply) {
    if (reply.failure != HttpFailure::None) {
        // Polls go on failing. Players who know it read it again only when they have pressed something since. At the
        // start the splash tells it.
        const bool isNews = _toldAt <= touch().lastPress() && !ScreenState::currentScreen().empty();
        // The question may be older than the connection on which a game goes on by now.
        const bool isOver = ScreenState::inGame() && TCPConnector::instance().isConnected();
        if (isNews && !isOver) GeneralModel::instance().showWindow("problemWithConnection", PROBLEM);
        return;
    }
    _isInternetAvailable = true;  // whatever it says, it answers
    send(INTERNET_CHECKED);
}

void NetworkManager::reconnect() {
    checkInternet(true);
    askForAnswer();
}

}  // namespace tilvora
