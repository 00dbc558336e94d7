#pragma once

namespace tilvora {

namespace refusals {  // so that the short names below stay out of everybody's way

/// Why the game server does not do what a client asked for. The numbers travel; where several mean the same to us, the
/// number stands in the name.
enum Refusal : int {
    None = 0,
    NotAllowed = 1,

    // The session is over: the client logs in again.
    NoSession901 = 901,
    NoSession902 = 902,
    NoSession = 2001,
    NoSession2002 = 2002,
    // The session stands, but not on this connection: the client connects again.
    ConnectAgain903 = 903,
    ConnectAgain2003 = 2003,
    ConnectAgain2004 = 2004,

    WrongLogin = 1001,

    // "JoinRoom"
    RoomClosed = 1380,
    OtherGameOpen = 1381,
    RoomNotEntered = 1382,
    RoomLocked1384 = 1384,
    FriendGone = 1385,
    RoomLocked = 1388,

    // "JoinTable". A skill that does not suit the room is told in a good answer to "JoinRoom", too.
    NoTable1202 = 1202,
    NoTable = 1402,
    NoSeat = 1403,
    SeatAfterReconnect = 1404,
    NoGuests = 1405,
    WrongAge = 1406,
    WrongSkill = 1407,

    NoGameToJoin = 1361,  // "JoinGame": the client looks at the table again

    // "Meld"
    MeldTooLow = 1800,
    MeldNotOwn = 1801,
    InvalidSet = 1802,
    OutOfStep = 1803,  // of draws and moves, too: the client looks at the table again
    LastOutOfStep = 1810,
};

}  // namespace refusals

using refusals::Refusal;

constexpr bool isSessionOver(int code) {
    return code == Refusal::NoSession901 || code == Refusal::NoSession902 || code == Refusal::NoSession ||
           code == Refusal::NoSession2002;
}

}  // namespace tilvora
