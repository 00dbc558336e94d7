#pragma once

#include "base/Owner.h"
#include "logic/rules/Move.h"

namespace tilvora {

/// What the player does at the table: laying tiles and choosing a seat.
class TableController : public Owner {
public:
    /// Tiles were dropped on the table, from the rack or from the table.
    void play(const Move& move);

    /// Sits down there. Whoever sits already gets a robot for that seat, if it can be paid.
    void joinTableTriggered(int seat);
};

}  // namespace tilvora
