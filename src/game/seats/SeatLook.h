#pragma once

#include <array>
#include <string>

namespace tilvora {

/// What stands in one of the four places above the table. The first is the player's own, with a seat or without, unless
/// the only free chair is to be seen there; the others follow it in the order of the seats.
struct SeatLook {
    enum Mode {
        Hidden,
        Player,    // somebody sits there
        Sit,       // free, and the player has no seat
        Invite,    // free, and the player sits
        AddRobot,  // as before, and a robot may come
    };
    Mode mode = Hidden;
    int seat = 0;  // 1 to 4; 0: the player, who only looks on
    bool isSelf = false, isRobot = false;

    std::string playerID;  // on the game server; "" when nobody sits there
    std::string name, avatarURL;
    std::string countryCode;  // two small letters, or "" for none
    int balance = 0, skill = 0;
    int tiles = -1;           // none outside a game
    int tilesAfterTurn = -1;  // when the last turn ended; one more than before: a tile was drawn
    int robotPrice = 0;       // coins

    bool operator==(const SeatLook&) const = default;
};

constexpr int PLACES = 4;
/// As the models are now. A player without a seat sees free chairs only when they are offered.
std::array<SeatLook, PLACES> seatLooks(bool offersChairs = true);

}  // namespace tilvora
