/*
 * Keeps the state of one game and applies turns to it. addMoves() tries moves out on `_laid` and
 * notes their text in `_moves`, while `_table` holds only what finished turns have laid. meld() or
 * draw() completes a turn, but the next player comes only with passTurn(), which also resets
 * `_laid` to `_table`. Players who leave keep their place in `_players` with `isIn` false, so
 * `_turn` and pointers to players stay valid. The remaining methods score the racks and copy the
 * state into messages for one viewer.
 */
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

// Needs a rack in `cards` for each player, in the same order, and `first` below their number.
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

bool Game::addMoves(const std::string& moves) {
    Move move = Move::parseTileMove(moves);
    if (move.entries.empty() || _moves.size() + moves.size() >= MOST_MOVES) return false;
    // What the player still holds: tiles already laid in this turn are taken off, so none can be
    // laid twice. The checks below work on copies, and a refusal there leaves the game as it was.
    std::vector<Tile> rack = withoutTable(_players[_turn].tiles, _laid);
    const std::vector<Tile> old = _table.tiles();  // nobody takes them to a rack
    for (const Move::Entry& entry : move.entries) {
        const Tile tile{static_cast<int16_t>(entry.value), static_cast<int16_t>(entry.deck)};
        if (entry.moveType == INSERT_TO_TABLE || entry.moveType == REMOVE_FROM_TABLE) return false;  // only told by us
        if (entry.moveType == RACK_TO_TABLE && std::erase(rack, tile) == 0) return false;
        if (entry.moveType == TABLE_TO_RACK && std::ranges::count(old, tile) > 0) return false;
    }
    move.setReverseMove();
    // A move that only puts or only lifts is applied as that one step; any other does both.
    const Step step = move.kind() == INSERT_TO_TABLE     ? Step::Put
                      : move.kind() == REMOVE_FROM_TABLE ? Step::Lift
                                                         : Step::LiftAndPut;
    if (!_laid.updateTileMove(move, step)) return false;
    _moves += moves;
    _players[_turn].missedTurns = 0;
    return true;
}

TurnFault Game::meld(const std::string& tableSets, const std::string& rack) {
    Matrix after = Matrix::table();
    after.initFromString(replaceAll(tableSets, "_", ""));
    Player& player = _players[_turn];
    player.missedTurns = 0;  // whoever is refused was there
    // The new table comes from the client's text, not from `_laid`, so it is checked as a whole
    // against the old table and the rack. A refusal changes nothing but the missed turns.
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
    // Tiles come from the back of the pool: with 2 left, a count of 3 yields 2, and an empty pool
    // none. They go to the current player, so this has to happen before passTurn().
    count = std::min(count, _pool.size());
    std::vector<Tile> drawn(_pool.end() - static_cast<std::ptrdiff_t>(count), _pool.end());
    _pool.resize(_pool.size() - count);
    std::ranges::copy(drawn, std::back_inserter(_players[_turn].tiles));
    return drawn;
}

void Game::forgetMoves() {
    _moves.clear();
    _laid = _table;
}

void Game::passTurn() {
    forgetMoves();
    // A finished game keeps its turn. Otherwise at least two players are in, so the loop ends: of
    // three, 2 goes on to 0, or to 1 if player 0 has left.
    if (isOver()) return;
    do _turn = (_turn + 1) % _players.size();
    while (!_players[_turn].isIn);
}

std::vector<Tile> Game::reshuffle(std::string_view playerID, Random& random) {
    Player* asking = player(playerID);
    if (!asking || asking->hasMelded || asking->tiles.size() != RACK_SIZE) return {};
    if (asking == &_players[_turn]) forgetMoves();
    // The old tiles go back before the shuffle, so the pool has enough for a new rack and ends at
    // its former size; some may return to the player.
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
    // On true the turn still rests with the player who left, until passTurn() is called.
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
        // Erasing skips tiles no longer held, and places a tile once even if the order names it
        // twice.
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
    // Brings the winner to the front and keeps the order of the others: with winner 2, A B C D
    // becomes C A B D. The sort then starts behind the first place, so points cannot displace the
    // winner.
    std::rotate(scores.begin(), scores.begin() + result.winner, scores.begin() + result.winner + 1);
    std::stable_sort(scores.begin() + 1, scores.end(),
                     [](const Score& a, const Score& b) { return a.points > b.points; });
    return scores;
}

void Game::addTurn(ServerMessage& message, std::string_view viewerID) const {
    for (const Player& player : _players) {
        if (!player.isIn) continue;
        message.players.ids.push_back(player.id);
        message.players.tiles.push_back(std::to_string(player.tiles.size()));
    }
    message.turn.nextPlayerID = current().id;
    message.table.pool = static_cast<int>(_pool.size());
    message.table.sets = setsOf(_table);
    // Only the viewer's own tiles are listed; of the others the message has just the number.
    // Someone who is not in the game gets no rack.
    if (const Player* viewer = find(viewerID)) message.rack.tiles = textOf(viewer->tiles);
}

void Game::addStart(ServerMessage& message, std::string_view viewerID) const {
    addTurn(message, viewerID);
    message.table.gameID = _id;
}

void Game::addView(ServerMessage& message, std::string_view viewerID) const {
    message.table.gameID = _id;
    message.turn.nextPlayerID = current().id;
    message.table.pool = static_cast<int>(_pool.size());
    message.table.sets = setsOf(_table);
    // The moves of the running turn go separately, since the sets do not contain them yet.
    message.table.moves = _moves;
    if (const Player* viewer = find(viewerID)) message.rack.places = rackOf(*viewer).getMatrixAsString();
}

void Game::addResult(ServerMessage& message) const {
    GameResult& result = message.result;
    for (const Score& score : scores()) {
        result.ids.push_back(score.player->id);
        result.scores.push_back(std::to_string(score.points));
    }
    // Without any player left it is the end all the same.
    if (result.scores.empty()) result.scores = {"0"};
    if (!result.ids.empty()) result.bonusFor = result.ids.front();
}

}  // namespace tilvora::localserver
