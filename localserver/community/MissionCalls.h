#pragma once

#include "localserver/community/Call.h"

namespace tilvora::localserver {

class Accounts;

/// Missions: games that are to be played or won, and what that brings. A new round begins when a prize is collected.
class MissionCalls {
public:
    explicit MissionCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string campaigns(const Call& call) const;
    std::string collect(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
