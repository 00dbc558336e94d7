/*
 * Lets a player into a room only after two checks, first skill and then balance. Each refusal
 * shows its reason and returns false before the navigator hears of the room, so the caller can
 * leave its own screen as it is.
 */
#include "game/home/rooms/RoomDoor.h"

#include "framework/RoomTypesManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/OpenWindow.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/popups/Toast.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

bool goIntoRoom(const RoomWay& way, const RoomLock& lock) {
    if (lock.skill < lock.fromSkill) {
        playSound("LockRoom");
        WindowsManager::i().showToast("lowSkillWindow_" + std::to_string(way.category),
                                      {"UI_ReachSkill", {{"{*skill*}", std::to_string(lock.fromSkill)}}},
                                      WindowsManager::Where::Screen);
        return false;
    }
    const auto category = static_cast<unsigned>(way.category);
    const bool isOwn = way.action == "pwf";
    const int price = category == RoomTypesManager::PRACTICE_ROOM_CAT_ID
                          ? 0
                          : static_cast<int>(RoomTypesManager::instance().getRoomGamePrice(category, isOwn));
    const UserAccount& account = models().game.account;
    // A balance equal to the price is enough. Practice rooms count as 0, so no coins are needed
    // there, and an account that may return to its game passes even with too few.
    if (account.userBalance < price && !account.mayReturnToGame()) {
        openWindow("noCredits");
        return false;
    }
    playSound("Click2");
    Toast::endEarly({"UI_GameRunsOn"}, WindowsManager::holder(WindowsManager::Where::Screen));  // it may have ended
    generalView().navigatorClicked(std::string(way.action), way.category);
    return true;
}

}  // namespace tilvora
