#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
struct Account;

/// The friends of each player. Players who follow a link take its owner for a friend. The owner does so when they come
/// in, see RoomDoor.
class FriendCalls {
public:
    explicit FriendCalls(Accounts& accounts) : _accounts(accounts) {}
    std::vector<CallKind> kinds();

private:
    std::string online(const Account& player) const;
    /// Whose link it was is named as the one who asked; whoever followed it has agreed, for themselves alone.
    std::string accept(const Call& call);

    Accounts& _accounts;
};

}  // namespace tilvora::localserver
