#pragma once

#include <memory>
#include <string>

#include "base/Single.h"
#include "game/table/Rack.h"
#include "game/table/TurnTimer.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The art of the player's rack, with its sort buttons and the turn's timer above it, and the ornament behind the whole
/// game screen.
class RackManager : public Owner, public EventSource, public Single<RackManager> {
public:
    RackManager();
    static RackManager& i() { return instance(); }

    /// The rack does what the buttons ask, and tells when the player's turn begins. Once, before the art is made.
    void follow(Rack& rack);

    ArtPiece art{"the rack", this, &RackManager::drawArt, &RackManager::onArt};
    void release();

    /// Five seconds are left of the player's turn: time for a hint to beginners.
    static constexpr EventType<> TURN_NEARLY_OVER{"turnNearlyOver"};

    /// Some art is made with the rack's, for tips and assists: "arrowTooltip1", "stop_raster_hand1",
    /// "stop_raster_assist_arrow1". Each call gives a copy, which ends with the rack's art, wherever it stands then.
    NodePtr makeHintPiece(const std::string& name);
    /// The ornament behind the game screen, as large as the stage.
    NodePtr makeOrnament();

    static constexpr int AS_DRAWN = -100, GREY = -1;
    /// The rack's colour, chosen by the player: one of these or any colour.
    void changeTheme(int colour);

private:
    void drawArt();
    void onArt(bool isReady);
    void makeSortButton(const char* part, void (Rack::*sort)());
    void onTurn(Rack::Turn& turn);
    void onButtons(TurnButtons& buttons);
    void tellNearEnd() { send(TURN_NEARLY_OVER); }
    void placeTimer();

    Rack* _rack = nullptr;
    NodePtr _rackArt, _ornament;
    std::shared_ptr<TurnTimer> _timer;
    int _colour = AS_DRAWN;
};

}  // namespace tilvora
