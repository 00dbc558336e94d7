#pragma once

#include <optional>
#include <span>
#include <vector>

#include "base/Random.h"
#include "logic/rules/Matrix.h"
#include "logic/rules/Sets.h"

namespace tilvora {

// What a game needs of whoever runs it. The server decides with these; tests and robots play by them.

constexpr int RACK_SIZE = 14;
constexpr int JOKERS = 2;  // unless the room wants more

/// Two decks of four colours, and the jokers.
std::vector<Tile> allTiles(int jokers = JOKERS);

struct Deal {
    std::vector<std::vector<Tile>> racks;
    std::vector<Tile> pool;  // drawn from the end
};
Deal deal(int players, Random& random, int jokers = JOKERS);

enum class TurnFault {
    None,
    NothingLaid,
    TilesMissing,  // the table lost tiles, or shows some that the player did not have
    InvalidSet,
    InitialTooFew,  // a first meld below 30 points
    InitialNotOwn,  // a first meld that uses the table's tiles
};
/// Whether a turn may end like this. `rack` is what the player held when it began.
TurnFault checkTurn(const Matrix& before, const Matrix& after, std::span<const Tile> rack, bool hasMelded);

/// What is left of a rack when tiles of it lie on the table.
std::vector<Tile> withoutTable(std::vector<Tile> rack, const Matrix& table);

/// Of an ended game, in the order of the racks: the winner gets what the others have left. Without an empty rack the
/// lowest one wins; a joker counts 30.
struct Result {
    int winner = 0;
    std::vector<int> scores;
};
Result resultOf(std::span<const std::vector<Tile>> racks);

/// A simple player's turn, for tests: the table with the rack's sets on it, or none when there is nothing to lay.
std::optional<Matrix> laySets(const Matrix& table, std::span<const Tile> rack, bool hasMelded);

}  // namespace tilvora
