#pragma once

#include "localserver/community/Call.h"

namespace tilvora::localserver {

class Accounts;

/// On this machine everybody is everybody's friend.
class FriendCalls {
public:
    explicit FriendCalls(const Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string online(const Call& call) const;

    const Accounts& _accounts;
};

}  // namespace tilvora::localserver
