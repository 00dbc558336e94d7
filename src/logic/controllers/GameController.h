#pragma once

#include "logic/controllers/GameViewEvent.h"

namespace tilvora {

/// What the player does on the game screen: leaving, staying, and changing the room.
class GameController : public Owner {
public:
    /// Carries out the wishes of this view from now on.
    void setView(EventSource& view);

    /// Home. After a running game the skill is watched for a while, since leaving may lower it.
    void backToLobbyClicked();

private:
    void stayInRoom();
    void playNow();
    void reloadClicked();
    void settingsClicked();
    void onJoinFriendRoomClicked(GameViewEvent::Friend& wish);
    void onGiftSelected(GameViewEvent::Gift& gift);
    void roomAccessPermChanged(GameViewEvent::Access& access);
    void settingsChanged(GameViewEvent::RoomChange& change);

    void stillInGameResult(GameViewEvent::Answer& answer);
    void leaveAsAway();
    void leaveTable();
    void leaveGame();
    void joinNextGame();
};

}  // namespace tilvora
