/*
 * Ties the members of a room to their XML names in one table that serves both directions, so a
 * name changed here changes for reading and writing alike. The same text goes to clients and into
 * the store, which means that rooms saved earlier still carry the old name. The member "extra" is
 * not in the table, as it holds a whole element; the two functions treat it separately.
 */
#pragma once

#include "base/Fields.h"
#include "localserver/Rooms.h"

namespace tilvora::localserver {

/// As clients read and write a room, and as the server keeps it.
constexpr Field<HostedRoom> ROOM_FIELDS[] = {{"RoomID", &HostedRoom::id},
                                             {"RoomName", &HostedRoom::name},
                                             {"RoomMaxNumOfPlayers", &HostedRoom::mostPlayers},
                                             {"RoomMinNumOfPlayers", &HostedRoom::fewestPlayers},
                                             {"OwnerMembershipID", &HostedRoom::owner},
                                             {"AccessPermission", &HostedRoom::access},
                                             {"RoomMinSkillLevel", &HostedRoom::fromSkill},
                                             {"RoomMaxSkillLevel", &HostedRoom::toSkill},
                                             {"RoomMinAge", &HostedRoom::fromAge},
                                             {"RoomMaxAge", &HostedRoom::toAge},
                                             {"UseAudio", &HostedRoom::hasAudio},
                                             {"UseVideo", &HostedRoom::hasVideo},
                                             {"IsLocked", &HostedRoom::isLocked},
                                             {"TurnTimeOut", &HostedRoom::turnSeconds},
                                             {"ExtendedData", &HostedRoom::look},
                                             {"RoomCategoryID", &HostedRoom::category},
                                             {"RoomThemeID", &HostedRoom::theme},
                                             {"ExtendedDataID", &HostedRoom::extendedDataID},
                                             {"GameTypeID", &HostedRoom::gameType}};

// Takes the element RoomExData as text, without looking into it.
HostedRoom readRoom(const Xml& xml);
// The counterpart of readRoom(). An "extra" that cannot be parsed is left out, and the rest of the
// room is still written.
Xml writeRoom(const HostedRoom& room);

}  // namespace tilvora::localserver
