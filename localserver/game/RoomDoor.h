#pragma once

#include "framework/protocol/MethodObject.h"
#include "framework/protocol/Refusal.h"
#include "localserver/game/Sessions.h"

namespace tilvora::localserver {

class Accounts;
class Rooms;
class Tables;
struct HostedRoom;

/// Which room a player comes into, and who may not.
class RoomDoor {
public:
    RoomDoor(Accounts& accounts, Rooms& rooms, const Sessions& sessions, const Tables& tables)
        : _accounts(accounts), _rooms(rooms), _sessions(sessions), _tables(tables) {}

    struct Answer {
        int roomID = 0;
        Refusal refusal = Refusal::None;
    };
    /// The wish names a room, a friend to follow, a category or nothing.
    Answer find(const Session& session, const MethodObject& wish);

private:
    /// A room that is not public is open to its owner's friends, whatever way they come.
    Refusal judge(const HostedRoom& room, const Account& account) const;
    /// In their own room players take whoever comes by their link for a friend.
    Answer findFriend(const Account& account, const std::string& membership);
    /// For players who open their own empty room while a friend waits alone in theirs: that one, since both would wait
    /// otherwise. 0 when other friends are online as well: the player may expect any of them.
    int findWaitingFriend(const HostedRoom& own, const Account& account) const;
    Answer findPractice(Account account);
    Answer findAny(const Session& session, const Account& account, int category);

    Accounts& _accounts;
    Rooms& _rooms;
    const Sessions& _sessions;
    const Tables& _tables;
};

}  // namespace tilvora::localserver
