#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// Missions: games that are to be played or won, and what that brings. A new round begins when a prize is collected.
class MissionCalls {
public:
    explicit MissionCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    static std::string campaigns(const Account& player);
    std::string collect(Account account, int id);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
