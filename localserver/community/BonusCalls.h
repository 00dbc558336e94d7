#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// The daily bonus, the one for joining the social network, and the ladder of gifts for time spent playing.
class BonusCalls {
public:
    explicit BonusCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string collectDaily(Account player);
    std::string collectConnect(Account player);
    int playTime(const Call& call) const;
    std::string ladder(const Call& call) const;
    std::string collectGift(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
