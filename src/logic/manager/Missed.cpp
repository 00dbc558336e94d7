/*
 * Compares two table states by their declared order, No < Seated < Joined < Playing, to find
 * changes that no message reported.
 */
#include "logic/manager/Missed.h"

namespace tilvora {

Missed missedBetween(AtTable before, AtTable now, const Absence& absence) {
    using enum AtTable;
    // Seated, then No, with an unanswered request sets `game`, since the request may have
    // succeeded.
    const bool mayHaveJoined = before == Joined || (before == Seated && absence.wasPlaceAwaited);
    return {.seat = now == No && (absence.isGameOpen || (before >= Joined && absence.isGameWanted)),
            .start = now == Playing && before != Playing,
            .end = now != Playing && (before == Playing || absence.isGameOpen),
            .game = now < Joined && mayHaveJoined};
}

}  // namespace tilvora
