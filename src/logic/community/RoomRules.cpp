#include "logic/community/RoomRules.h"

#include "base/TextTools.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/channel/TCPConnector.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

RoomRules::RoomRules() : _room([this] { loadRoomSettings(); }, [this] { onEnd(); }) {}

void RoomRules::giveUp() {
    _room.stop();
    endStarted();
    friendsRoom.giveUp();
}

void RoomRules::fail(const RestReply& reply) {
    models().requests().giveUpRoom(reply.isLost ? "UI_CheckInternet" : "UI_RoomNotOpened");
}

void RoomRules::activateUserRoomProcess(bool isOn) {
    if (!isOn) return _room.stop();
    const Configuration& settings = configuration();
    _room.start({settings.userRoomProcessInterval, settings.userRoomProcessRepeat});
}

void RoomRules::loadRoomSettings() {
    const std::string& room = models().game.room.roomID;
    if (room.empty()) return;
    const RestCall& call = ScreenState::isPWFmode ? RestCalls::ROOM_UNCACHED : RestCalls::ROOM;
    rest().ask(call, {room}, this, &RoomRules::onRoom);
}

void RoomRules::onRoom(RestReply& reply) {
    // Without a network the connection to the game server is lost as well; the way into the room goes on with the next
    // one, so the room is not given up here.
    const bool isDown = reply.isUnsent && TCPConnector::instance().isConnected();
    if (_room.isRunning() && (isDown || !reply.error.empty())) {
        _room.stop();
        return fail(reply);
    }
    CommunityUserRoom rules = parseUserRoomSettingsObject(reply.document);
    if (toText(rules.id) != models().game.room.roomID)
        return;  // no rules came, or those of a room that the player has left
    _room.stop();
    models().game.updateUserRoomSettings(std::move(rules));
}

void RoomRules::onEnd() {
    // An address that has once given rules is not to blame.
    if (!models().game.userRoomDataLoaded) CommunityManager::instance().switchREST("userRoom");
}

void RoomRules::createSelfUserRoomId(OwnRoom room) {
    rest().ask(RestCalls::OWN_ROOMS, {CommunityManager::instance().userID}, {this, &RoomRules::onOwnRooms, room});
}

void RoomRules::onOwnRooms(OwnRoom room, RestReply& reply) {
    // "PRIVATE,PRACTICE", or only the first
    const Xml values = reply.document.child("Values");
    if (reply.document && !values) track("RestTypeErr_getSelfUserRooms__RoomIDs");
    const std::vector<std::string> ids = split(values.text());
    const size_t place = room == OwnRoom::Practice;
    if (ids.size() <= place) return fail(reply);
    models().requests().goToRoom(toInt(ids[place]));
}

void RoomRules::saveUserRoom(const CommunityUserRoom& room) {
    rest().ask(RestCalls::SET_ROOM, {}, this, &RoomRules::onSaved, parseRoomToXML(room));
}

void RoomRules::onSaved(RestReply& reply) {
    CommunityUserRoom rules = parseUserRoomSettingsObject(reply.document);
    if (toText(rules.id) == models().game.room.roomID) models().game.updateUserRoomSettings(std::move(rules));
}

}  // namespace tilvora
