#pragma once

#include <string>

namespace tilvora {

/// Where a player's picture may be loaded from, "" when there is none. Players choose these addresses and the programs
/// of others follow them: only https counts, and the hosts of our own services. A "~" at the beginning stands for the
/// community service.
std::string pictureAddress(std::string address);
/// Asks for it as large as it will be shown, in pixels.
std::string pictureAddress(const std::string& address, int side);

/// That of a player whom the social network knows by this number. Without a number, or where this build does not know
/// the network's pictures, it is the `other` one.
std::string socialPicture(const std::string& id, const std::string& other = "");

}  // namespace tilvora
