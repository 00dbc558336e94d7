#pragma once

#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// The way into the player's own room to play with friends there. The room gets the rules for it when it has others.
class FriendsRoom : public Owner {
public:
    void gotoMyRoomAs_pwf1();
    void giveUp() { endStarted(); }

private:
    void onOwnRooms(RestReply& reply);
    void askForRoom(int id);
    void gotoMyRoomAs_pwf2(RestReply& reply);
    void onSaved(RestReply& reply);
    void gotoMyRoomAs_pwf3();
    void fail(const char* label, const RestReply& reply);
};

}  // namespace tilvora
