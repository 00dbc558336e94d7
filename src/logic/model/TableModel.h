#pragma once

#include <array>
#include <string>
#include <vector>

#include "logic/model/BaseModel.h"
#include "logic/model/PlayerModel.h"
#include "logic/rules/Matrix.h"

namespace tilvora {

/// The table at which the player sits or watches: its four seats, the pool and the tiles that lie there.
class TableModel : public BaseModel {
public:
    static constexpr int SEATS = 4;

    std::array<PlayerModel, SEATS>& players() { return _players; }
    const std::array<PlayerModel, SEATS>& players() const { return _players; }
    /// Null when there is none. The id is the game server's.
    PlayerModel* selfPlayer();
    const PlayerModel* selfPlayer() const;
    PlayerModel* getPlayerByID(const std::string& playerID);
    PlayerModel* getPlayerByMemID(const std::string& membershipID);
    /// 1 to 4; null for any other.
    PlayerModel* getPlayerBySeat(int seat);
    /// "player1" to "player4".
    PlayerModel* getPlayerModelByID(const std::string& id);

    bool isSelfPlayer() const { return selfPlayer() != nullptr; }
    /// The player takes part in the running game.
    bool isSelfInGame() const;
    /// Leaving costs the player a game. Without a table, at home or on the way back, it may still run.
    bool mayLoseGame() const;
    int selfSeatNumber() const;  // -1 without one
    int numberOfPlayers() const;
    int numberOfJoined() const;  // players of the next game
    bool isFull() const;
    std::vector<std::string> getPlayersMembershipsList() const;
    /// An entry for each seat in order: its number when it is free, 0 when somebody sits or plays there.
    std::vector<int> getSeatList() const;
    std::vector<int> getPlayingList() const;
    /// The lowest free seat, 0 when all are taken.
    int freeSeat() const;

    const Matrix& matrix() const { return _matrix; }
    int poolCount() const { return _poolCount; }  // -1 when no game runs

    /// Everybody stands up, the table is empty.
    void reset();
    void updateJoinOrLeaveTable();
    void updateStartGame(int poolCount);
    // An empty text is an empty table.
    void updateAllProperties(int poolCount, const std::string& tiles);
    /// Without a pool (-1) the game is over: the last table stays until the result shows.
    void updatePassTurn(int poolCount, const std::string& tiles);
    void updateGameEnd();
    void setTiles(const std::string& tiles = "");
    /// Lifts tiles from the table, puts them there, or both. False when it cannot be: then nothing has changed.
    bool updateTileMove(Move& move, Step step = Step::LiftAndPut, Show show = Show::Yes);

private:
    std::array<PlayerModel, SEATS> _players{PlayerModel("player1", 1), PlayerModel("player2", 2),
                                            PlayerModel("player3", 3), PlayerModel("player4", 4)};
    Matrix _matrix = Matrix::table();
    int _poolCount = -1;
};

}  // namespace tilvora
