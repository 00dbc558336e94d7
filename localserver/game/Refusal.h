#pragma once

namespace tilvora::localserver {

/// Why the server does not do what a client asked for. Clients act on these numbers.
enum class Refusal {
    None = 0,
    NotAllowed = 1,
    WrongLogin = 1001,
    NoGameToJoin = 1361,  // the client looks at the table again
    RoomClosed = 1380,
    FriendGone = 1385,
    RoomLocked = 1388,
    NoSeat = 1403,
    WrongSkill = 1407,
    MeldTooLow = 1800,
    MeldNotOwn = 1801,
    InvalidSet = 1802,
    OutOfStep = 1803,  // of draws, moves and melds: the client looks at the table again
    NoSession = 2001,  // the client logs in again
};

}  // namespace tilvora::localserver
