#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/protocol/Messages.h"
#include "logic/rules/Dealer.h"

namespace tilvora::localserver {

/// One running game: who holds what, what lies on the table, whose turn it is. Nothing here waits or talks.
class Game {
public:
    struct Player {
        std::string id;
        std::vector<Tile> tiles;
        Matrix order = Matrix::rack();  // as the player had arranged them at the end of their last turn
        bool hasMelded = false;
        bool isIn = true;
        int missedTurns = 0;  // in a row, since the player last did anything
    };

    /// The player at `first` begins.
    Game(int id, const std::vector<std::string>& players, Deal cards, size_t first);

    int id() const { return _id; }
    const Player& current() const { return _players[_turn]; }
    const Player* find(std::string_view playerID) const;
    const Matrix& table() const { return _table; }
    /// Everything stands where the player had put it; what is new goes behind.
    static Matrix rackOf(const Player& player);

    // The turn. Its moves only count when it ends with a meld. An empty rack text keeps the order of the tiles.
    /// False when it cannot be done: the tile is not there or not theirs, or the cell is taken.
    bool addMoves(const std::string& moves);
    /// Ends it with this table, if the rules allow it.
    TurnFault meld(const std::string& tableSets, const std::string& rack);
    /// Ends it with a tile from the pool.
    std::vector<Tile> draw(const std::string& rack);
    /// Tiles that the player has to take, fewer when the pool has no more.
    std::vector<Tile> penalise(size_t count);
    /// The player let the turn's time run out; answers how many turns in a row now.
    int miss() { return ++_players[_turn].missedTurns; }
    void passTurn();

    /// New tiles, before the player has played.
    std::vector<Tile> reshuffle(std::string_view playerID, Random& random);
    /// Out of the game. Answers whether it was their turn.
    bool leave(std::string_view playerID);
    /// Somebody has no more tiles, the pool is empty, or too few players are left.
    bool isOver() const;

    struct Score {
        const Player* player;
        int points;
    };
    /// The winner first.
    std::vector<Score> scores() const;

    // What a message tells of it, for one who looks on.
    void addTurn(ServerMessage& message, std::string_view viewerID) const;
    void addStart(ServerMessage& message, std::string_view viewerID) const;
    void addView(ServerMessage& message, std::string_view viewerID) const;
    void addResult(ServerMessage& message) const;

private:
    Player* player(std::string_view playerID);
    static void endWith(Player& player, const std::string& rack);
    /// The running turn has laid nothing.
    void forgetMoves();

    int _id;
    std::vector<Player> _players;
    std::vector<Tile> _pool;
    Matrix _table = Matrix::table();
    Matrix _laid = Matrix::table();  // the table with the moves of the running turn
    std::string _moves;
    size_t _turn;
};

std::string textOf(const std::vector<Tile>& tiles);

}  // namespace tilvora::localserver
