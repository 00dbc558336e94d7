#pragma once

#include "localserver/community/Call.h"

namespace tilvora::localserver {

class Accounts;

/// Who is whose friend. A friend's link makes two players friends; nobody else is.
class FriendCalls {
public:
    explicit FriendCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string online(const Call& call) const;
    std::string befriend(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
