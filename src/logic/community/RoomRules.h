#pragma once

#include "base/Owner.h"
#include "framework/records/CommunityUserRoom.h"
#include "logic/community/FriendsRoom.h"
#include "logic/community/PollingProcess.h"

namespace tilvora {

struct RestReply;

/// The rules of the room that the player is on the way to, and the ways to the player's own rooms, which only the
/// service knows.
class RoomRules : public Owner {
public:
    RoomRules();

    /// Asks for the rules until they come.
    void activateUserRoomProcess(bool isOn);
    bool isAsking() const { return _room.isRunning(); }

    /// Leads into the room that the service keeps for the player, alone or with robots.
    enum class OwnRoom { Private, Practice };
    void createSelfUserRoomId(OwnRoom room);
    /// Saves the rules of a room that the player owns.
    void saveUserRoom(const CommunityUserRoom& room);
    /// The way into the player's room for friends.
    FriendsRoom friendsRoom;

    /// The player goes elsewhere: polls and answers for this way end.
    void giveUp();
    /// This answer leads into no room. The player reads whether the service has refused it or could not be heard.
    static void fail(const RestReply& reply);

private:
    void loadRoomSettings();
    void onEnd();
    void onRoom(RestReply& reply);
    void onOwnRooms(OwnRoom room, RestReply& reply);
    void onSaved(RestReply& reply);

    PollingProcess _room;
};

}  // namespace tilvora
