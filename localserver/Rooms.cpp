/*
 * Keeps the rooms in memory and in the store, as XML under their ids. The constructor loads what
 * was stored; later changes go through save(), which updates both. The other methods copy a room,
 * change the copy and save it, because a change to the map alone would be lost at the next start.
 */
#include "localserver/Rooms.h"

#include <algorithm>

#include "localserver/Accounts.h"
#include "localserver/RoomFields.h"
#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

int turnFor(const Account& account) {
    // The upper limit is applied last and wins if the two cross: from 90 to 60 gives 60.
    return std::min(std::max(TurnTimes::USUAL, account.shortestTurn), account.longestTurn);
}

HostedRoom readRoom(const Xml& xml) {
    HostedRoom room = readFields(xml, ROOM_FIELDS);
    room.extra = xml.child("RoomExData").write();
    return room;
}

Xml writeRoom(const HostedRoom& room) {
    Xml xml("Room");
    writeFields(xml, room, ROOM_FIELDS);
    if (const auto extra = parseXml(room.extra)) xml.addCopy(*extra);
    return xml;
}

Rooms::Rooms() {
    for (const auto& [key, value] : _store.all()) {
        const auto xml = parseXml(value.text());
        // An entry that is not valid XML is passed over, so that the others still load.
        if (!xml) continue;
        HostedRoom room = readRoom(*xml);
        _rooms[room.id] = std::move(room);
    }
}

const HostedRoom* Rooms::find(int id) const {
    const auto found = _rooms.find(id);
    return found != _rooms.end() ? &found->second : nullptr;
}

const HostedRoom& Rooms::open(int category, int turnSeconds) {
    const RoomType& type = roomType(category);
    HostedRoom room;
    // The map is sorted by id, so its last key is the highest: after 1, 2 and 5 comes 6.
    room.id = _rooms.empty() ? 1 : _rooms.rbegin()->first + 1;
    // Stays as asked even when roomType() fell back to the ordinary rooms for seats and skill.
    room.category = category;
    room.mostPlayers = type.seats;
    room.fromSkill = type.fromSkill;
    room.turnSeconds = turnSeconds;
    save(room);
    return _rooms[room.id];
}

void Rooms::openOwn(Account& account) {
    // Only the account in the caller's hands learns the new ids; the caller has to save it.
    if (!find(account.practiceRoomID)) account.practiceRoomID = open(PRACTICE_ROOMS).id;
    setTurns(account.practiceRoomID, account);  // older rooms have the usual ones
    if (find(account.roomID)) return;
    // open() has already stored a public room without an owner, so the copy must be saved again.
    HostedRoom room = open(ORDINARY_ROOMS, turnFor(account));
    room.owner = account.membershipID;
    room.access = PRIVATE_ACCESS;
    save(room);
    account.roomID = room.id;
}

void Rooms::setTurns(const Account& account) {
    for (const int id : {account.practiceRoomID, account.roomID}) setTurns(id, account);
}

void Rooms::setTurns(int id, const Account& account) {
    const HostedRoom* found = find(id);
    if (!found) return;
    HostedRoom room = *found;
    room.turnSeconds = turnFor(account);
    save(room);
}

void Rooms::save(const HostedRoom& room) {
    _rooms[room.id] = room;
    _store.set(std::to_string(room.id), writeRoom(room).write());
}

}  // namespace tilvora::localserver
