#include "localserver/game/Game.h"

#include <algorithm>

#include "base/TextTools.h"

namespace tilvora::localserver {

namespace {

constexpr size_t MOST_MOVES = 64 << 10;  // octets; no turn has so many

std::string setsOf(const Matrix& table) {
    return join(table.getMatrixAsSets(), "");
}

}  // namespace

std::string textOf(const std::vector<Tile>& tiles) {
    std::string text;
    for (const Tile& tile : tiles) text += std::to_string(tile.value) + "," + std::to_string(tile.deck) + ";";
    return text;
}

Game::Game(int id, const std::vector<std::string>& players, Random& random) : _id(id) {
    Deal cards = deal(static_cast<int>(players.size()), random);
    for (size_t i = 0; i < players.size(); ++i) {
        _players.push_back({.id = players[i], .tiles = std::move(cards.racks[i])});
    }
    _pool = std::move(cards.pool);
    _turn = static_cast<size_t>(random.whole(0, static_cast<int>(players.size()) - 1));
}

Game::Player* Game::player(std::string_view playerID) {
    const auto found = std::ranges::find(_players, playerID, &Player::id);
    return found == _players.end() || !found->isIn ? nullptr : &*found;
}

const Game::Player* Game::find(std::string_view playerID) const {
    return const_cast<Game*>(this)->player(playerID);
}

void Game::addMoves(const std::string& moves) {
    if (_moves.size() + moves.size() < MOST_MOVES) _moves += moves;
}

TurnFault Game::meld(const std::string& tableSets, const std::string& rack) {
    Matrix after = Matrix::table();
    after.initFromString(replaceAll(tableSets, "_", ""));
    Player& player = _players[_turn];
    const TurnFault fault = checkTurn(_table, after, player.tiles, player.hasMelded);
    if (fault != TurnFault::None) return fault;
    _table = after;
    player.tiles = withoutTable(player.tiles, _table);
    player.hasMelded = true;
    player.order.initFromString(rack);
    return fault;
}

std::vector<Tile> Game::draw(size_t count) {
    count = std::min(count, _pool.size());
    std::vector<Tile> drawn(_pool.end() - static_cast<std::ptrdiff_t>(count), _pool.end());
    _pool.resize(_pool.size() - count);
    std::ranges::copy(drawn, std::back_inserter(_players[_turn].tiles));
    return drawn;
}

void Game::passTurn() {
    _moves.clear();
    if (isOver()) return;
    do _turn = (_turn + 1) % _players.size();
    while (!_players[_turn].isIn);
}

std::vector<Tile> Game::reshuffle(std::string_view playerID, Random& random) {
    Player* his = player(playerID);
    if (!his || his->hasMelded || his->tiles.size() != RACK_SIZE) return {};
    std::ranges::copy(his->tiles, std::back_inserter(_pool));
    random.shuffle(_pool);
    his->tiles.assign(_pool.end() - RACK_SIZE, _pool.end());
    _pool.resize(_pool.size() - RACK_SIZE);
    return his->tiles;
}

bool Game::leave(std::string_view playerID) {
    Player* his = player(playerID);
    if (!his) return false;
    const bool wasHisTurn = his == &_players[_turn];
    his->isIn = false;
    return wasHisTurn;
}

bool Game::isOver() const {
    return std::ranges::count(_players, true, &Player::isIn) < 2 ||
           std::ranges::any_of(_players, [](const Player& player) { return player.isIn && player.tiles.empty(); });
}

std::string Game::rackOf(const Player& player) const {
    // Everything stands where the player had put it; what is new goes behind.
    Matrix rack = Matrix::rack();
    std::vector<Tile> others = player.tiles;
    player.order.forEach([&](Tile tile, Cell cell) {
        if (std::erase(others, tile) > 0) rack.insertAt(tile, cell);
    });
    for (const Tile& tile : others) {
        if (const auto cell = rack.freeCell()) rack.insertAt(tile, *cell);
    }
    return rack.getMatrixAsString();
}

void Game::addTurn(MethodObject& message, std::string_view viewerID) const {
    std::string ids, counts;
    for (const Player& player : _players) {
        if (!player.isIn) continue;
        ids += player.id + ",";
        counts += std::to_string(player.tiles.size()) + ",";
    }
    const Player* viewer = find(viewerID);
    for (const MethodParam& param :
         std::initializer_list<MethodParam>{{"NextTurnPlayerID", current().id},
                                            {"turnTimeAdded", 0},
                                            {"PlayerIDs", ids},
                                            {"PlayerNumOfTiles", counts},
                                            {"PoolTilesCount", static_cast<int>(_pool.size())},
                                            {"PlayerRack", viewer ? textOf(viewer->tiles) : ""},
                                            {"TableSets", setsOf(_table)}}) {
        message.set(param);
    }
}

void Game::addStart(MethodObject& message, std::string_view viewerID) const {
    addTurn(message, viewerID);
    // The player with the highest key begins.
    std::string keys;
    int key = 1;
    for (const Player& player : _players)
        keys += player.id + "," + std::to_string(&player == &current() ? 13 : key++) + ";";
    message.set({"TurnKeysList", keys});
    message.set({"GameID", _id});
}

void Game::addView(MethodObject& message, std::string_view viewerID) const {
    const Player* viewer = find(viewerID);
    message.set({"GameID", _id});
    message.set({"NextTurnPlayerID", current().id});
    message.set({"PoolTilesCount", static_cast<int>(_pool.size())});
    message.set({"TableSets", setsOf(_table)});
    message.set({"Tiles", viewer ? rackOf(*viewer) : ""});
    message.set({"TilesMove", _moves});
}

std::string Game::addResult(MethodObject& message) const {
    std::vector<std::vector<Tile>> racks;
    std::vector<const Player*> players;
    for (const Player& player : _players) {
        if (!player.isIn) continue;
        racks.push_back(player.tiles);
        players.push_back(&player);
    }
    const Result result = resultOf(racks);
    std::string ids, scores, tiles;
    for (size_t i = 0; i < players.size(); ++i) {
        ids += players[i]->id + ",";
        scores += std::to_string(result.scores[i]) + ",";
        tiles += textOf(racks[i]) + "|";
    }
    const std::string winner = players.empty() ? "" : players[static_cast<size_t>(result.winner)]->id;
    message.set({"ResPleayerID", ids});
    message.set({"ResScore", scores.empty() ? "0," : scores});
    message.set({"ResRack", tiles});
    message.set({"GameWinBonus", winner});
    return winner;
}

}  // namespace tilvora::localserver
