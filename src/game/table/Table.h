#pragma once

#include <set>

#include "game/board/TilesContainer.h"
#include "logic/model/TableModelEvent.h"
#include "ui/views/TableView.h"

namespace tilvora {

/// The shared table: it has the board draw what lies there, tells when the pool runs low, and shows what the others
/// have laid.
class Table final : public TableView {
public:
    Table();

protected:
    void updateGameStart() override;
    void updateGameEnd() override;
    void updateAllProperties() override;
    void updatePassTurn(TableModelEvent::TurnPassed& turn) override;
    void setTiles() override;
    void updateTilesMove(Move& move) override { _board.drawTilesMove(move); }

private:
    void draw();
    void notePool();
    void followTurn();
    void trackTableSize() const;
    void showNewTiles(bool isGameOver);
    /// Shows the sets that somebody else has won with, silently as all that others lay.
    void tellWin(const std::vector<Tile>& tiles);
    void blink(const std::set<Tile>& tiles);

    TilesContainer& _board;
    int _poolCount = 0;
    std::set<Tile> _before;  // what lay there when the turn began
    bool _wasOwnTurn = false;
};

}  // namespace tilvora
