#pragma once

#include <span>
#include <string_view>

#include "game/requests/WindowTable.h"

namespace tilvora {

/// Every window with examples of what it shows: those of the table of windows, and what a running game says. They open
/// over whatever is shown; those of a game need its art.
std::span<const Exhibit> gallery();

/// False when no exhibit has that name, or when it needs a table and the player is at none.
bool openExhibit(std::string_view name);

}  // namespace tilvora
