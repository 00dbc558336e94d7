#pragma once

#include <optional>

#include "device/Node.h"
#include "device/Texture.h"

namespace tilvora {

/// Coins that run from one place to another, one after the other. Where they land it flashes. It lets touches through
/// and goes with its last coin.
///
///     layer->add(std::make_shared<CoinFlight>(CoinFlight::Way{.from = pile, .goal = balance}, 6, 1.2));
class CoinFlight final : public Node {
public:
    static constexpr double ARRIVAL = 0.45;  // seconds; then the first coin lands

    /// In the coordinates of what it is added to.
    struct Way {
        Point from;
        Rect goal;                // where a coin ends, as large as that
        std::optional<Point> by;  // drawn aside to there; else each takes a side of its own
    };
    /// They land for that many seconds.
    CoinFlight(const Way& way, int coins, double landing);

protected:
    void onStage() override;
    void onDestroyed() override { _coin = {}; }
    void paint(Painter& painter) const override;
    Rect paintBox() const override;

private:
    struct Coin {
        Point place;
        double size = 0, turn = 1;  // less is seen from aside
        double flash = 0;           // how much of the light where it landed is left
    };
    Point sideOf(int number) const;
    /// Without a size it is not seen.
    Coin coin(int number) const;
    void setTime(double seconds);

    Way _way;
    int _coins;
    double _landing, _seconds = 0;
    Texture _coin;
};

}  // namespace tilvora
