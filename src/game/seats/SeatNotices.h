#pragma once

#include "logic/model/PlayerModel.h"
#include "logic/model/PlayerModelEvent.h"

namespace tilvora {

/// What the game says of a single player: time that ran out, a refused set, a new rack.
class SeatNotices : public Owner {
public:
    void listenTo(PlayerModel& player);

private:
    void joinGame(PlayerModelEvent::Joined& joined);
    void greetRobots();
    void gameNotYetStarted();
    void skipTurn(PlayerModelEvent::Skipped& skipped);
    void meldRefused(PlayerModelEvent::MeldRefused& refusal);
    void onReshuffle(PlayerModelEvent::Reshuffled& rack);
};

}  // namespace tilvora
