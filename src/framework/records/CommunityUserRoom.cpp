/*
 * Turns the community service's XML for a room into a record and back. One table of element names
 * and members serves both directions, so a value is written under the name it was read from. The
 * theme and the extra data stand outside the table, since each may come as nested elements or as
 * escaped text.
 */
#include "framework/records/CommunityUserRoom.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUserRoom> FIELDS[] = {
    {"RoomID", &CommunityUserRoom::id},
    {"RoomName", &CommunityUserRoom::name},
    {"RoomMaxNumOfPlayers", &CommunityUserRoom::maxNumOfPlayers},
    {"RoomMinNumOfPlayers", &CommunityUserRoom::minNumOfPlayers},
    {"OwnerMembershipID", &CommunityUserRoom::ownerMemID},
    {"AccessPermission", &CommunityUserRoom::accessPermission},
    {"RoomMinSkillLevel", &CommunityUserRoom::minSkill},
    {"RoomMaxSkillLevel", &CommunityUserRoom::maxSkill},
    {"RoomMinAge", &CommunityUserRoom::minAge},
    {"RoomMaxAge", &CommunityUserRoom::maxAge},
    {"UseAudio", &CommunityUserRoom::useAudio},
    {"UseVideo", &CommunityUserRoom::useVideo},
    {"IsLocked", &CommunityUserRoom::isLocked},
    {"TurnTimeOut", &CommunityUserRoom::turnTimeOut},
    {"ExtendedData", &CommunityUserRoom::extendedData},
    {"RoomCategoryID", &CommunityUserRoom::catID},
    {"RoomThemeID", &CommunityUserRoom::themeID},
    {"ExtendedDataID", &CommunityUserRoom::extendedDataID},
    {"GameTypeID", &CommunityUserRoom::gameTypeID},
};

/// An element that holds a document, as elements of its own or as escaped text.
Xml contentOf(const Xml& element) {
    // Text that can't be parsed gives an empty Xml, so callers may go on asking for children
    // without a test.
    if (!element.children().empty()) return element;
    return parseXml(element.text()).value_or(Xml());
}

}  // namespace

CommunityUserRoom parseUserRoomSettingsObject(const Xml& xml) {
    CommunityUserRoom room = readFields(xml, FIELDS);
    room.name = shortLine(room.name, 200);  // far longer than any that has been seen
    // From none to one day: -5 becomes 0, and 100000 becomes 86400.
    room.turnTimeOut = std::clamp(room.turnTimeOut, 0, 86'400);
    room.roomThemeID = toReal(contentOf(xml.child("RoomTheme")).child("ID").text());
    // The pointer stays null when there is no content, and parseRoomToXML relies on that to leave
    // the data out.
    if (const Xml data = contentOf(xml.child("RoomExData"))) room.roomExData = std::make_shared<Xml>(data);
    return room;
}

Xml parseRoomThemeObject(const Xml& theme) {
    return contentOf(theme.child("Theme"));
}

Xml parseRoomToXML(const CommunityUserRoom& room) {
    Xml xml("Room");
    writeFields(xml, room, FIELDS);
    if (room.roomExData) xml.addCopy(*room.roomExData);
    return xml;
}

}  // namespace tilvora
