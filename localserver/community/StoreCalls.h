#pragma once

#include "base/LocalStore.h"
#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;

/// What can be bought for coins, and the packages of coins that the platforms' stores sell. Each receipt counts once.
class StoreCalls {
public:
    StoreCalls(Accounts& accounts, bool sellsRobots) : _accounts(accounts), _sellsRobots(sellsRobots) {}
    std::vector<CallKind> kinds();

private:
    std::string buy(const Call& call);
    std::string credit(const Call& call);

    Accounts& _accounts;
    bool _sellsRobots;
    LocalStore _credited{"purchases"};
};

}  // namespace tilvora::localserver
