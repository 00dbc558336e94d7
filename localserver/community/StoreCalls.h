#pragma once

#include "base/LocalStore.h"
#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;

/// What can be bought for coins, and the packages of coins that the platforms' stores sell. Each receipt counts once.
class StoreCalls {
public:
    explicit StoreCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string buy(const Call& call);
    std::string credit(const Call& call);

    Accounts& _accounts;
    LocalStore _credited{"purchases"};
};

}  // namespace tilvora::localserver
