#include "logic/model/ModelContainer.h"

namespace tilvora {

void ModelContainer::refresh() {
    game.refresh();
    for (PlayerModel& player : table.players()) player.refresh();
    table.refresh();
    rack.refresh();
}

}  // namespace tilvora
