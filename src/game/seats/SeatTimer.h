#pragma once

#include "device/Node.h"

namespace tilvora {

/// How much is left of another player's turn: a bar that empties. It turns red when ten seconds are left; one that
/// begins later stays as it is.
class SeatTimer : public Owner {
public:
    /// The art's filled bar; it is cut from the right.
    explicit SeatTimer(const NodePtr& fill) : _fill(fill), _full(fill->ownBounds()) { stop(); }

    void run(int turnTime, int timeLeft);
    void stop();
    bool isRunning() const { return _isRunning; }

private:
    void step();

    NodePtr _fill;
    Rect _full;
    double _turnTime = 0, _end = 0;  // seconds
    bool _isRunning = false, _turnsRed = false;
};

}  // namespace tilvora
