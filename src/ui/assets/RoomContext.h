#pragma once

#include <string>

namespace tilvora {

struct RoomType;

/// The room that the screen shows. The models may already be on their way to the next one.
struct RoomContext {
    std::string roomId;
    unsigned roomCatID = 0;
    bool isOwn = false;  // the player owns it

    /// Its row of the catalogue; not to be kept, since that may come anew. Null before the first room, or without one.
    const RoomType* type() const;
    /// It looks like a VIP room.
    bool isVIPDisplayed() const;
    /// Behind its table lies a picture of the player's country.
    bool isCountryRoom() const { return roomCatID == 11; }
    bool isOneOnOneRoom() const;
    bool showReshuffle() const;
};

}  // namespace tilvora
