#pragma once

#include "base/Callback.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

/// Another rack for coins. It is offered in the place of "Undo", for a rack as it was dealt. Whoever has laid a tile
/// finds "Undo" there, as in all later turns.
class RackPurchase : public Owner {
public:
    enum State { None, Offered, Awaited };
    struct Steps {
        Callback<> buy;
        Callback<> changed;  // the state
    };
    explicit RackPurchase(Steps steps) : _steps(std::move(steps)) {}

    State state() const { return _state; }
    void offerSoon();
    void start();
    void onResult(const RackModelEvent::Bought& result);
    /// The answer is no longer waited for. Another rack is still offered, unless a tile was laid meanwhile.
    void stop();
    void end();

private:
    void offer();
    void playShuffle();
    void fail();
    void tryAgain();
    void show(State state);

    Steps _steps;
    State _state = None;
};

}  // namespace tilvora
