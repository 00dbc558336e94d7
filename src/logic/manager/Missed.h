#pragma once

namespace tilvora {

/// How far the player has got at a table.
enum class AtTable { No, Seated, Joined, Playing };

/// What has happened to the player between two states of the table, without a message that told of it.
struct Missed {
    bool seat = false;   // others may have it now
    bool start = false;  // of the game that they are in
    bool end = false;    // of the game that they were in
    bool game = false;   // that they had joined: it runs without them, or is over, and may have cost its price
};

/// What is known beside the two states.
struct Absence {
    bool isGameOpen = false;       // the last login has listed their game, and led back to this table
    bool isGameWanted = false;     // until the second state the player had not given up the next game
    bool wasPlaceAwaited = false;  // they had asked for a seat or the next game, and heard no answer
};

Missed missedBetween(AtTable before, AtTable now, const Absence& absence);

}  // namespace tilvora
