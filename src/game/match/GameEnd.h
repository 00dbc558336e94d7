#pragma once

#include "base/Single.h"
#include "logic/model/GameModelEvent.h"

namespace tilvora {

/// From the end of a game to the next one: the winner's celebration, the results, and home for a player who answers
/// neither "Continue" nor "Leave". All of it ends when the player leaves the room.
class GameEnd : public Owner, public Single<GameEnd> {
public:
    GameEnd();
    static GameEnd& i() { return instance(); }

    static constexpr double UNANSWERED = 18;  // seconds

    void show(const GameModelEvent::Ended& end);
    void cancel();

    void updateStartingGameInResults(int seconds);

private:
    void endCelebration();
    void onCelebrated();
    void showResultWindow();
    /// The seat shows it when the results have told of it.
    void takeLevel();
    void showLevel();
    void closeResultWindow();
    void coinsHaveLanded();
    void onContinue();
    void onWayChosen();
    void onOtherRoomOffered();
    void onAppActivate();
    void awaitAnswer();
    void leaveAlone();

    GameModelEvent::Ended _end;
    double _homeAt = 0;  // by time().now(), for whoever answers nothing
};

}  // namespace tilvora
