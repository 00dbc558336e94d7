#pragma once

#include <vector>

#include "logic/controllers/CalledRobots.h"
#include "logic/rules/Tile.h"
#include "logic/store/CoinPurchases.h"

namespace tilvora {

/// Help for coins in a game: another rack, automatic play, gifts, a locked room, and robots, which it hands over when
/// they are paid. What was paid for and could not be used costs nothing the next time.
class PaidHelp : public Owner {
public:
    PaidHelp();

    /// Buys a product, then uses it; what costs nothing is used at once. Without enough coins the store is offered.
    void tryProduct(ProductUse use);

    /// Seats a robot that is not at the table yet, if there is one.
    void autoChooseRobot(int seat) { _robots.autoChooseRobot(seat); }

private:
    /// The community service's answer to a purchase.
    void onBought(CoinPurchases::Bought& bought);
    void useProduct(const ProductUse& use);
    void help(const ProductUse& use);
    void refuse(const ProductUse& use);
    void reshuffle();
    void onRack();
    /// What was wished for there is not used any more.
    void forgetRoom();

    CalledRobots _robots;
    int _stay = 0;  // in a room, counted
    struct Rack {
        int gameID = 0;
        std::vector<Tile> tiles;
    } _returned;  // in place of which another one was asked for
};

}  // namespace tilvora
