#include "game/table/TurnButtons.h"

#include "base/Loose.h"
#include "framework/RoomTypesManager.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

void PutTilesLimit::readSettings() {
    constexpr int BEGINNER = 3;  // skill levels below have no limit
    const int limit = toInt(RoomTypesManager::instance().getGeneralMobileParam("autoMeldLimitSets"));
    _perTurn = AssetsManager::instance().player.gameSkill < BEGINNER ? 0 : limit;
}

}  // namespace tilvora
