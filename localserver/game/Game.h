#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/protocol/MethodObject.h"
#include "logic/rules/Dealer.h"

namespace tilvora::localserver {

/// One running game: who holds what, what lies on the table, whose turn it is. Nothing here waits or talks.
class Game {
public:
    struct Player {
        std::string id;
        std::vector<Tile> tiles;
        Matrix order = Matrix::rack();  // as the player had arranged them at his last turn
        bool hasMelded = false;
        bool isIn = true;
    };

    Game(int id, const std::vector<std::string>& players, Random& random);

    int id() const { return _id; }
    const Player& current() const { return _players[_turn]; }
    const Player* find(std::string_view playerID) const;
    const std::vector<Player>& players() const { return _players; }
    const Matrix& table() const { return _table; }
    size_t poolSize() const { return _pool.size(); }

    // The turn. Its moves only count when it ends with a meld.
    void addMoves(const std::string& moves);
    /// Ends it with this table, if the rules allow it.
    TurnFault meld(const std::string& tableSets, const std::string& rack);
    /// Tiles from the pool for the player whose turn it is, fewer when there are no more.
    std::vector<Tile> draw(size_t count = 1);
    void passTurn();

    /// New tiles, before the player has played.
    std::vector<Tile> reshuffle(std::string_view playerID, Random& random);
    /// Out of the game. Answers whether it was his turn.
    bool leave(std::string_view playerID);
    bool isOver() const;

    // What a message tells of it, for one who looks on.
    void addTurn(MethodObject& message, std::string_view viewerID) const;
    void addStart(MethodObject& message, std::string_view viewerID) const;
    void addView(MethodObject& message, std::string_view viewerID) const;
    /// Answers the winner.
    std::string addResult(MethodObject& message) const;

private:
    Player* player(std::string_view playerID);
    std::string rackOf(const Player& player) const;

    int _id;
    std::vector<Player> _players;
    std::vector<Tile> _pool;
    Matrix _table = Matrix::table();
    std::string _moves;  // of the running turn
    size_t _turn = 0;
};

std::string textOf(const std::vector<Tile>& tiles);

}  // namespace tilvora::localserver
