#pragma once

#include <vector>

#include "device/Node.h"

namespace tilvora {

/// Coins that fly from the daily bonus to the balance in a narrowing spiral. It fills the stage and lets touches
/// through.
class BonusCoins : public Node {
public:
    static constexpr double ARRIVAL = 1.2;  // seconds

    /// Takes the coins out of the art that they lie in.
    explicit BonusCoins(const std::vector<NodePtr>& coins);

    /// Again from the start when they are flying. `goal` is the coin beside the balance.
    void fly(const Rect& goal);

private:
    void setTime(double seconds);
    void placeCoin(size_t number, double seconds);
    void burst();
    void onArrived();

    std::vector<NodePtr> _coins;
    Rect _goal;
};

}  // namespace tilvora
