/*
 * Finds the room for a player's wish and says whether they may enter. A room named by its ID comes
 * first, then a friend to follow, then a category, where practice rooms go their own way. Nobody
 * is seated here: sessions and tables are only read, while rooms may be opened and friends
 * accepted. judge decides about rooms that exist already, and its refusal goes back along with the
 * room's ID.
 */
#include "localserver/game/RoomDoor.h"

#include <algorithm>

#include "base/TextTools.h"
#include "framework/protocol/ParamName.h"
#include "localserver/Accounts.h"
#include "localserver/RoomTypes.h"
#include "localserver/Rooms.h"
#include "localserver/game/Tables.h"

namespace tilvora::localserver {

// Owners pass before anything else is asked, so neither a lock nor the skill range keeps them out.
// A lock stops everybody else, friends included.
Refusal RoomDoor::judge(const HostedRoom& room, const Account& account) const {
    if (room.owner == account.membershipID) return Refusal::None;
    const Account* owner = _accounts.member(room.owner);
    const bool isWelcome = room.access == PUBLIC_ACCESS || (owner && Accounts::areFriends(*owner, account));
    if (room.isLocked || !isWelcome) return Refusal::RoomLocked;
    // The stricter of the two lower limits holds: with 0 for the room and 300 for its type, a
    // skill of 200 is refused. Both ends of the range are still allowed.
    const int fromSkill = std::max(room.fromSkill, roomType(room.category).fromSkill);
    return account.skill < fromSkill || account.skill > room.toSkill ? Refusal::WrongSkill : Refusal::None;
}

RoomDoor::Answer RoomDoor::find(const Session& session, const MethodObject& wish) {
    const Account* account = _accounts.member(session.membership);
    if (!account) return {.refusal = Refusal::NoSession};
    if (const int roomID = wish.getIntParam(ParamName::ROOM_ID); roomID > 0) {
        const HostedRoom* room = _rooms.find(roomID);
        if (!room) return {roomID, Refusal::RoomClosed};
        // Only owners are sent elsewhere; all others get the room they named or its refusal.
        const int other = room->owner == account->membershipID ? findWaitingFriend(*room, *account) : 0;
        if (other > 0) return {other};
        return {roomID, judge(*room, *account)};
    }
    const std::string followed = wish.getStringParam(ParamName::FOLLOW_MEM_ID);
    if (!followed.empty()) return findFriend(*account, followed);
    // Anything below the ordinary category is raised to it.
    const int category = std::max(ORDINARY_ROOMS, wish.getIntParam(ParamName::CATEGORY_ID));
    return category == PRACTICE_ROOMS ? findPractice(*account) : findAny(session, *account, category);
}

// The friend may sit in somebody else's room. Then nobody is accepted, and judge asks about that
// room's owner instead. Accepting comes before judge, which looks at the friendship again from the
// owner's side.
RoomDoor::Answer RoomDoor::findFriend(const Account& account, const std::string& membership) {
    const Session* session = _sessions.newestOf(membership);
    const HostedRoom* room = session ? _rooms.find(session->roomID) : nullptr;
    if (!room) return {.refusal = Refusal::FriendGone};
    const Account* host = room->owner == membership ? _accounts.member(membership) : nullptr;
    if (host && Accounts::areFriends(account, *host)) _accounts.accept(host->id, account.id);
    return {room->id, judge(*room, account)};
}

// Goes from the friend list to account, session, room and table. Each step that finds nothing
// leaves a null for the next, and so the answer is 0.
int RoomDoor::findWaitingFriend(const HostedRoom& own, const Account& account) const {
    if (const GameTable* table = _tables.find(own.id); table && table->people() > 0) return 0;
    std::vector<std::string> friends = split(account.friends);
    // The list holds account IDs, not memberships. Of three friends with one online, that one is
    // left; with two online the search ends.
    std::erase_if(friends, [&](const std::string& id) { return !_accounts.isOnline(toInt(id)); });
    const Account* host = friends.size() == 1 ? _accounts.withID(toInt(friends.front())) : nullptr;
    const Session* session = host ? _sessions.newestOf(host->membershipID) : nullptr;
    // A session without a connection may still name a room, but its player isn't waiting there.
    const HostedRoom* room = session && session->channel ? _rooms.find(session->roomID) : nullptr;
    const GameTable* table = room && room->owner == host->membershipID ? _tables.find(room->id) : nullptr;
    const bool isWaiting = table && table->isOpen() && table->people() == 1;
    return isWaiting && judge(*room, account) == Refusal::None ? room->id : 0;
}

// Takes a copy of the account, since the room's ID may change in it. It is saved only when a room
// was opened.
RoomDoor::Answer RoomDoor::findPractice(Account account) {
    // Friends who have followed the player may play on there: then it is another one.
    const GameTable* table = _tables.find(account.practiceRoomID);
    if (table && table->game) account.practiceRoomID = 0;
    if (!_rooms.find(account.practiceRoomID)) {
        _rooms.openOwn(account);
        _accounts.save(account);
    }
    return {account.practiceRoomID};
}

// The skill is checked first, so that no room is opened for players who may not use it.
RoomDoor::Answer RoomDoor::findAny(const Session& session, const Account& account, int category) {
    if (account.skill < roomType(category).fromSkill) return {.refusal = Refusal::WrongSkill};
    const int turn = turnFor(account);
    // Where the most people wait for another one.
    int best = 0, most = -1;
    for (const auto& [id, room] : _rooms.all()) {
        const bool isPublic = room.access == PUBLIC_ACCESS && !room.isLocked;
        // Leaving out the room that the player came from keeps a change of rooms from leading
        // straight back.
        if (room.category != category || !isPublic || id == session.lastRoomID) continue;
        const bool isLiked = room.turnSeconds >= account.shortestTurn && room.turnSeconds <= account.longestTurn;
        if (!isLiked || judge(room, account) != Refusal::None) continue;
        const GameTable* table = _tables.find(id);
        const int people = table ? table->people() : 0;
        // Only more people than before win, so the first of equal rooms stays. Starting from -1
        // lets an empty room count: of 0, 2, 2 and 1 people, the second room is taken.
        if (people <= most || (table && !table->isOpen())) continue;
        if (people == 0 && room.turnSeconds != turn) continue;  // other turns are only for company
        // People are counted by seats, which outlast a lost connection. Without this check a
        // player could be sent to wait with somebody who is gone.
        if (people > 0 && !_sessions.isAnybodyIn(id)) continue;
        best = id;
        most = people;
    }
    return {best > 0 ? best : _rooms.open(category, turn).id};
}

}  // namespace tilvora::localserver
