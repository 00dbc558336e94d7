/*
 * Builds the shared models and sends one refresh through game, seats, table and rack, in that
 * order.
 */
#include "logic/model/ModelContainer.h"

namespace tilvora {

ModelContainer::ModelContainer() : Single("ModelContainer") {}
ModelContainer::~ModelContainer() = default;

void ModelContainer::refresh() {
    game.refresh();
    for (PlayerModel& player : table.players()) player.refresh();
    table.refresh();
    rack.refresh();
}

}  // namespace tilvora
