#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// The daily bonus, the one for joining the social network, and the ladder of gifts for time spent playing.
class BonusCalls {
public:
    /// `dailyBonus`: its coins; 0 gives none.
    BonusCalls(Accounts& accounts, int dailyBonus) : _accounts(accounts), _dailyBonus(dailyBonus) {}
    std::vector<CallKind> kinds();

private:
    std::string daily(const Account& player) const;
    std::string collectDaily(Account player);
    std::string collectConnect(Account player);
    int playTime(const Call& call) const;
    std::string ladder(const Call& call) const;
    std::string collectGift(const Call& call);
    bool isBonusDue(double nextBonus) const;

    Accounts& _accounts;
    int _dailyBonus;
};

}  // namespace tilvora::localserver
