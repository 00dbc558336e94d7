#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>

#include "base/LocalStore.h"
#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// Something in a player's inbox: a gift, or somebody who asks for one.
struct Letter {
    int32_t id = 0, receiver = 0, sender = 0;
    int32_t kind = 0;    // 98 a booster, 152 a lottery ticket, 153 coins
    int32_t amount = 0;  // coins
    int32_t type = 0;    // tells coins of different occasions apart
    std::string status = "given", senderName, created;
};

/// The players' inboxes. New players find a few gifts in theirs: one of them comes from the player who was here last,
/// or else from the game.
class InboxCalls {
public:
    explicit InboxCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string list(const Account& player);
    std::string update(const Call& call);
    /// A gift for friends, or the wish for one.
    std::string create(const Call& call);
    /// The thanks for a link that has brought a new player, once for each of them.
    std::string thankFriend(const Call& call);
    void greet(const Account& player);
    /// What the receiver could not answer doesn't arrive, nor more than a few letters a day from one player.
    void add(Letter letter);
    /// False when that player has sent the receiver enough for today.
    bool countToday(const Letter& letter);

    Accounts& _accounts;
    std::string _day;                                       // the last one on which somebody sent a letter
    std::map<std::pair<int32_t, int32_t>, int> _sentToday;  // by sender and receiver
    LocalStore _store{"requests"};
};

}  // namespace tilvora::localserver
