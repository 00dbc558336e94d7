#pragma once

#include <string>
#include <vector>

#include "base/Owner.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/store/ProductUse.h"

namespace tilvora {

/// The robots that the player calls to free seats of this room. Each stands in one list from the press until it plays,
/// or until what was paid for it is free for the next one.
class CalledRobots : public Owner {
public:
    CalledRobots();

    /// Calls one that is not at the table yet, if there is one; where robots cost coins, it is bought first.
    void autoChooseRobot(int seat);
    /// It is paid for, or costs nothing.
    void bring(ProductUse robot);
    /// It was not paid for.
    void forget(const ProductUse& robot);

private:
    /// Bought while the payment is under way. Paid until it can be called. Called until it plays, or does not come.
    enum class State { Bought, Paid, Called };
    struct Robot : ProductUse {
        State state = State::Bought;
        double due = 0;  // on the game's clock; once called, it sits by then, or has been refused
    };
    std::string nextRobot() const;
    void review();
    void call(Robot& robot);
    void settle(const Robot& robot);
    void callAgain();
    void onMessage(ProtocolEvent& event);
    void forgetRoom();

    std::vector<Robot> _robots;
};

}  // namespace tilvora
