#pragma once

#include <string>

#include "logic/model/BaseModel.h"
#include "logic/rules/Matrix.h"
#include "logic/rules/RackSort.h"

namespace tilvora {

namespace RackModelEvent {
struct AutoMode;
struct TurnPassed;
struct Updated;
}  // namespace RackModelEvent

/// The player's own rack. Its order is the player's; the server only says which tiles are there.
class RackModel : public BaseModel {
public:
    const Matrix& matrix() const { return _matrix; }
    int myTurnsCounter = 0;  // the player's turns in this game
    /// The player has had no turn yet, and holds what was dealt: as long as that is so, new tiles can be bought.
    bool isAsDealt() const;

    void updateStartGame(const std::string& tiles);
    void updateAllProperties(const std::string& tiles, const RackModelEvent::Updated& update);
    /// A rack that is not what the server says is replaced by the table's next state.
    void updatePassTurn(const std::string& tiles, const RackModelEvent::TurnPassed& turn);
    /// Without a text to compare: after automatic play, and when the game has ended.
    void updatePassTurn(const RackModelEvent::TurnPassed& turn);
    void updateGameEnd();

    enum class When { WithRefresh, AtOnce };
    void setTiles(const std::string& tiles = "", When when = When::WithRefresh);
    /// `count` is what everybody saw, also when the tiles are another player's; 0 shows nothing.
    void addTiles(const std::string& tiles, int count = 0);
    /// Lifts tiles from the rack, puts them there, or both. False when it cannot be: then nothing has changed. A tile
    /// from the table takes another cell when its own is taken.
    bool updateTileMove(Move& move, Step step = Step::LiftAndPut, Show show = Show::Yes);
    void updateGameButtons(When when = When::WithRefresh, bool undoIsSetTableToRack = false);

    /// Answer the points of the sets that were found. The move can be taken back.
    int sortByColor(Jokers jokers = Jokers::StayAside);
    int sortByNumber(Jokers jokers = Jokers::StayAside);

    void startAutoMode(const RackModelEvent::AutoMode& mode);
    void endAutoMode();
    void onReshuffleBuyingResult(bool isDone);

private:
    /// Tiles come back from the table to cells where others may stand by now.
    void findCells(Move& move) const;
    int take(RackSort&& sorted);

    Matrix _matrix = Matrix::rack();
    int _gameID = 0;  // of the game that the tiles belong to
};

}  // namespace tilvora
