#pragma once

#include <memory>

#include "base/Callback.h"
#include "device/Shapes.h"

namespace tilvora {

/// The bar above the rack that shows how much is left of the player's own turn. Its last ten seconds are red and heard.
class TurnTimer : public Node {
public:
    /// It stands at the stage's left edge, the bar itself over the rack's tiles. `nearEnd` is called five seconds
    /// before the turn ends.
    TurnTimer(Size size, Callback<> nearEnd);

    void run(int turnTime, int timeLeft);
    void stop();

private:
    void step();
    void alert();
    void tick();
    void tellNearEnd() { _nearEnd(); }

    Callback<> _nearEnd;
    std::shared_ptr<ColourBox> _fill;
    Size _full;
    double _turnTime = 0, _end = 0;  // seconds
};

}  // namespace tilvora
