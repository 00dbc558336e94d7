#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
class Rooms;

/// The settings of rooms, their themes, and the room that a player owns.
class RoomCalls {
public:
    RoomCalls(const Accounts& accounts, Rooms& rooms) : _accounts(accounts), _rooms(rooms) {}
    std::vector<CallKind> kinds();

private:
    std::string room(const Call& call) const;
    std::string save(const Call& call);
    std::string theme(const Call& call) const;

    const Accounts& _accounts;
    Rooms& _rooms;
};

}  // namespace tilvora::localserver
