#pragma once

#include <string>

namespace tilvora {

class PlayerModel;
struct CommunityUserProduct;

/// Seconds after its time that a message of the game server may still come, for `setFeedbackCount`.
inline constexpr int LATE_ANSWER = 4;

/// What follows when the coins are too few for a product.
enum class WhenShort { OfferStore, OnlySound };

/// What the models ask of the managers. Without managers the questions go nowhere, so the state can be tested alone.
class GameRequests {
public:
    virtual ~GameRequests() = default;

    /// The whole state of the table, because ours cannot be right.
    virtual void getTableView() {}
    virtual void joinTable(int /*seat*/) {}
    /// Into a room of the player's own, whose number the service has told; 0 when it told none.
    virtual void goToRoom(int /*roomID*/) {}
    /// There is no way into the room that was wished for, and the player reads these words.
    virtual void giveUpRoom(const char* /*reason*/) {}
    /// Another screen is shown.
    virtual void onScreen(const std::string& /*screen*/) {}
    /// Reconnects unless the server says something within that time.
    virtual void setFeedbackCount(int /*seconds*/) {}
    virtual void initiateReconnect() {}
    /// Takes the player home.
    virtual void navigateToReferencePage() {}
    virtual bool isGoingHome() const { return false; }
    /// The rules of the room are here: the way into it goes on.
    virtual void onRoomDataLoaded() {}

    /// Tells the community service that the player plays.
    virtual void keepAlive() {}
    virtual void saveSelfUserInfo() {}
    virtual void loadPlayerProfileDataByPM(PlayerModel& /*player*/) {}
    virtual void onOutOfCredits(const CommunityUserProduct& /*product*/, WhenShort /*then*/) {}
};

}  // namespace tilvora
