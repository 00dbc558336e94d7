/*
 * Subscribes to the table model, whose events each land in a virtual method that does nothing
 * here, so a derived table overrides only what it draws. Unlike the rack, it hands itself to no
 * controller.
 */
#include "ui/views/TableView.h"

#include "logic/model/ModelContainer.h"

namespace tilvora {

void TableView::setMVC() {
    TableModel& table = models().table;
    table.listen(TableModelEvent::JOIN_PLAYER, this, &TableView::playerJoinTable);
    table.listen(TableModelEvent::GAME_START, this, &TableView::updateGameStart);
    table.listen(TableModelEvent::GAME_END, this, &TableView::updateGameEnd);
    table.listen(TableModelEvent::UPDATE_ALL, this, &TableView::updateAllProperties);
    table.listen(TableModelEvent::UPDATE_PASS_TURN, this, &TableView::updatePassTurn);
    table.listen(TableModelEvent::SET_TILES, this, &TableView::setTiles);
    table.listen(TableModelEvent::TILES_MOVE, this, &TableView::updateTilesMove);
}

}  // namespace tilvora
