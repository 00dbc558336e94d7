/*
 * Brings the player into their own room in a chain of requests, each sent when the answer before
 * it has come: find the room's id, ask for its settings, save other ones if they don't fit, go
 * there. The settings are handed to models().game, and the last step reads the room's number from
 * there, so they must be taken before it runs. A step that fails ends the chain in fail, which
 * tracks a label and leaves the rest to RoomRules.
 */
#include "logic/community/FriendsRoom.h"

#include "base/Loose.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/community/RoomRules.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void FriendsRoom::gotoMyRoomAs_pwf1() {
    track("pwf_navigateToMyRoom1");
    const std::optional<CommunityUser>& self = models().game.account.selfUser;
    if (self && self->roomId > 0) return askForRoom(self->roomId);
    // New players have none yet: the service makes it.
    rest().ask(RestCalls::OWN_ROOMS, {CommunityManager::instance().userID}, this, &FriendsRoom::onOwnRooms);
}

void FriendsRoom::onOwnRooms(RestReply& reply) {
    const std::string ids = reply.document.child("Values").text();  // "PRIVATE,PRACTICE"
    // "812,813" gives 812; without a comma the whole text is read. Anything that is not a positive
    // number ends the chain.
    const int id = toInt(ids.substr(0, ids.find(',')));
    id > 0 ? askForRoom(id) : fail("pwf_err1", reply);
}

void FriendsRoom::askForRoom(int id) {
    rest().ask(RestCalls::FRIENDS_ROOM, {toText(id)}, this, &FriendsRoom::gotoMyRoomAs_pwf2);
}

void FriendsRoom::gotoMyRoomAs_pwf2(RestReply& reply) {
    if (!reply.document) return fail("pwf_err1", reply);
    models().game.takeUserRoomSettings(parseUserRoomSettingsObject(reply.document));
    // A copy: the changes below stay out of the model until the service has confirmed them in
    // onSaved.
    CommunityUserRoom room = models().game.tmpUserRoom;
    const int maxSkill = RoomTypesManager::instance().mobile().maxSkill, theme = 19;
    // All six values must fit, or the room is saved anew. The name is not compared, so a room that
    // fits keeps its own.
    if (room.catID == 1 && room.minSkill == 1 && room.maxSkill == maxSkill && room.minNumOfPlayers == 2 &&
        room.maxNumOfPlayers == 2 && room.themeID == theme) {
        track("pwf_navigateToMyRoom2_1");
        return gotoMyRoomAs_pwf3();
    }
    track("pwf_navigateToMyRoom2_2");
    room.name = "My Private Room";
    room.catID = room.minSkill = 1;
    room.maxSkill = maxSkill;
    room.minNumOfPlayers = room.maxNumOfPlayers = 2;
    room.themeID = theme;
    rest().ask(RestCalls::SET_FRIENDS_ROOM, {}, this, &FriendsRoom::onSaved, parseRoomToXML(room));
}

void FriendsRoom::onSaved(RestReply& reply) {
    if (!reply.document) return fail("pwf_setUserRoom_err1", reply);
    models().game.takeUserRoomSettings(parseUserRoomSettingsObject(reply.document));
    gotoMyRoomAs_pwf3();
}

void FriendsRoom::gotoMyRoomAs_pwf3() {
    const int roomID = toInt(models().game.room.roomID);
    if (roomID <= 0) return fail("pwf_err3", {});
    track("pwf_navigateToMyRoom3");
    models().requests().goToRoom(roomID);
    ScreenState::isPWFmode = true;  // until the player goes to another room, or home
}

void FriendsRoom::fail(const char* label, const RestReply& reply) {
    track(label);
    RoomRules::fail(reply);
}

}  // namespace tilvora
