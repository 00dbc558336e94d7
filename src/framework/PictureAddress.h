#pragma once

#include <string>

namespace tilvora {

/// Where a player's picture may be loaded from, "" when there is none. Players choose these addresses and the programs
/// of others follow them: only https counts, and the hosts of our own services. A "~" at the beginning stands for the
/// community service.
std::string pictureAddress(std::string address);
/// Asks for it as large as it will be shown, in pixels.
std::string pictureAddress(const std::string& address, int side);

/// The address of a player's picture in the social network, by their id there. Without an id, or in a build that is not
/// told where these pictures lie, it is `other`.
std::string socialPicture(const std::string& id, const std::string& other = "");

}  // namespace tilvora
