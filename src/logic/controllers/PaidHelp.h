#pragma once

#include <map>
#include <string>
#include <vector>

#include "logic/rules/Tile.h"
#include "logic/store/CoinPurchases.h"

namespace tilvora {

/// Help for coins in a game: robots, another rack, automatic play, gifts, a locked room. What was paid for and could
/// not be used costs nothing the next time.
class PaidHelp : public Owner {
public:
    PaidHelp();

    /// Buys a product, then uses it; what costs nothing is used at once. Without enough coins the store is offered.
    void tryProduct(ProductUse use);

    /// Seats a robot that is not at the table yet, if there is one.
    void autoChooseRobot(int seat);

private:
    /// The community service's answer to a purchase.
    void onBought(CoinPurchases::Bought& bought);
    void useProduct(const ProductUse& use);
    void seatRobot(const ProductUse& use);
    void callRobot(const ProductUse& use);
    void callAgain();
    void checkRobots();
    void giveBack(const ProductUse& use);
    void help(const ProductUse& use);
    void refuse(const ProductUse& use);
    void reshuffle();
    void onRack();
    /// What was wished for there is not used any more: robots on their way to a seat do not come.
    void forgetRoom();

    int _stay = 0;  // in a room, counted
    struct CalledRobot {
        int seat = 0;    // to which it is on its way
        double due = 0;  // on the game's clock; it sits by then, or never will
    };
    std::map<std::string, CalledRobot> _calledRobots;  // by membership
    struct PaidRobot {
        ProductUse use;
        double due = 0;  // on the game's clock; it sits by then
    };
    std::vector<PaidRobot> _paidRobots;  // that have not played yet
    struct Rack {
        int gameID = 0;
        std::vector<Tile> tiles;
    } _returned;  // in place of which another one was asked for
};

}  // namespace tilvora
