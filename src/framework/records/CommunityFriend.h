#pragma once

#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// One of the player's friends, as a list of them tells it.
struct CommunityFriend {
    std::string memID;
    double id = 0;
    std::string displayName;
    bool isOnline = false;
    std::string pageLocation;  // "-3": waits for friends at a table; "game": plays
    std::string avatarURL;

    /// Online, at a table, and free.
    bool isReady() const { return isOnline && pageLocation == "-3"; }
};

/// Reads a "FriendList", or a "MinUserList", which says less.
std::vector<CommunityFriend> parseFriendsDataObject(const Xml& list);

}  // namespace tilvora
