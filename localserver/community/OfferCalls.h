#pragma once

#include <string>

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;

/// What home offers at each visit. Players who have broken off a payment are offered a better package, once, unless
/// they pay for another before.
class OfferCalls {
public:
    explicit OfferCalls(Accounts& accounts) : _accounts(accounts) {}
    static constexpr int NONE = -1;

    std::vector<CallKind> kinds();
    /// 83 to 85, 20, 21 and 100 sell coins, 90 to 92 a bundle; 86 invites friends, 87 connects, 88 asks for a rating.
    int offered = NONE;

private:
    std::string offer(const Call& call);
    std::string hearTrigger(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
