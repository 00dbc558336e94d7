#pragma once

#include <span>
#include <string_view>

#include "game/requests/WindowTable.h"

namespace tilvora {

/// Every window with examples of what it shows: those of the table of windows, and what a running game says. They open
/// over whatever is shown; those of a game need its art.
std::span<const Exhibit> gallery();

/// False when it can't be opened where the player is, or when there is none of that name: the console says why.
bool openExhibit(std::string_view name);

}  // namespace tilvora
