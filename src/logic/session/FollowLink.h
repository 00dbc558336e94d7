#pragma once

#include <string>

#include "base/Owner.h"

namespace tilvora {

/// A link into the game can name a friend whom the player wants to follow to a table.
class FollowLink : public Owner {
public:
    void initBranch();
    /// Whose link has brought a new player; the friend is thanked once.
    std::string newPlayersFriend;

private:
    void onLink(std::string& parameters);
};

}  // namespace tilvora
