#include "logic/controllers/GameController.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "logic/model/TableModelEvent.h"
#include "logic/rules/Dealer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double RESHUFFLE_SHOWN = 1;  // seconds; the rack has been cleared by then
constexpr double ROBOT_WAITS = 5;      // seconds between two looks whether the game is over
constexpr double ROBOT_SITS = 20;      // seconds; no purchase takes longer

bool isPlaying() {
    return models().table.isSelfInGame() && game().isGameProgressStatus();
}

/// Another rack takes the place of one as it was dealt.
bool canReshuffle() {
    return models().rack.myTurnsCounter == 0 && models().rack.matrix().tiles().size() == RACK_SIZE;
}

CoinPurchases& purchases() {
    return PurchasingManager::instance().coinPurchases;
}

/// What costs coins is used once for each payment.
bool take(const ProductUse& use) {
    return use.price == 0 || purchases().take(use.productId, use.count);
}

}  // namespace

GameController::GameController() {
    logic().listen(LogicManagerEvent::ROOM_LEFT, this, &GameController::forgetRoom);
    purchases().listen(CoinPurchases::BOUGHT, this, &GameController::onBought);
    for (const EventType<>& change : {TableModelEvent::JOIN_PLAYER, TableModelEvent::GAME_START})
        models().table.listen(change, this, &GameController::checkRobots);
}

void GameController::setView(EventSource& view) {
    view.listen(GameViewEvent::BACK_TO_LOBBY_CLICKED, this, &GameController::backToLobbyClicked);
    view.listen(GameViewEvent::ABORT_LEAVE_ROOM, this, &GameController::abortQuitGame);
    view.listen(GameViewEvent::STAY_IN_ROOM, this, &GameController::stayInRoom);
    view.listen(GameViewEvent::PLAY_NOW, this, &GameController::playNow);
    view.listen(GameViewEvent::RELOAD_CLICKED, this, &GameController::reloadClicked);
    view.listen(GameViewEvent::SETTINGS_CLICKED, this, &GameController::settingsClicked);
    view.listen(GameViewEvent::STILL_IN_GAME_RESULT, this, &GameController::stillInGameResult);
    view.listen(GameViewEvent::JOIN_FRIEND_ROOM, this, &GameController::onJoinFriendRoomClicked);
    view.listen(GameViewEvent::GIFT_SELECTED, this, &GameController::onGiftSelected);
    view.listen(GameViewEvent::ROOM_ACCESS_PERMISSION_CHANGED, this, &GameController::roomAccessPermChanged);
    view.listen(GameViewEvent::SETTINGS_CHANGED, this, &GameController::settingsChanged);
}

// Leaving and staying.

void GameController::backToLobbyClicked() {
    logic().home.backToLobby();
}

void GameController::abortQuitGame() {
    game().send(GameModelEvent::QUIT_ABORTED);
}

void GameController::stayInRoom() {
    logic().echoes.keepAlive();
}

void GameController::playNow() {
    if (BasicResourceManager::instance().configuration().playNowWithNavigate) return logic().home.askToLeave();
    if (isPlaying()) return game().updateQuitPopup();
    logic().leaving.leaveRoom();
}

void GameController::reloadClicked() {
    GeneralModel::instance().showWindow("tooltip", "UI_Reloaded");
    logic().initiateReconnect();
}

void GameController::settingsClicked() {
    if (!game().room.roomID.empty()) PurchasingManager::instance().products.loadUserProducts();
}

void GameController::onJoinFriendRoomClicked(GameViewEvent::Friend& wish) {
    game().nextRoom.followedMember = wish.friendFumid;
}

void GameController::stillInGameResult(GameViewEvent::Answer& answer) {
    constexpr struct {
        std::string_view result, action;
        void (GameController::*operation)();
    } ANSWERS[] = {
        {"IGNORE", "BACK_TO_LOBBY", &GameController::leaveAsAway},
        {"IGNORE", "LEAVE_TABLE", &GameController::leaveTable},
        {"IGNORE", "LEAVE_GAME", &GameController::leaveGame},
        {"YES", "JOIN_GAME", &GameController::joinNextGame},
    };
    for (const auto& [result, action, operation] : ANSWERS) {
        if (answer.result == result && answer.action == action) return (this->*operation)();
    }
}

void GameController::leaveAsAway() {
    logic().home.backToLobby("informUserWithReasonMessage");
}

void GameController::leaveTable() {
    logic().leaving.leaveTable();
}

void GameController::leaveGame() {
    logic().leaving.leaveGame();
}

void GameController::joinNextGame() {
    game().isResultOpen = false;  // a wish that is lost on its way is made up for by the next view of the table
    if (models().table.isSelfPlayer()) return logic().seating.joinGame();
    if (const int seat = models().table.freeSeat(); seat > 0) logic().seating.joinTable(seat);
}

// What costs coins.

void GameController::tryProduct(ProductUse use) {
    ProductsModel& products = models().products;
    const std::optional<CommunityUserProduct> product = products.offered(use.productId);
    const bool isPaid = product && purchases().unused(product->id) >= use.count;
    if (!isPaid && (!products.tryToUse(use.productId, use.count) || !product)) return refuse(use);
    use.productId = product->id;
    use.price = product->price;
    if (use.price == 0) return useProduct(use);
    if (!PurchasingManager::instance().coinPurchases.buyProduct(use)) refuse(use);
}

void GameController::onBought(CoinPurchases::Bought& bought) {
    ProductUse& use = bought.use;
    const bool ownsRobot = use.seatNumber > 0 && models().products.userProducts.getProductById(use.productId);
    if (!bought.isPaid && ownsRobot) use.price = 0;
    bought.isPaid || ownsRobot ? useProduct(use) : refuse(use);
}

void GameController::useProduct(const ProductUse& use) {
    if (use.seatNumber > 0) return seatRobot(use);
    if (!logic().echoes.isInRoom()) return refuse(use);
    if (!use.targetPlayerId.empty()) {
        if (take(use)) logic().echoes.sendAGift(use.productId, use.targetPlayerId);
    } else if (use.productId == ProductsModel::PRODUCT_ID_LOCK_ROOM) {
        if (take(use)) logic().echoes.changeRoomAccessPerm(use.roomAccessPermission);
    } else {
        help(use);
    }
}

void GameController::seatRobot(const ProductUse& use) {
    if (use.roomID != game().room.roomID) return;
    // A game that began while the robot was paid for goes on without it.
    if (game().isGameProgressStatus() || !logic().echoes.isInRoom())
        return time().after(ROBOT_WAITS, this, &GameController::seatRobot, use);
    // Somebody may have taken the chair while the robot was paid for.
    const TableModel& table = models().table;
    const bool isTaken = table.getSeatList().at(static_cast<size_t>(use.seatNumber - 1)) == 0;
    const int seat = isTaken ? table.freeSeat() : use.seatNumber;
    if (seat <= 0 || !take(use)) return;
    _paidRobots.push_back({use, time().now() + ROBOT_WAITS});
    logic().echoes.activateRobot(use.memID, seat);
    time().after(ROBOT_WAITS, this, &GameController::checkRobots);
}

void GameController::checkRobots() {
    for (const PaidRobot& robot : std::exchange(_paidRobots, {})) {
        const bool isSitting = models().table.getPlayerByMemID(robot.use.memID);
        if (isSitting && models().table.isSelfInGame()) continue;
        if (isSitting || time().now() < robot.due) {
            _paidRobots.push_back(robot);
        } else {
            keepRobot(robot.use);
        }
    }
}

/// Whether it never came or had to go: the next one costs nothing.
void GameController::keepRobot(const ProductUse& use) {
    if (use.price > 0) purchases().keep(use.productId);
    refuse(use);
}

void GameController::help(const ProductUse& use) {
    // The game, or the time for another rack, may have ended while it was paid for.
    const bool isRack = use.productId == ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY;
    if (!models().table.isSelfInGame() || (isRack && !canReshuffle())) return refuse(use);
    if (isRack) {
        models().rack.onReshuffleBuyingResult(true);
        return time().restart(RESHUFFLE_SHOWN, this, &GameController::reshuffle);  // used when the new rack comes
    }
    if (!take(use)) return;
    const bool isSingle = use.productId == ProductsModel::PRODUCT_ID_SINGLE_MOVE;
    if (isSingle || use.productId == ProductsModel::PRODUCT_ID_AUTO_TURN)
        logic().autoPlay.activateFindNextTurn(isSingle ? AutoPlay::Mode::SingleMove : AutoPlay::Mode::Turns);
}

void GameController::refuse(const ProductUse& use) {
    _calledRobots.erase(use.memID);
    switch (use.productId) {
        case ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY: models().rack.onReshuffleBuyingResult(false); break;
        case ProductsModel::PRODUCT_ID_AUTO_TURN:
        case ProductsModel::PRODUCT_ID_SINGLE_MOVE: models().rack.startAutoMode({.success = false}); break;
        case ProductsModel::PRODUCT_ID_LOCK_ROOM: game().updateRoomAccessResult(false); break;
        default: break;
    }
}

void GameController::reshuffle() {
    if (models().table.isSelfInGame()) logic().actions.reshuffle();
}

void GameController::autoChooseRobot(int seat) {
    const std::vector<std::string> seated = models().table.getPlayersMembershipsList();
    const auto isSeated = [&](const std::string& robot) { return std::ranges::find(seated, robot) != seated.end(); };
    const auto isExpected = [&](const auto& called) { return called.second == seat && !isSeated(called.first); };
    if (std::ranges::any_of(_calledRobots, isExpected)) return;  // a second one would be paid for nothing
    for (const std::string& robot : BasicResourceManager::instance().configuration().robotsGUIList) {
        if (robot.empty() || isSeated(robot) || !_calledRobots.emplace(robot, seat).second) continue;
        time().after(ROBOT_SITS, this, &GameController::forgetRobot, robot);
        if (models().products.priceOf(ProductsModel::PRODUCT_ID_ADDING_ROBOT) == 0)
            return logic().echoes.activateRobot(robot, seat);
        return tryProduct({.productId = ProductsModel::PRODUCT_ID_ADDING_ROBOT,
                           .memID = robot,
                           .seatNumber = seat,
                           .roomID = game().room.roomID});
    }
}

void GameController::forgetRobot(const std::string& robot) {
    _calledRobots.erase(robot);
}

void GameController::forgetRoom() {
    time().cancel(this, &GameController::forgetRobot);
    time().cancel(this, &GameController::seatRobot);
    time().cancel(this, &GameController::checkRobots);
    checkRobots();  // those that play are used
    for (const PaidRobot& robot : std::exchange(_paidRobots, {})) keepRobot(robot.use);
    _calledRobots.clear();
}

void GameController::onGiftSelected(GameViewEvent::Gift& gift) {
    const auto receivers = static_cast<int>(std::ranges::count(gift.targetPlayerId, ',')) + 1;
    if (!models().products.allProducts.getProductById(gift.giftId)) return;
    tryProduct({.productId = gift.giftId, .count = receivers, .targetPlayerId = gift.targetPlayerId});
}

void GameController::roomAccessPermChanged(GameViewEvent::Access& access) {
    if (!game().isOwner()) return;
    const int permission = access.roomAccessPermission;
    const bool isFree = permission == Room::ROOM_ACCESS_PUBLIC ||
                        BasicResourceManager::instance().flashvarsParams().isPremium() ||
                        models().products.userProducts.getProductById(ProductsModel::PRODUCT_ID_LOCK_ROOM);
    if (isFree) return logic().echoes.changeRoomAccessPerm(permission);
    tryProduct({.productId = ProductsModel::PRODUCT_ID_LOCK_ROOM, .roomAccessPermission = permission});
}

void GameController::settingsChanged(GameViewEvent::RoomChange& change) {
    Room& room = game().room;
    room.roomSettings.reset();
    for (const auto& [key, value] : change.data) room.roomSettings.changeProperty(key, value);
    game().playerSettings.updateSettings(change.playerSettings);
    const int theme = change.logic.themeID;
    const bool isNewTheme = std::exchange(game().tmpUserRoom.themeID, theme) != theme;
    if (game().isOwner() && room.catID == 1) {
        change.logic.extendedData = room.roomSettings.getStringSettings();
        CommunityManager::instance().rooms.saveUserRoom(change.logic);
    }
    isNewTheme ? ui().replaceTheme(theme) : GeneralModel::instance().updateSettings();
}

}  // namespace tilvora
