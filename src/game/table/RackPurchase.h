#pragma once

#include "base/Callback.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

/// Another rack for coins. It is offered for a rack as it was dealt, in the place of "Undo". While tiles of this turn
/// lie on the table, a press only takes them back, one move after the other: many mean just that.
class RackPurchase : public Owner {
public:
    enum State { None, Offered, Awaited };
    struct Steps {
        Callback<> undo, buy;  // a move, a rack
        Callback<> changed;    // the state
    };
    explicit RackPurchase(Steps steps) : _steps(std::move(steps)) {}

    State state() const { return _state; }
    void offerSoon();
    void start();
    /// A move was taken back, or made.
    void onMoved();
    void onResult(const RackModelEvent::Bought& result);
    /// The answer is no longer waited for; another rack is still offered.
    void stop();
    void end();

private:
    void offer();
    void buy();
    void takeBack();
    void playShuffle();
    void fail();
    void tryAgain();
    void show(State state);

    Steps _steps;
    State _state = None;
    bool _isTakingBack = false;
};

}  // namespace tilvora
