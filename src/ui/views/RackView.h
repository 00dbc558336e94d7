#pragma once

#include "logic/model/RackModelEvent.h"
#include "ui/views/BaseView.h"

namespace tilvora {

/// The player's rack, whatever it looks like. What the model tells arrives in one operation each; a game's own rack
/// draws there, and calls the base's first.
class RackView : public BaseView {
public:
    RackView() : BaseView("rack") {}

    /// The game plays for the player: some minutes, or one turn.
    bool isAutoMode() const { return _isAutoMode; }

protected:
    void setMVC() override;

    virtual void updateGameStart() {}
    virtual void updateGameEnd() {}
    virtual void updateAllProperties(RackModelEvent::Updated& /*update*/) {}
    virtual void updateGameButtons(RackModelEvent::Buttons& /*buttons*/) {}
    virtual void updatePassTurn(RackModelEvent::TurnPassed& turn);
    virtual void setTiles(RackModelEvent::TilesSet& /*tiles*/) {}
    virtual void updateTilesAdded(RackModelEvent::TilesAdded& /*tiles*/) {}
    virtual void updateTilesMove(Move& /*move*/) {}
    virtual void reshuffleBuyingResult(RackModelEvent::Bought& /*result*/) {}
    virtual void startAutoMode(RackModelEvent::AutoMode& mode);
    virtual void endAutoMode() { _isAutoMode = false; }

private:
    bool _isAutoMode = false;
};

}  // namespace tilvora
