/*
 * Routes the game channel's events to the objects that own each subject, and carries the models'
 * requests back to them. An incoming message is parsed and offered to `goodbye`, then split by
 * outcome: successes go to handleServerEvent() and refusals to handleServerError(), and both look
 * up the method name in one constant table. The connection mode, the game's status and the
 * background state decide beforehand whether a message is applied. init() must come first, because
 * it registers the listener that later runs requiredLoaded(), where the channel gets its
 * configuration.
 */
#include "logic/manager/LogicManager.h"

#include <map>
#include <tuple>
#include <type_traits>

#include "framework/Build.h"
#include "framework/RoomTypesManager.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/MethodName.h"
#include "framework/records/CommunityProduct.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

/// What becomes of a message while the app is in the background.
enum class Away {
    Heard,    // applied as always
    Noticed,  // a turn's end: the player may be called back
    Dropped,  // the return asks for the whole state anyway
};

using Take = void (*)(LogicManager&, const ServerMessage&);

// A null `handle` ignores a success, and a null `refused` leaves a refusal without a reaction.
// `away` is read for successes only, so a refusal is handled in the background just as in the
// foreground.
struct Handler {
    Take handle = nullptr;
    Away away = Away::Heard;
    Take refused = nullptr;          // when the server does not do what was asked for
    const char* incident = nullptr;  // reported then
};

/// The part of the logic manager that has the operation. A part that takes its first message joins this list.
template <class Part, class... Message>
Part& partOf(LogicManager& logic, void (Part::*)(Message...)) {
    // The class is deduced from the member pointer: for &Leaving::handleLeaveRoom it is Leaving,
    // and the result is logic.leaving. std::get selects by type, so a class that is absent from
    // the list, or in it twice, fails to compile. The tuple is temporary but holds references, so
    // the returned part outlives it.
    return std::get<Part&>(std::tie(logic.entry, logic.seating, logic.leaving, logic.home, logic.recovery,
                                    logic.snapshots, logic.replies, logic.autoPlay, logic.echoes));
}

// Each member function gets its own instantiation with the plain signature of `Take`, so the table
// can hold ordinary function pointers to handlers of different classes.
template <auto Handling>
void to(LogicManager& logic, const ServerMessage& reply) {
    auto& part = partOf(logic, Handling);
    // Handlers may leave out the message. Leaving::handleLeaveRoom takes it and uses the first
    // branch, Leaving::handleTableRefused takes nothing and uses the second. The choice must be
    // made at compile time, since the other call would not compile.
    if constexpr (std::is_invocable_v<decltype(Handling), decltype(part), const ServerMessage&>) {
        (part.*Handling)(reply);
    } else {
        (part.*Handling)();
    }
}

/// Who takes which message, and which refusal. All others have nothing to say to us.
const std::map<std::string_view, Handler> HANDLERS = {
    {MethodName::LOGIN, {to<&EnteringRoom::handleLogin>, Away::Heard, to<&Recovery::handleLoginError>}},
    {MethodName::JOIN_ROOM, {to<&EnteringRoom::handleJoinRoom>, Away::Heard, to<&Recovery::handleJoinRoomError>}},
    {MethodName::GET_TABLE_VIEW,
     {to<&EnteringRoom::handleTableView>, Away::Heard, to<&EnteringRoom::handleViewRefused>}},
    {MethodName::JOIN_TABLE,
     {to<&Seating::handleJoinTable>, Away::Dropped, to<&Seating::handleSeatRefused>, "JoinTableError"}},
    {MethodName::JOIN_GAME,
     {to<&Seating::handleJoinGame>, Away::Dropped, to<&Seating::handleGameRefused>, "JoinGameError"}},
    {MethodName::START_NEW_GAME, {to<&TableSnapshots::handleStartGame>, Away::Heard, to<&Seating::handleNoStart>}},
    {MethodName::TILES_MOVE,
     {to<&TurnReplies::handleTilesMove>, Away::Heard, to<&TurnReplies::handleMoveRefused>, "MoveTileError"}},
    {MethodName::GET_TILE_FROM_POOL,
     {to<&TurnReplies::handleGetTileFromPool>, Away::Noticed, to<&TurnReplies::handleRefusal>}},
    {MethodName::MELD, {to<&TurnReplies::handleMeld>, Away::Noticed, to<&TurnReplies::handleMeldError>}},
    {MethodName::TIMER_EXPIRATION, {to<&TurnReplies::handlePlayerSkipTurn>, Away::Noticed}},
    {MethodName::RESHUFFLE, {to<&TurnReplies::handleReShuffle>, Away::Dropped, to<&TurnReplies::handleRefusal>}},
    {MethodName::PUBLISH_TO_CLIENTS_MESSAGE, {to<&Echoes::handleEchoMessage>}},
    {MethodName::LEAVE_GAME, {to<&Leaving::handleLeaveGame>}},
    {MethodName::LEAVE_TABLE, {to<&Leaving::handleLeaveTable>, Away::Heard, to<&Leaving::handleTableRefused>}},
    {MethodName::LEAVE_ROOM, {to<&Leaving::handleLeaveRoom>, Away::Heard, to<&Leaving::handleRoomRefused>}},
    {MethodName::LOGOUT, {to<&GoingHome::handleLogout>, Away::Heard, to<&Recovery::giveUp>, "LOG_OUT_ERROR"}},
    {MethodName::CHANGE_ROOM_ACCESS_PERMISSION,
     {to<&Recovery::handleRoomAccess>, Away::Heard, to<&Recovery::handleRoomAccessError>}},
    {MethodName::ADMIN_RECONNECT, {to<&Recovery::handleAdminReconnect>}},
    {MethodName::FIND_NEXT_TURN, {to<&AutoPlay::handleFindNextTurn>, Away::Heard, to<&AutoPlay::handleFindNextTurn>}},
    {MethodName::WRONG_PATTERN, {nullptr, Away::Heard, to<&EnteringRoom::getTableView>, "PatternError"}},
    {MethodName::HANDSHAKE_FAILED, {.incident = "HANDSHAKE_FAILED"}},
    {MethodName::CONNECTION_FAILED, {nullptr, Away::Heard, to<&Recovery::giveUp>, "CONNECTION_FAILED"}},
};

/// On iOS, moves are dropped in the background, and once the player's turn has come all else, too: the return asks for
/// the whole state of the table. Only the end of a game or of a session always counts.
bool isForNobody(const ServerMessage& message) {
    // These exemptions come before both drop rules, so a message that ends the game passes even
    // while gaming messages are ignored. Off iOS nothing is dropped here, and only the `away`
    // column of the table decides. On iOS a TILES_MOVE in the background stops here although its
    // entry says Heard.
    if (!Build::isIos() || message.isGameOver() || message.methodName == MethodName::LOGOUT) return false;
    return LogicProtocol::instance().ignoreGamingMessages ||
           (ScreenState::isBG() && message.methodName == MethodName::TILES_MOVE);
}

}  // namespace

LogicManager::LogicManager() : Single("LogicManager") {}

LogicManager::~LogicManager() {
    // Withdraws the pointer that init() handed to the models, which would dangle once this object
    // is gone. The models may have been destroyed earlier, hence the question whether they still
    // exist.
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
    // A restored connection runs through the same handler as a first handshake, so a change to
    // that handler affects both.
    channel.listen(ProtocolEvent::RECONNECTED, &recovery, &Recovery::protocolHandshakeComplete);
    channel.listen(ProtocolEvent::CRITICAL_ERROR, &recovery, &Recovery::protocolCriticalError);
    channel.listen(ProtocolEvent::SESSION_TIMEOUT, &recovery, &Recovery::sessionTimeout);
    channel.listen(ProtocolEvent::ANSWER_AWAITED, this, &LogicManager::onAnswerAwaited);
    // A received message, a closed connection and, below, a room that was left all call
    // WaitSign::go, the counterpart of the comeSoon() in onAnswerAwaited().
    for (const EventType<TCPEvent>& end : {TCPEvent::MESSAGE_RECIEVED, TCPEvent::CONNECTION_CLOSED})
        TCPConnector::instance().listen(end, &_waitSign, &WaitSign::go);
    listen(LogicManagerEvent::ROOM_LEFT, &_waitSign, &WaitSign::go);
    models().game.listen(GameModelEvent::USER_INFO_FIRST_INIT, this, &LogicManager::onFirstUser);
    BasicResourceManager& resources = BasicResourceManager::instance();
    resources.listen(CRITICAL_INCIDENT, &recovery, &Recovery::onCriticalIncident);
    resources.listen(ResourceEvent::REQUIRED_LOADED, this, &LogicManager::requiredLoaded);
    resources.listen(ResourceEvent::UDDI_LOADED, &recovery, &Recovery::useRouter);
}

void LogicManager::requiredLoaded() {
    models().game.playerSettings.initCachData();
    GeneralModel::instance().updateSettings();
    HistoryManager::instance().resetHistory();
    const BasicResourceManager& resources = BasicResourceManager::instance();
    const Configuration& settings = resources.configuration();
    // The channel is set up here and not in init() because its address, timeouts and router keys
    // come from the loaded resources. Its listeners are already in place by then.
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

/// The other screens show by themselves that they wait, and nobody waits for a goodbye.
void LogicManager::onAnswerAwaited() {
    if (ScreenState::inGame() && !isLeaving()) _waitSign.comeSoon();
}

bool LogicManager::isLoginDue() const {
    // The status counts on its own: even in READY mode a login is due when the game's status is
    // NONE.
    return mode == ApplicationMode::INIT || models().game.gameStatus == GameStatus::NONE;
}

bool LogicManager::isInSession() const {
    // READY is enough by itself, while INIT also needs SESSION_DETERMINED, the status that
    // Leaving::handleLeaveRoom sets between two rooms. LOGOUT fails both halves, so a player who
    // is leaving is not in session.
    return !nonReadyState() ||
           (mode == ApplicationMode::INIT && models().game.gameStatus == GameStatus::SESSION_DETERMINED);
}

bool LogicManager::isBeforeTable() const {
    // INIT with the status NO_GAME gives false, so Leaving::leaveGame goes on to ask the server in
    // that state, whereas with any other status in INIT it returns early. READY and LOGOUT give
    // false whatever the status.
    return mode == ApplicationMode::INIT && models().game.gameStatus != GameStatus::NO_GAME;
}

bool LogicManager::nonGameState() const {
    return nonReadyState() || !models().game.isGameProgressStatus() || ScreenState::isBackground;
}

void LogicManager::protocolMessageReceived(ProtocolEvent& event) {
    const ServerMessage message = readServerMessage(event.method);
    // A message that the goodbye takes ends here: it neither counts as news for the seating nor
    // reaches a handler.
    if (goodbye.takes(message)) return;
    // What came while the device slept is read at the return, and says nothing of the time since.
    if (!entry.isFirstViewAwaited() && !ScreenState::isBG()) seating.onNews();
    // This has to stand before the branches below, or the echo would pass for a refusal by the
    // server and could reach restoreSession().
    if (message.isRefused && !message.echo.kind.empty()) return;  // another player wrote that, not the server
    // Outside the way home a refusal goes to handleServerError(), a refused LOGOUT included, which
    // there can lead to Recovery::giveUp. On the way home only a refused LOGOUT still has an
    // effect; a refused LEAVE_TABLE, for example, matches no branch and is dropped. So is a
    // message that is neither ok nor refused.
    if (event.method.isOk()) {
        handleServerEvent(message);
    } else if (message.isRefused && !isGoingHome()) {
        handleServerError(message);
    } else if (message.isRefused && message.methodName == MethodName::LOGOUT) {
        home.handleLogout(message);  // the player leaves, refused or not
    }
}

void LogicManager::handleServerEvent(const ServerMessage& reply) {
    // On the way home only the answer to LOGOUT is let through, so late messages about the table
    // cannot change the models any more.
    if (isForNobody(reply) || (isGoingHome() && reply.methodName != MethodName::LOGOUT)) return;
    const auto found = HANDLERS.find(reply.methodName);
    // A known method may still lack a success handler: WRONG_PATTERN has an entry, but only for
    // its refusal.
    if (found == HANDLERS.end() || !found->second.handle) return;
    const Handler& handler = found->second;
    // In the background the table decides. LEAVE_TABLE is Heard and handled in full, MELD is
    // Noticed and only passed to turns.endTurn() in place of its own handler, and JOIN_TABLE is
    // Dropped, so it matches neither branch.
    if (!ScreenState::isBackground || handler.away == Away::Heard) {
        handler.handle(*this, reply);
    } else if (handler.away == Away::Noticed) {
        turns.endTurn(reply);
    }
}

void LogicManager::handleServerError(const ServerMessage& reply) {
    // When the recovery takes the refusal, nothing else happens: no incident is noted and the
    // refusal handler of the method is not run.
    if (recovery.restoreSession(reply)) return;
    const auto found = HANDLERS.find(reply.methodName);
    if (found == HANDLERS.end()) return;
    const Handler& handler = found->second;
    // The incident and the handler are independent. JOIN_TABLE has both, and the incident is noted
    // first; LOGIN has only a handler, HANDSHAKE_FAILED only an incident, and LEAVE_GAME neither,
    // so its refusal passes without effect.
    if (handler.incident) BasicResourceManager::instance().noteIncident(handler.incident);
    if (handler.refused) handler.refused(*this, reply);
}

void LogicManager::goToRoom(int roomID) {
    // Zero or a negative number names no room, so the attempt is given up at once and no entry is
    // started.
    if (roomID <= 0) return watch.giveUpRoom("UI_RoomNotOpened");
    watch.watchForStuck();  // anew: the service may have taken its time to name the room
    entry.goToRoom(1, roomID);
}

void LogicManager::joinTable(int seat) {
    // Leaving clears the flag in leaveGame(), leaveTable() and leaveRoom(), and when the player is
    // forced out of a game, so a seat request that arrives after one of these is ignored.
    if (seating.isGameWanted) seating.joinTable(seat);  // else the player has stood up since
}

void LogicManager::onScreen(const std::string& screen) {
    if (screen == ScreenState::SCREEN_GAME) {
        // Reaching the game screen ends the watch that goToRoom() or Leaving::leaveRoom() began
        // with watchForStuck().
        watch.notStuck();
        PurchasingManager::instance().renewal.onRoom();
        // The gifts for playing: a start that leads into an open game skips home, which asks for them.
        if (!RoomTypesManager::instance().roomBonusInitiated) CommunityManager::instance().bonuses.loadTimerBonus();
    }
    // This and the popups follow on each screen, after the steps that belong to the game screen
    // alone.
    keepAlive();
    HomePopups::instance().onScreen(screen);
}

void LogicManager::setFeedbackCount(int seconds) {
    protocol().setFeedbackCount(seconds);
}

void LogicManager::onRoomDataLoaded() {
    send(LogicManagerEvent::ROOM_READY);
}

void LogicManager::onOutOfCredits(const CommunityUserProduct& product, WhenShort then) {
    if (then == WhenShort::OfferStore) return GeneralModel::instance().showWindow("noCredits", product.name);
    ui().playSound("OutOfCredits");  // the window has the same sound
}

void LogicManager::keepAlive() {
    CommunityManager::instance().self.keepAlive();
}

void LogicManager::saveSelfUserInfo() {
    const auto& self = models().game.account.selfUser;
    // Without a user in the account there is nothing to save, and the call does nothing.
    if (self) CommunityManager::instance().self.saveSelfUserInfo(*self);
}

void LogicManager::loadPlayerProfileDataByPM(PlayerModel& player) {
    CommunityManager::instance().loadPlayerProfileDataByPM(player);
}

void LogicManager::onFirstUser() {
    send(LogicManagerEvent::USER_INFO_FIRST_INIT);
}

}  // namespace tilvora
