#include "game/seats/SeatLook.h"

#include <algorithm>
#include <cctype>

#include "base/TextTools.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {

constexpr int MOST_ROBOTS = 2;  // that join by being asked

/// Anything but two letters is no country, whatever the service says.
std::string countryOf(const std::string& code) {
    const bool isCountry =
        code.size() == 2 && std::ranges::all_of(code, [](unsigned char c) { return std::isalpha(c); });
    return isCountry ? toLower(code) : "";
}

/// Coins for one more, after `before` others that are offered beside it: some may be paid already.
int robotPrice(int before) {
    const RoomContext& room = AssetsManager::instance().room;
    const std::string name = "AddingRobot_" + std::to_string(room.roomCatID);
    if (!models().products.allProducts.getProductByName(name))
        track("_SeatButton_AddingRobotProductProblem_" + std::to_string(room.roomCatID), LabelFrom::Ui);
    const ProductsModel& products = models().products;
    const auto robot = products.offered(ProductsModel::PRODUCT_ID_ADDING_ROBOT);
    const bool isPaid = robot && PurchasingManager::instance().coinPurchases.unused(robot->id) > before;
    return isPaid ? 0 : products.priceOf(ProductsModel::PRODUCT_ID_ADDING_ROBOT);
}

void fill(SeatLook& look, const CommunityUser& user) {
    look.name = user.displayName;
    look.avatarURL = user.avatarURL;
    look.countryCode = countryOf(user.countryCode);
    look.balance = user.userBalance;
    look.skill = user.gameSkill;
}

/// While tiles are laid and taken back, everybody sees how many are left.
int tilesOf(const PlayerModel& player) {
    const bool isOwn = player.isPlayerSelf() && player.playerInGame;
    return isOwn ? static_cast<int>(models().rack.matrix().tiles().size()) : player.numberOfItems_temp;
}

SeatLook playerLook(const PlayerModel& player) {
    SeatLook look{.mode = SeatLook::Player,
                  .seat = player.seatNumber(),
                  .isSelf = player.isPlayerSelf(),
                  .isRobot = player.isRobot(),
                  .playerID = player.playerID,
                  .tiles = tilesOf(player),
                  .tilesAfterTurn = player.numberOfItems};
    if (player.profile()) fill(look, *player.profile());
    return look;
}

void showOwnFigures(SeatLook& look) {
    const UserAccount& account = models().game.account;
    if (account.selfUser) fill(look, *account.selfUser);
    look.isSelf = true;
    look.balance = account.shownBalance();
    look.skill = account.shownSkill();
}

/// Where two play: the opponent, wherever they sit, or one chair. Seated players can invite to it, others sit there.
/// Whoever only watches sees both.
std::array<SeatLook, PLACES> forTwo(const std::array<SeatLook, PLACES>& looks) {
    std::array<SeatLook, PLACES> shown{looks.front()};
    size_t others = 0;
    for (const PlayerModel& player : models().table.players()) {
        if (!player.playerID.empty() && !player.isPlayerSelf() && others < 2) shown[++others] = playerLook(player);
    }
    const auto wanted = models().table.isSelfPlayer() ? SeatLook::Invite : SeatLook::Sit;
    const auto chair = std::ranges::find(looks, wanted, &SeatLook::mode);
    if (others == 0 && chair != looks.end()) shown[1] = *chair;
    return shown;
}

}  // namespace

std::array<SeatLook, PLACES> seatLooks(bool offersChairs) {
    const TableModel& table = models().table;
    const PlayerModel* self = table.selfPlayer();
    const RoomContext& room = AssetsManager::instance().room;
    const auto& players = table.players();
    int robots = static_cast<int>(std::ranges::count_if(players, &PlayerModel::isRobot)), offered = 0;
    const bool mayAddRobots =
        !models().game.isGameProgressStatus() && RoomTypesManager::instance().isAddingRobotRoom(room.roomCatID);

    std::array<SeatLook, PLACES> looks;
    for (int place = 0; place < PLACES; ++place) {
        const int first = self ? self->seatNumber() - 1 : 0;
        const PlayerModel& player = players[static_cast<size_t>((first + place) % TableModel::SEATS)];
        SeatLook& look = looks[static_cast<size_t>(place)];
        if (place == 0 && !self) {
            look.mode = SeatLook::Player;
        } else if (!player.playerID.empty()) {
            look = playerLook(player);
        } else if (!self) {
            if (offersChairs) look = {.mode = SeatLook::Sit, .seat = player.seatNumber()};
        } else if (mayAddRobots && robots < MOST_ROBOTS) {
            ++robots;
            look = {.mode = SeatLook::AddRobot, .seat = player.seatNumber(), .robotPrice = robotPrice(offered++)};
        } else {
            look = {.mode = SeatLook::Invite, .seat = player.seatNumber()};
        }
    }
    showOwnFigures(looks.front());
    // Friends, too, meet in rooms for two, though the table there has four chairs. Whoever sits there alone can fill
    // one with a robot.
    const bool isAlone = self && table.numberOfPlayers() == 1 && !models().game.isGameProgressStatus();
    const bool isForTwo = room.isOneOnOneRoom() || (models().game.tmpUserRoom.maxNumOfPlayers == 2 && !isAlone);
    if (isForTwo) looks = forTwo(looks);
    // When the others take up the places beside it, the free chair is the one that the player has left.
    const bool isFull = table.numberOfPlayers() >= (isForTwo ? 2 : TableModel::SEATS);
    const bool isChairSeen = std::ranges::count(looks, SeatLook::Sit, &SeatLook::mode) > 0;
    if (offersChairs && !self && !isFull && !isChairSeen)
        looks.front() = {.mode = SeatLook::Sit, .seat = table.freeSeat()};
    return looks;
}

}  // namespace tilvora
