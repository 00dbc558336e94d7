/*
 * Holds the seats, the pool count and the tiles on the table, and answers questions about who
 * sits, has joined or plays. Searches run over the fixed array of seats and give pointers into it,
 * so they stay valid as long as the model, though the player in the seat may change. Updates store
 * their values before they raise an event, since the view reads them from here.
 */
#include "logic/model/TableModel.h"

#include <algorithm>

#include "framework/PARAMETERS.h"
#include "framework/ScreenState.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/TableModelEvent.h"

namespace tilvora {

namespace {

// Serves const and mutable arrays alike: auto* takes over the constness of the element found. The
// first match wins.
template <class Players, class Is>
auto* find(Players& players, Is is) {
    const auto found = std::ranges::find_if(players, is);
    return found == players.end() ? nullptr : &*found;
}

// With seats 1 and 3 taken the result is {0, 2, 0, 4}: the position tells the seat, and 0 that it
// is not free.
template <class Is>
std::vector<int> freeSeats(const std::array<PlayerModel, TableModel::SEATS>& players, Is isTaken) {
    std::vector<int> seats;
    for (const PlayerModel& player : players) seats.push_back(isTaken(player) ? 0 : player.seatNumber());
    return seats;
}

}  // namespace

const PlayerModel* TableModel::selfPlayer() const {
    return find(_players, [](const PlayerModel& player) { return player.isPlayerSelf(); });
}

PlayerModel* TableModel::selfPlayer() {
    return find(_players, [](const PlayerModel& player) { return player.isPlayerSelf(); });
}

PlayerModel* TableModel::getPlayerByID(const std::string& playerID) {
    // Without this check an empty id would match the first seat that has no player id.
    if (playerID.empty()) return nullptr;
    return find(_players, [&](const PlayerModel& player) { return player.playerID == playerID; });
}

PlayerModel* TableModel::getPlayerByMemID(const std::string& membershipID) {
    if (membershipID.empty()) return nullptr;
    return find(_players, [&](const PlayerModel& player) { return player.membershipID == membershipID; });
}

PlayerModel* TableModel::getPlayerBySeat(int seat) {
    // Seats count from 1 and the array from 0, so seat 4 is element 3.
    return seat >= 1 && seat <= SEATS ? &_players[static_cast<size_t>(seat - 1)] : nullptr;
}

PlayerModel* TableModel::getPlayerModelByID(const std::string& id) {
    return find(_players, [&](const PlayerModel& player) { return player.id() == id; });
}

bool TableModel::isSelfInGame() const {
    const PlayerModel* self = selfPlayer();
    return self && self->playerInGame;
}

bool TableModel::mayLoseGame() const {
    const PlayerModel* self = selfPlayer();
    // With nobody at the table to ask, a recent presence in a game is taken as a sign that one may
    // still run.
    return self ? self->playerInGame : ScreenState::wasLastInGamePresenceInTheLast();
}

int TableModel::selfSeatNumber() const {
    const PlayerModel* self = selfPlayer();
    // A player who is known but does not sit has no seat number here either.
    return self && self->playerIsSitting ? self->seatNumber() : -1;
}

int TableModel::numberOfPlayers() const {
    return static_cast<int>(std::ranges::count(_players, true, &PlayerModel::playerIsSitting));
}

int TableModel::numberOfJoined() const {
    return static_cast<int>(std::ranges::count(_players, true, &PlayerModel::playerIsActive));
}

bool TableModel::isFull() const {
    // The limit comes from the parameters, so a table can be full before all of SEATS are taken.
    return numberOfPlayers() >= PARAMETERS::instance().get_MAX_PLAYERS();
}

std::vector<std::string> TableModel::getPlayersMembershipsList() const {
    std::vector<std::string> memberships;
    for (const PlayerModel& player : _players) {
        // Seats without a membership are skipped, so positions in this list do not tell the seat.
        if (!player.membershipID.empty()) memberships.push_back(player.membershipID);
    }
    return memberships;
}

std::vector<int> TableModel::getSeatList() const {
    return freeSeats(_players, [](const PlayerModel& player) { return player.playerIsSitting; });
}

std::vector<int> TableModel::getPlayingList() const {
    return freeSeats(_players, [](const PlayerModel& player) { return player.playerInGame; });
}

int TableModel::freeSeat() const {
    // The array is in seat order, so the first match is the lowest seat.
    const PlayerModel* free = find(_players, [](const PlayerModel& player) { return !player.playerIsSitting; });
    return free ? free->seatNumber() : 0;
}

void TableModel::reset() {
    for (PlayerModel& player : _players) {
        player.updateJoinGame(false);
        // The id is saved before the seat is emptied and put back afterwards. So after a reset
        // getPlayerByID can still find a seat where nobody sits; check playerIsSitting as well.
        std::string playerID = player.playerID;  // who was here may come back
        player.updateEmptySeat();
        player.playerID = std::move(playerID);
    }
    _matrix = Matrix::table();
    // Called without a text, it keeps the fresh matrix and only has the view redraw it.
    setTiles();
}

void TableModel::updateJoinOrLeaveTable() {
    if (isSeen()) queue(TableModelEvent::JOIN_PLAYER);
}

void TableModel::updateStartGame(int poolCount) {
    _matrix.initFromString("");
    _poolCount = poolCount;
    if (isSeen()) queue(TableModelEvent::GAME_START);
}

void TableModel::updateAllProperties(int poolCount, const std::string& tiles) {
    // Unlike in setTiles, an empty text is passed on here and clears the table.
    _matrix.initFromString(tiles);
    _poolCount = poolCount;
    if (isSeen()) send(TableModelEvent::UPDATE_ALL);
}

void TableModel::updatePassTurn(int poolCount, const std::string& tiles) {
    const bool isGameOver = poolCount == -1;
    // A count of -1 leaves both the tiles and the old pool count standing, so poolCount() does not
    // yet say that the game is over. The event carries that news in dontDrawTile.
    if (!isGameOver) {
        _matrix.initFromString(tiles);
        _poolCount = poolCount;
    }
    if (isSeen()) send(TableModelEvent::UPDATE_PASS_TURN, {.dontDrawTile = isGameOver});
}

void TableModel::updateGameEnd() {
    if (ScreenState::isBG()) return;
    _poolCount = -1;
    _matrix.initFromString("");
    queue(TableModelEvent::GAME_END);
}

void TableModel::setTiles(const std::string& tiles) {
    // Empty is the default argument and means no change of tiles, only a redraw.
    if (!tiles.empty()) _matrix.initFromString(tiles);
    if (isSeen()) send(TableModelEvent::SET_TILES);
}

bool TableModel::updateTileMove(Move& move, Step step, Show show) {
    // A refused move ends here, so the view hears only of moves that the matrix has accepted.
    if (!_matrix.updateTileMove(move, step)) return false;
    // What another player takes back is put nowhere that can be seen.
    const bool isWhole = step != Step::Lift || move.kind() == REMOVE_FROM_TABLE;
    if (isWhole && show == Show::Yes && isSeen()) send(TableModelEvent::TILES_MOVE, move);
    return true;
}

}  // namespace tilvora
