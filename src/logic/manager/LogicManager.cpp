#include "logic/manager/LogicManager.h"

#include <map>

#include "framework/protocol/MethodName.h"
#include "framework/records/CommunityProduct.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

/// What a message is to a player who looks at something else.
enum class Away {
    Heard,    // applied as always
    Noticed,  // a turn's end: the player may be called back
    Dropped,  // the return to the front brings all of it anew
};

struct Handler {
    void (*handle)(LogicManager&, const ServerMessage&);
    Away away = Away::Heard;
};

template <auto Subject, auto Operation>
void hand(LogicManager& logic, const ServerMessage& reply) {
    ((logic.*Subject).*Operation)(reply);
}

/// Who takes which message. All others have nothing to say to us.
const std::map<std::string_view, Handler> HANDLERS = {
    {MethodName::LOGIN, {hand<&LogicManager::entry, &EnteringRoom::handleLogin>}},
    {MethodName::JOIN_ROOM, {hand<&LogicManager::entry, &EnteringRoom::handleJoinRoom>}},
    {MethodName::GET_TABLE_VIEW, {hand<&LogicManager::entry, &EnteringRoom::handleTableView>, Away::Dropped}},
    {MethodName::JOIN_TABLE, {hand<&LogicManager::seating, &Seating::handleJoinTable>, Away::Dropped}},
    {MethodName::JOIN_GAME, {hand<&LogicManager::seating, &Seating::handleJoinGame>, Away::Dropped}},
    {MethodName::START_NEW_GAME, {hand<&LogicManager::snapshots, &TableSnapshots::handleStartGame>}},
    {MethodName::TILES_MOVE, {hand<&LogicManager::replies, &TurnReplies::handleTilesMove>}},
    {MethodName::GET_TILE_FROM_POOL,
     {hand<&LogicManager::replies, &TurnReplies::handleGetTileFromPool>, Away::Noticed}},
    {MethodName::MELD, {hand<&LogicManager::replies, &TurnReplies::handleMeld>, Away::Noticed}},
    {MethodName::TIMER_EXPIRATION, {hand<&LogicManager::replies, &TurnReplies::handlePlayerSkipTurn>, Away::Noticed}},
    {MethodName::RESHUFFLE, {hand<&LogicManager::replies, &TurnReplies::handleReShuffle>, Away::Dropped}},
    {MethodName::PUBLISH_TO_CLIENTS_MESSAGE, {hand<&LogicManager::echoes, &Echoes::handleEchoMessage>}},
    {MethodName::LEAVE_GAME, {hand<&LogicManager::leaving, &Leaving::handleLeaveGame>}},
    {MethodName::LEAVE_TABLE, {hand<&LogicManager::leaving, &Leaving::handleLeaveTable>}},
    {MethodName::LEAVE_ROOM, {hand<&LogicManager::leaving, &Leaving::handleLeaveRoom>}},
    {MethodName::LOGOUT, {hand<&LogicManager::home, &GoingHome::handleLogout>}},
    {MethodName::CHANGE_ROOM_ACCESS_PERMISSION, {hand<&LogicManager::recovery, &Recovery::handleRoomAccess>}},
    {MethodName::ADMIN_RECONNECT, {hand<&LogicManager::recovery, &Recovery::handleAdminReconnect>}},
    {MethodName::FIND_NEXT_TURN, {hand<&LogicManager::autoPlay, &AutoPlay::handleFindNextTurn>}},
};

}  // namespace

LogicManager::LogicManager() : Single("LogicManager") {}

LogicManager::~LogicManager() {
    if (ModelContainer::exists()) models().setRequests(nullptr);
}

LogicProtocol& LogicManager::protocol() const {
    return LogicProtocol::instance();
}

void LogicManager::init() {
    models().setRequests(this);
    LogicProtocol& channel = protocol();
    channel.listen(ProtocolEvent::MESSAGE_RECEIVED, this, &LogicManager::protocolMessageReceived);
    channel.listen(ProtocolEvent::HANDSHAKE_COMPLETE, &recovery, &Recovery::protocolHandshakeComplete);
    channel.listen(ProtocolEvent::RECONNECTED, &recovery, &Recovery::protocolHandshakeComplete);
    channel.listen(ProtocolEvent::CRITICAL_ERROR, &recovery, &Recovery::protocolCriticalError);
    channel.listen(ProtocolEvent::SESSION_TIMEOUT, &recovery, &Recovery::sessionTimeout);
    models().game.listen(GameModelEvent::USER_INFO_FIRST_INIT, this, &LogicManager::onFirstUser);
    BasicResourceManager& resources = BasicResourceManager::instance();
    resources.listen(CRITICAL_INCIDENT, &recovery, &Recovery::onCriticalIncident);
    resources.listen(ResourceEvent::REQUIRED_LOADED, this, &LogicManager::requiredLoaded);
}

void LogicManager::requiredLoaded() {
    models().game.robots.initRobotsList();
    models().game.playerSettings.initCachData();
    GeneralModel::instance().updateSettings();
    HistoryManager::instance().resetHistory();
    const BasicResourceManager& resources = BasicResourceManager::instance();
    const Configuration& settings = resources.configuration();
    protocol().init({.logicURL = resources.logicURL(),
                     .logicPort = resources.logicPort(),
                     .connection = {.autoReconnectSeconds = settings.autoReconnectSec,
                                    .connectSeconds = settings.socketConnectionTimeout,
                                    .originalEnvMAXconAttempts = settings.originalEnvMAXconAttempts},
                     .encryptMode = settings.encryptMode,
                     .serverDebug = settings.serverDebug,
                     .loadUDDIonSchedualeTimer = settings.loadUDDIonSchedualeTimer,
                     .routerKeys = settings.routerKeys},
                    &recovery);
}

bool LogicManager::isLoginDue() const {
    return mode == ApplicationMode::INIT || models().game.gameStatus == GameStatus::NONE;
}

bool LogicManager::isInSession() const {
    return !nonReadyState() ||
           (mode == ApplicationMode::INIT && models().game.gameStatus == GameStatus::SESSION_DETERMINED);
}

bool LogicManager::isBeforeTable() const {
    return mode == ApplicationMode::INIT && models().game.gameStatus != GameStatus::NO_GAME;
}

bool LogicManager::nonGameState() const {
    return nonReadyState() || !models().game.isGameProgressStatus() || ScreenState::isBackground;
}

void LogicManager::protocolMessageReceived(ProtocolEvent& event) {
    const ServerMessage message = readServerMessage(event.method);
    if (goodbye.takes(message)) return;
    if (event.method.isOk()) {
        handleServerEvent(message);
    } else if (message.isRefused && !isGoingHome()) {
        recovery.handleServerError(message);
    } else if (message.isRefused && message.methodName == MethodName::LOGOUT) {
        home.handleLogout(message);  // refused or not: we go
    }
}

void LogicManager::handleServerEvent(const ServerMessage& reply) {
    if (isGoingHome() && reply.methodName != MethodName::LOGOUT) return;
    const auto found = HANDLERS.find(reply.methodName);
    if (found == HANDLERS.end()) return;
    const Handler& handler = found->second;
    if (!ScreenState::isBackground || handler.away == Away::Heard) {
        handler.handle(*this, reply);
    } else if (handler.away == Away::Noticed) {
        turns.handleWhileAway(reply);
    }
}

void LogicManager::setFeedbackCount(int seconds) {
    protocol().setFeedbackCount(seconds);
}

void LogicManager::onRoomDataLoaded() {
    entry.userRoomDataLoaded = true;
    send(LogicManagerEvent::ROOM_READY);
}

void LogicManager::onOutOfCredits(const CommunityUserProduct& product, WhenShort then) {
    ui().playSound("OutOfCredits");
    if (then == WhenShort::OfferStore) GeneralModel::instance().showWindow("noCredits", product.name);
}

void LogicManager::keepAlive() {
    CommunityManager::instance().self.keepAlive();
}

void LogicManager::saveSelfUserInfo() {
    const auto& self = models().game.account.selfUser;
    if (self) CommunityManager::instance().self.saveSelfUserInfo(*self);
}

void LogicManager::loadPlayerProfileDataByPM(PlayerModel& player) {
    CommunityManager::instance().loadPlayerProfileDataByPM(player);
}

void LogicManager::onFirstUser() {
    send(LogicManagerEvent::USER_INFO_FIRST_INIT);
}

}  // namespace tilvora
