#include "logic/model/ModelContainer.h"

namespace tilvora {

void ModelContainer::refresh() {
    game.refresh();
    table.refresh();
    rack.refresh();
    for (PlayerModel& player : table.players()) player.refresh();
}

}  // namespace tilvora
