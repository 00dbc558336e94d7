#include "game/seats/SeatNotices.h"

#include "base/Time.h"
#include "framework/SizeManager.h"
#include "framework/protocol/Refusal.h"
#include "game/board/TilesContainer.h"
#include "game/table/AutoModePanel.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

/// The player on turn: only their sets can be refused.
std::string playerOnTurn() {
    const PlayerModel* player = models().table.getPlayerByID(models().game.nextTurnPlayerID);
    return player ? player->displayName() : "";
}

/// Whose turn it was comes first: the next one may be the player's own. A name can still be on its way.
Label::Words toldOf(const std::string& player, const std::string& words) {
    if (player.empty()) return {words};
    return {"[player] - " + words, {{"[player]", player}}};
}

}  // namespace

void SeatNotices::listenTo(PlayerModel& player) {
    player.listen(PlayerModelEvent::JOIN_GAME, this, &SeatNotices::joinGame);
    player.listen(PlayerModelEvent::PLAYER_GAME_NOT_YET_STARTED, this, &SeatNotices::gameNotYetStarted);
    player.listen(PlayerModelEvent::SKIP_TURN, this, &SeatNotices::skipTurn);
    player.listen(PlayerModelEvent::MELD_POPUP, this, &SeatNotices::meldRefused);
    player.listen(PlayerModelEvent::RESHUFFLE_RESULT, this, &SeatNotices::onReshuffle);
}

void SeatNotices::joinGame(PlayerModelEvent::Joined& joined) {
    WindowsManager& windows = WindowsManager::i();
    const int minimum = AssetsManager::instance().minimumPlayers;
    const bool areEnough = joined.isActive && models().table.numberOfJoined() == minimum;
    if (joined.showWaitingPopup) {
        windows.setupWaitingForGameWindow(joined.minimumPlayersForGame);
    } else if (areEnough && openPopups().isOpen("WaitingForGameWindow")) {
        windows.setupWaitingForGameWindow(minimum);  // it says how many are missing
    }
    windows.showBeforeGame();
    if (joined.isActive && joined.isRobot) time().restart(0, this, &SeatNotices::greetRobots);  // some come together
}

/// Those who stay for another game join it while the prize or the results of the last one are looked at: no greeting.
void SeatNotices::greetRobots() {
    if (!openPopups().isOpen("WinnerWindow") && !openPopups().isOpen("resultsWindow")) playSound("AddingRobot");
}

void SeatNotices::gameNotYetStarted() {
    WindowsManager::i().setupStaringGameWindow(0);  // a countdown that still runs leads to no game
    WindowsManager::i().setupWaitingForGameWindow(AssetsManager::instance().minimumPlayers);
}

void SeatNotices::skipTurn(PlayerModelEvent::Skipped& skipped) {
    if (!skipped.selfSkiped) {
        return WindowsManager::i().showToast("playerTimeOut",
                                             toldOf(skipped.player, "UI_TimedOutTitle - UI_PenalizedWithTiles"));
    }
    playSound("Buzzer");
    WindowsManager::i().setupGeneralWindow(
        {.name = "selfTimeOut", .words = {"UI_SelfTimedOut1"}, .ok = Message::Button{}});
    if (SizeManager::i().enalbeBigTableOnTurn) TilesContainer::i().bigTable.makeTableBigger(false);
    if (skipped.showAutoModePromo) AutoModePanel::i().offerSoon();
}

void SeatNotices::meldRefused(PlayerModelEvent::MeldRefused& refusal) {
    const bool isFirst = refusal.code == Refusal::MeldTooLow || refusal.code == Refusal::MeldNotOwn;
    if (!refusal.isSelfTurn) {
        const char* reason = refusal.code == Refusal::MeldTooLow ? "UI_WrongIllegalMeldTitle" : "UI_WrongMeldTitle";
        return WindowsManager::i().showNotice("wrongMeld", toldOf(playerOnTurn(), reason), 4);
    }
    playSound("ErrorAlert");
    if (refusal.showAutoModePromo) AutoModePanel::i().offerSoon();
    if (isFirst) return WindowsManager::i().setupInvalidInitialWindow(WindowsManager::LowMeld::Refused);
    if (refusal.code == Refusal::InvalidSet) WindowsManager::i().setupInvalidSetWindow(WindowsManager::Wrong::Move);
}

void SeatNotices::onReshuffle(PlayerModelEvent::Reshuffled& rack) {
    WindowsManager::i().showNotice("onReshuffle", {"UI_PlayerReshuffle", {{"{*player*}", rack.player}}});
}

}  // namespace tilvora
