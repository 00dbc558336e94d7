#pragma once

#include <string>

#include "framework/ScreenState.h"

namespace tilvora {

class PlayerModel;
struct ProductUse;

/// What the logic manager asks of the screens above it. As it stands nobody looks, and all art is ready.
class GameShell {
public:
    virtual ~GameShell() = default;

    /// The game screen's art stands; without it no room is entered.
    virtual bool isGameDMTReady() const { return true; }
    virtual void removeGameDMT() {}
    /// A game was left open: its screen is prepared, then the room is entered.
    virtual void prepareDMTOnOpenSession() {}
    virtual void resetUI() {}

    virtual void updateScreen(const std::string& screen) { ScreenState::updateScreen(screen); }
    /// The player's settings are there, or others than before.
    virtual void updateSettings() {}
    virtual void showGameRoom() { ScreenState::updateScreen(ScreenState::SCREEN_GAME); }
    enum class Busy { Hidden, Turning };
    virtual void showBusy(Busy /*busy*/) {}
    virtual void showWindow(const std::string& /*name*/, const std::string& /*text*/ = "") {}
    virtual void playSound(const std::string& /*key*/) {}
    /// For a player who looks at something else.
    virtual void notify(const std::string& /*title*/, const std::string& /*text*/, double /*afterSeconds*/) {}
};

/// What it asks of the community service's client.
class CommunityRequests {
public:
    virtual ~CommunityRequests() = default;

    /// Asks for the rules of the room until they come.
    virtual void activateUserRoomProcess(bool /*isOn*/) {}
    /// Asks for profile and coins of the player until they come.
    virtual void activateSelfUserProcess(bool /*isOn*/) {}
    /// After a game: asks for the player's skill until it has changed.
    virtual void activateSelfUserInfoProcess(bool /*isOn*/) {}
    virtual void checkFutureSkill() {}
    virtual void keepAlive() {}
    virtual void loadPlayerProfileDataByPM(PlayerModel& /*player*/) {}

    /// What the player owns.
    virtual void loadUserProducts() {}
    /// False when it cannot even be asked for. Otherwise GameController::useProduct hears of the answer, with this use.
    virtual bool buyProduct(const ProductUse& /*use*/) { return false; }
};

}  // namespace tilvora
