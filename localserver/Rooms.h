#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "base/LocalStore.h"
#include "localserver/RoomTypes.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora::localserver {

struct Account;

constexpr int PUBLIC_ACCESS = 0, PRIVATE_ACCESS = 1, FRIENDS_ACCESS = 3;

/// A room and its rules. Who sits in it is the game server's matter.
struct HostedRoom {
    int32_t id = 0;
    std::string name = "Room";
    int32_t mostPlayers = 4, fewestPlayers = 2;
    std::string owner = "00000000-0000-0000-0000-000000000000";  // a membership id; this one means "no owner"
    int32_t access = PUBLIC_ACCESS;
    int32_t fromSkill = 1, toSkill = HIGHEST_SKILL, fromAge = 0, toAge = 120;
    bool hasAudio = false, hasVideo = false, isLocked = false;
    int32_t turnSeconds = TurnTimes::USUAL;
    std::string look = "RoomStyleID,1;TileDesignID,1;MeldAreaStyleID,1;ShowNumberOfTiles,true;";
    int32_t category = 1, theme = 19, extendedDataID = 0, gameType = 2;
    std::string extra;  // an element that the owner's client left here, kept as it came
};

/// Seconds for a turn: the usual ones, or the nearest that the player likes.
int turnFor(const Account& account);

/// All rooms, for both servers. Rooms are values: change a copy and save it.
class Rooms {
public:
    Rooms();

    /// Null when there is none. The pointer holds as long as the rooms do.
    const HostedRoom* find(int id) const;
    const std::map<int, HostedRoom>& all() const { return _rooms; }

    /// A new one for everybody, as its category wants it.
    const HostedRoom& open(int category, int turnSeconds = TurnTimes::USUAL);
    /// The player's own private room and the one for practice, made when there is none; the account learns of them.
    void openOwn(Account& account);
    /// The player likes other turns now, also in those two rooms. Later the owner may want others in the private one.
    void setTurns(const Account& account);
    void setTurns(int id, const Account& account);
    void save(const HostedRoom& room);

private:
    LocalStore _store{"rooms"};
    std::map<int, HostedRoom> _rooms;
};

}  // namespace tilvora::localserver
