#pragma once

#include "logic/controllers/GameViewEvent.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/StillInGame.h"
#include "ui/assets/HolidayPromotion.h"
#include "ui/views/GameView.h"

namespace tilvora {

/// The game as a whole: its countdown, its sounds, the questions that it asks the player, and its end.
class Game final : public GameView {
public:
    /// The player follows a friend into the next room.
    void joinFriendRoom(const std::string& membershipID);
    void stillInGamePopupResult(const GameViewEvent::Answer& answer);
    void showNoteText(const std::string& words);

protected:
    void setMVC() override;

private:
    void updateAllProperties();
    void onCompany();
    void prepareGame();
    void startGame();
    void updatePassTurn();
    void gameOver();
    void gameEnd(GameModelEvent::Ended& end);
    void playResult(bool hasWon);
    void resetGame();

    // Questions and notices.
    void closeTurnNotices();
    void stillInGamePopup(GameModelEvent::Question& question);
    void onStillInGameOver(const GameModelEvent::Question& question);
    void endQuestion();
    void idleTimeEnd();
    void updateQuitPopup(const Callback<>& agreed);
    void joinTablePopup(GameModelEvent::JoinTableRefused& refusal);
    void showNoSkillForVipPopup(int skill);
    void showPlayOtherRoomPopup(GameModelEvent::OtherRoom& offer);
    void forceLeavePopup();
    void showRoundTimePopup(PlayerModelEvent::Joined& joined);
    void askForRoundTime();
    void noteRoundTime();
    void addHolidayClip(HolidayPromotion::Clip& clip);

    void answer(const std::string& result, const std::string& action);
    void leave();
    void leaveAsAgreed(const Callback<>& agreed);
    void stay();
    void playNow();
    void settings();
};

}  // namespace tilvora
