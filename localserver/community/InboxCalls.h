#pragma once

#include <cstdint>

#include "base/LocalStore.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

class Accounts;

/// Something in a player's inbox: a gift, or somebody who asks for one.
struct Letter {
    int32_t id = 0, receiver = 0, sender = 0;
    int32_t kind = 0;    // 98 a booster, 152 a lottery ticket, 153 coins, 154 those of a lottery
    int32_t amount = 0;  // coins
    int32_t type = 0;    // tells coins of different occasions apart
    std::string status = "given", senderName, created;
};

/// The players' inboxes. New players find a few gifts in theirs. Those of friends come from the player who was here
/// last, and the two are friends from then on; the first player has them from the game.
class InboxCalls {
public:
    explicit InboxCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string list(const Call& call);
    std::string update(const Call& call);
    std::string create(const Call& call);
    void greet(int player);
    void add(Letter letter);

    Accounts& _accounts;
    LocalStore _store{"requests"};
};

}  // namespace tilvora::localserver
