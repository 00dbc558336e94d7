#pragma once

#include "base/Single.h"
#include "game/table/Rack.h"
#include "logic/controllers/RackViewEvent.h"

namespace tilvora {

/// The server can play for the player, some minutes or a single turn. This offers it, and asks whether to stop.
class AutoModePanel : public Owner, public Single<AutoModePanel> {
public:
    AutoModePanel() : Single("AutoModePanel") {}
    static AutoModePanel& i() { return instance(); }

    /// Hands what the player chooses to this rack from now on.
    void follow(Rack& rack);
    bool isActive() const { return _rack && _rack->isAutoMode(); }

    /// The next offer comes when what was said about the turn has been read.
    void offerSoon();
    /// The player asks for it.
    void showAutoModeOptions();
    void showStopPopup();

private:
    void offer();
    void onTouch(const Touch& touch);
    void onTurn();
    void endOffer();
    void onStart(RackModelEvent::AutoMode& mode);
    void onEnd();
    void onMinutes() { _rack->send(RackViewEvent::AUTO_MODE_CLICKED, {.isFree = true}); }
    void onSingleTurn() { _rack->send(RackViewEvent::SINGLE_MOVE_CLICKED, {.isFree = true}); }
    void onStop() { _rack->send(RackViewEvent::STOP_AUTO_MODE_CLICKED); }

    Rack* _rack = nullptr;
    bool _isBusy = false;     // the player had a window or a tile before them when the offer was last due
    bool _isOwnTurn = false;  // as the offer says
};

}  // namespace tilvora
