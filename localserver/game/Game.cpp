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

Game::Game(int id, const std::vector<std::string>& players, Deal cards, size_t first)
    : _id(id), _pool(std::move(cards.pool)), _turn(first) {
    for (size_t i = 0; i < players.size(); ++i) {
        _players.push_back({.id = players[i], .tiles = std::move(cards.racks[i])});
    }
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
    endWith(player, rack);
    return fault;
}

std::vector<Tile> Game::draw(const std::string& rack) {
    endWith(_players[_turn], rack);
    return penalise(1);
}

void Game::endWith(Player& player, const std::string& rack) {
    player.missedTurns = 0;
    if (!rack.empty()) player.order.initFromString(rack);
}

std::vector<Tile> Game::penalise(size_t count) {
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
    Player* asking = player(playerID);
    if (!asking || asking->hasMelded || asking->tiles.size() != RACK_SIZE) return {};
    std::ranges::copy(asking->tiles, std::back_inserter(_pool));
    random.shuffle(_pool);
    asking->tiles.assign(_pool.end() - RACK_SIZE, _pool.end());
    _pool.resize(_pool.size() - RACK_SIZE);
    asking->order = Matrix::rack();
    return asking->tiles;
}

bool Game::leave(std::string_view playerID) {
    Player* leaving = player(playerID);
    if (!leaving) return false;
    leaving->isIn = false;
    return leaving == &_players[_turn];
}

bool Game::isOver() const {
    return _pool.empty() || std::ranges::count(_players, true, &Player::isIn) < 2 ||
           std::ranges::any_of(_players, [](const Player& player) { return player.isIn && player.tiles.empty(); });
}

Matrix Game::rackOf(const Player& player) {
    Matrix rack = Matrix::rack();
    std::vector<Tile> others = player.tiles;
    player.order.forEach([&](Tile tile, Cell cell) {
        if (std::erase(others, tile) > 0) rack.insertAt(tile, cell);
    });
    for (const Tile& tile : others) {
        if (const auto cell = rack.freeCell()) rack.insertAt(tile, *cell);
    }
    return rack;
}

std::vector<Game::Score> Game::scores() const {
    std::vector<std::vector<Tile>> racks;
    std::vector<Score> scores;
    for (const Player& player : _players) {
        if (!player.isIn) continue;
        racks.push_back(player.tiles);
        scores.push_back({&player, 0});
    }
    if (scores.empty()) return scores;
    const Result result = resultOf(racks);
    for (size_t i = 0; i < scores.size(); ++i) scores[i].points = result.scores[i];
    std::rotate(scores.begin(), scores.begin() + result.winner, scores.begin() + result.winner + 1);
    std::stable_sort(scores.begin() + 1, scores.end(),
                     [](const Score& a, const Score& b) { return a.points > b.points; });
    return scores;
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
    message.set({"Tiles", viewer ? rackOf(*viewer).getMatrixAsString() : ""});
    message.set({"TilesMove", _moves});
}

void Game::addResult(MethodObject& message) const {
    std::string ids, points, tiles;
    const std::vector<Score> places = scores();
    for (const Score& score : places) {
        ids += score.player->id + ",";
        points += std::to_string(score.points) + ",";
        tiles += textOf(score.player->tiles) + "|";
    }
    message.set({"ResPleayerID", ids});
    message.set({"ResScore", points.empty() ? "0," : points});
    message.set({"ResRack", tiles});
    message.set({"GameWinBonus", places.empty() ? "" : places.front().player->id});
}

}  // namespace tilvora::localserver
