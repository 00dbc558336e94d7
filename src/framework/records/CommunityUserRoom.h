#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace tilvora {

class Xml;

/// A room with its rules, as the community service keeps it.
struct CommunityUserRoom {
    double id = 0;
    std::string name;
    int32_t maxNumOfPlayers = 0, minNumOfPlayers = 0;
    std::string ownerMemID;
    int32_t accessPermission = 0;  // 0 public, 1 private, 2 tournament, 3 friends
    int32_t minSkill = 0, maxSkill = 0, minAge = 0, maxAge = 0;
    bool useAudio = false, useVideo = false, isLocked = false;
    int32_t turnTimeOut = 0;   // seconds
    std::string extendedData;  // the look of the room, see RoomSettings
    int32_t catID = 0, themeID = 0, extendedDataID = 0;
    double gameTypeID = 0;

    double roomThemeID = 0;                 // of the theme that the record brings along
    std::shared_ptr<const Xml> roomExData;  // others' data, written back as it came; null when there is none
};

CommunityUserRoom parseUserRoomSettingsObject(const Xml& room);
/// The theme itself: its "Layer" elements are the pictures behind the table.
Xml parseRoomThemeObject(const Xml& theme);
Xml parseRoomToXML(const CommunityUserRoom& room);

}  // namespace tilvora
