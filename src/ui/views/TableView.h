#pragma once

#include "logic/model/TableModelEvent.h"
#include "ui/views/BaseView.h"

namespace tilvora {

/// The shared table, whatever it looks like. What the model tells arrives in one operation each; a game's own table
/// draws there.
class TableView : public BaseView {
public:
    TableView() : BaseView("table") {}

protected:
    void setMVC() override;

    virtual void playerJoinTable() {}  // or left it
    virtual void updateGameStart() {}
    virtual void updateGameEnd() {}
    virtual void updateAllProperties() {}
    virtual void updatePassTurn(TableModelEvent::TurnPassed& /*turn*/) {}
    virtual void setTiles() {}
    virtual void updateTilesMove(Move& /*move*/) {}
};

}  // namespace tilvora
