/*
 * Makes the layers of the game screen and stacks them in one holder. The layers exist from
 * construction on, so other code can fill them before setHolder() puts them on the screen. The
 * rest answers where a player's seat lies and restores the order of buttons, rack and tiles.
 */
#include "game/table/GameManager.h"

#include <algorithm>

#include "framework/SizeManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/layout/TableAreas.h"

namespace tilvora {

namespace {

NodePtr layer(const char* name) {
    auto node = std::make_shared<Node>();
    node->setName(name);
    return node;
}

}  // namespace

GameManager::GameManager()
    : Single("GameManager"),
      backHolder(layer("backHolder")),
      playersHolder(layer("playersHolder")),
      sizesHolder(std::make_shared<TableAreas>()),
      actionButtonsHolder(layer("actionButtonsHolder")),
      rackHolder(layer("rackHolder")),
      tilesHolder(layer("tilesHolder")),
      windowsHolder(layer("windowsHolder")),
      effectsHolder(layer("effectsHolder")) {
    sizesHolder->setName("sizesHolder");
}

void GameManager::setHolder(const NodePtr& holder) {
    _holder = holder;
    // The order of this list is the order of drawing: backHolder ends up lowest and effectsHolder
    // on top.
    for (const NodePtr& one : {backHolder, playersHolder, sizesHolder, actionButtonsHolder, rackHolder, tilesHolder,
                               windowsHolder, effectsHolder}) {
        _holder->add(one);
    }
}

Rect GameManager::seatBox(const std::string& playerID) const {
    const PlayerModel* player = models().table.getPlayerByID(playerID);
    // A player who isn't at the table gets an empty box.
    if (!player) return {};
    const SizeManager& sizes = SizeManager::i();
    const double width = sizes.table.width / TableModel::SEATS;
    // Seat numbers begin at 1. With seats 200 wide, seat 3 starts 400 to the right of the table's
    // left edge.
    return {sizes.table.x + width * (player->seatNumber() - 1), sizes.top.y, width, sizes.top.height};
}

void GameManager::verifyTilesHolderOnTop() {
    if (!_holder) return;
    const auto liftAbove = [&](const NodePtr& upper, const NodePtr& lower) {
        if (upper->index() < lower->index()) _holder->add(upper, lower->index());
    };
    // The rack has to go first: were the tiles lifted before it, the rack could then be raised
    // over them.
    liftAbove(rackHolder, actionButtonsHolder);
    liftAbove(tilesHolder, rackHolder);
}

}  // namespace tilvora
