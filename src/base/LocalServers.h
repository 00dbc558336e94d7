#pragma once

#include <string_view>

/// Where a game finds the servers on its own machine, and how it knows them.
namespace tilvora::LocalServers {

/// For games; the next two are for everything else. Where others have them, another user's stand further on.
constexpr int PORT = 7700;
/// Ports after the first one. Each game holds a line there as long as it runs, and is greeted. The servers take this
/// port first and leave it last.
constexpr int DOOR = 3;
constexpr std::string_view GREETING = "Tilvora\n";
/// Of servers that a game has started: when they break off, every open game may start them again.
constexpr std::string_view GAMES_GREETING = "Tilvora's\n";

}  // namespace tilvora::LocalServers
