/*
 * Answers the web calls for hosted rooms: reading one, changing one and fetching its theme.
 * kinds() ties each address to a method through lambdas that hold `this`, so the object must
 * outlive the list. Rooms are looked up and stored through `_rooms`, and refusals come back as
 * error replies.
 */
#include "localserver/community/RoomCalls.h"

#include "localserver/Accounts.h"
#include "localserver/RoomFields.h"
#include "localserver/community/Call.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora::localserver {

namespace {
constexpr size_t LONGEST = 16 << 10;  // octets
}

std::vector<CallKind> RoomCalls::kinds() {
    const std::string rooms = "api/rooms.ashx/";
    const auto room = [this](const Call& call) { return this->room(call); };
    const auto theme = [this](const Call& call) { return this->theme(call); };
    return {
        {"GET", rooms + "rooms/*", Headers::Player, room},
        {"GET", rooms + "rooms/*/nocache", Headers::Player, room},
        {"POST", rooms + "rooms", Headers::Player, [this](const Call& call) { return save(call); }},
        {"GET", rooms + "roomtheme/*", Headers::Token, theme},
        {"GET", rooms + "rooms.ashx/roomtheme/*", Headers::Token, theme},
    };
}

std::string RoomCalls::room(const Call& call) const {
    const HostedRoom* room = _rooms.find(toInt(call.parts[0]));
    return room ? writeRoom(*room).write() : errorReply("Room not exists");
}

std::string RoomCalls::save(const Call& call) {
    HostedRoom room = readRoom(call.body);
    const HostedRoom* known = _rooms.find(room.id);
    // An unknown room is refused too, so this call changes existing rooms and creates none.
    if (!known || !call.player || known->owner != call.player->membershipID)
        return errorReply("Not the owner of this room");
    if (call.body.write().size() > LONGEST) return errorReply("Too much for a room");
    room.owner = known->owner;
    // A turn time that is not offered falls back to the stored one instead of failing the call.
    if (!TurnTimes::isOffered(room.turnSeconds)) room.turnSeconds = known->turnSeconds;
    // Games there cost and bring what they do in all rooms of the kind.
    room.category = known->category;
    _rooms.save(room);
    // Written from the corrected room, so that the client sees what was kept.
    return writeRoom(room).write();
}

// The layers are empty whatever the room; only the number is taken from the call.
std::string RoomCalls::theme(const Call& call) const {
    return Xml("RoomTheme").addText("ID", toText(toInt(call.parts[0]))).addText("Theme", "<Layers/>").write();
}

}  // namespace tilvora::localserver
