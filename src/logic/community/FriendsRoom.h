#pragma once

#include "base/Owner.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

/// The way into the player's own room to play with friends there. The room gets the rules for it when it has others.
class FriendsRoom : public Owner {
public:
    void enter();
    void giveUp() { endStarted(); }

private:
    void onRoom(RestReply& reply);
    void onSaved(RestReply& reply);
    void goThere();
    void fail(const char* label);
};

}  // namespace tilvora
