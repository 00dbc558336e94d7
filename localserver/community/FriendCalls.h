#pragma once

#include "localserver/community/Call.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// The friends of each player. Two players become friends when one of them follows the other's link.
class FriendCalls {
public:
    explicit FriendCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string online(const Account& player) const;
    /// Whose link it was is named as the one who asked; whoever followed it has agreed.
    std::string befriend(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
