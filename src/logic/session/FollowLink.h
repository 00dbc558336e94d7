#pragma once

#include <string>

#include "base/Owner.h"

namespace tilvora {

/// A link into the game can name a friend whom the player wants to follow to a table.
class FollowLink : public Owner {
public:
    void initBranch();
    /// The friend whose link has brought a new player, and who is thanked for it once.
    std::string newPlayersFriend;

private:
    void onLink(std::string& parameters);
};

}  // namespace tilvora
