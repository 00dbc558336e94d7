#pragma once

#include <cstdint>
#include <string>

namespace tilvora {

class Xml;

/// Two players who are friends, or become so.
struct CommunityFriendship {
    std::string friendshipState;  // "Approved": no consent is needed
    uint32_t requestorID = 0;     // who asks, by user
    uint32_t requesteeID = 0;     // the player who is asked
    std::string requestMessage;
};

/// The body of the call that makes the two friends.
Xml parseFriendshipToXML(const CommunityFriendship& friendship);

}  // namespace tilvora
