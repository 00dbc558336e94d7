#include "logic/controllers/CalledRobots.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "base/Time.h"
#include "framework/protocol/MethodName.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/TableModelEvent.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double NEXT_LOOK = 1;    // seconds
constexpr double ROBOT_COMES = 5;  // seconds after it was called

CoinPurchases& purchases() {
    return PurchasingManager::instance().coinPurchases;
}

bool isSitting(const std::string& robot) {
    return std::ranges::count(models().table.getPlayersMembershipsList(), robot) > 0;
}

}  // namespace

CalledRobots::CalledRobots() {
    logic().listen(LogicManagerEvent::ROOM_LEFT, this, &CalledRobots::forgetRoom);
    for (const EventType<>& change : {TableModelEvent::JOIN_PLAYER, TableModelEvent::GAME_START})
        models().table.listen(change, this, &CalledRobots::review);
    for (const EventType<ProtocolEvent>& line : {ProtocolEvent::RECONNECTED, ProtocolEvent::HANDSHAKE_COMPLETE})
        logic().protocol().listen(line, this, &CalledRobots::callAgain);
    logic().protocol().listen(ProtocolEvent::MESSAGE_RECEIVED, this, &CalledRobots::onMessage);
}

void CalledRobots::autoChooseRobot(int seat) {
    review();
    const auto isExpected = [&](const Robot& robot) { return robot.seatNumber == seat && !isSitting(robot.memID); };
    const ProductUse robot{
        .productId = ProductsModel::PRODUCT_ID_ADDING_ROBOT, .memID = nextRobot(), .seatNumber = seat};
    // A second one for that seat would be paid for nothing.
    if (robot.memID.empty() || std::ranges::any_of(_robots, isExpected)) return;
    _robots.push_back({robot});
    models().products.priceOf(robot.productId) == 0 ? bring(robot) : controllers().help.tryProduct(robot);
}

/// Of the first two in the list, the one that is neither at the table nor called, "" when there is none.
std::string CalledRobots::nextRobot() const {
    const std::vector<std::string>& robots = configuration().robotsGUIList;
    for (const std::string& robot : robots | std::views::take(2))
        if (!isSitting(robot) && std::ranges::find(_robots, robot, &Robot::memID) == _robots.end()) return robot;
    return "";
}

void CalledRobots::bring(ProductUse robot) {
    forget(robot);
    // The server has sent that robot by itself while the player paid: now it is another one's turn.
    if (isSitting(robot.memID)) robot.memID = nextRobot();
    if (robot.memID.empty() || (robot.price > 0 && !purchases().lend(robot.productId))) return;
    _robots.push_back({std::move(robot), State::Paid});
    review();
}

void CalledRobots::forget(const ProductUse& robot) {
    std::erase_if(_robots, [&](const Robot& called) { return called.memID == robot.memID; });
}

void CalledRobots::review() {
    for (Robot robot : std::exchange(_robots, {})) {
        if (robot.state == State::Paid) call(robot);
        const bool isLate = time().now() >= robot.due && logic().protocol().canSend();
        const bool isSettled = isLate && (!isSitting(robot.memID) || models().table.isSelfInGame());
        // A robot leaves with the player who called it. The next one of that name is the server's own.
        const bool hasGone = !models().table.isSelfPlayer();
        const bool isOver = robot.state == State::Called && (isSettled || hasGone);
        isOver ? settle(robot) : _robots.push_back(robot);
    }
    if (!_robots.empty()) time().restart(NEXT_LOOK, this, &CalledRobots::review);
}

void CalledRobots::call(Robot& robot) {
    const TableModel& table = models().table;
    // A game that began while a robot was paid for goes on without it.
    if (game().isGameProgressStatus() || !logic().echoes.isInRoom() || table.freeSeat() == 0) return;
    // Somebody may have taken the chair meanwhile.
    if (std::ranges::count(table.getSeatList(), robot.seatNumber) == 0) robot.seatNumber = table.freeSeat();
    robot.state = State::Called;
    robot.due = time().now() + ROBOT_COMES;
    logic().echoes.activateRobot(robot.memID, robot.seatNumber);
}

/// What was paid for it is used when it plays, and else there for the next one.
void CalledRobots::settle(const Robot& robot) {
    const bool isPlaying = isSitting(robot.memID) && models().table.isSelfInGame();
    if (robot.price == 0) return;
    purchases().giveBack(robot.productId);
    if (isPlaying && robot.state == State::Called) purchases().take(robot.productId);
}

/// The last connection may have lost a call: a robot that sits there now may be the server's own of that name.
void CalledRobots::callAgain() {
    for (Robot& robot : _robots)
        if (robot.state == State::Called) robot.state = State::Paid;
}

/// What was paid for a robot that does not come is there for the next one. Before a game, a robot that sits already has
/// been called twice; in a game, the call came too late, and the server's own robot of that name plays.
void CalledRobots::onMessage(ProtocolEvent& event) {
    if (event.methodName() != MethodName::START_ROBOT || !event.method.isError()) return;
    const auto last = std::ranges::max_element(_robots, {}, &Robot::due);
    if (last == _robots.end() || last->state != State::Called) return;
    if (isSitting(last->memID) && !game().isGameProgressStatus()) return;
    if (last->price > 0) purchases().giveBack(last->productId);
    _robots.erase(last);
}

void CalledRobots::forgetRoom() {
    for (const Robot& robot : std::exchange(_robots, {})) settle(robot);
}

}  // namespace tilvora
