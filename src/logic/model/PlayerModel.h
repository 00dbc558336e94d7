#pragma once

#include <optional>
#include <string>

#include "framework/records/CommunityUser.h"
#include "logic/model/BaseModel.h"

namespace tilvora {

namespace PlayerModelEvent {
struct Ended;
}  // namespace PlayerModelEvent

/// One of the four seats: who sits there, and how the player stands in the game. There are always four.
class PlayerModel : public BaseModel {
public:
    explicit PlayerModel(std::string id, int seat) : _id(std::move(id)), _seatNumber(seat) {}

    const std::string& id() const { return _id; }  // "player1" to "player4"
    int seatNumber() const { return _seatNumber; }
    bool isPlayerSelf() const;
    bool isRobot() const;

    std::string playerID;      // on the game server; "" for an empty seat
    std::string membershipID;  // in the community
    bool playerIsSitting = false;
    bool playerIsActive = false;  // joined the next game
    bool playerInGame = false;    // plays the running one
    int numberOfItems = -1;       // tiles on the rack when the last turn ended; -1: none, or unknown
    int numberOfItems_temp = -1;  // less those that another player lays right now: what the panel shows
    bool hasMelded = false;       // the server has accepted a meld of theirs in this game; false also when not known
    int skippedCounter = 0;       // turns in a row that the self player lost to the clock, since they last laid a tile

    /// What the table's state says of the seat.
    struct Seat {
        bool isActive = false, isInGame = false;
        int tiles = -1;
        std::string playerID, membershipID;
    };
    void updateAllProperties(const Seat& seat);
    /// The seat is empty now.
    void updateEmptySeat();
    /// While another player lays tiles.
    void updateNumberOfItems(int tiles);
    void updateJoinGame(bool isActive);
    void updateGameNotYetStarted();
    void updateStartGame(int tiles);
    void updateTurn(int tiles);
    void updateGameEnd(const PlayerModelEvent::Ended& end);
    /// The player's time ran out. The second time in a row we ask whether somebody is still there.
    void updateSkipTurn(const std::string& skippedID);
    void updateMeldError(int code, const std::string& requestorID);
    /// The player has seen the offer to play automatically.
    void onAutoModeOffered();
    void onReshuffle();
    void updateChatMessage(const std::string& message);
    void updateInfoPopup();

    /// Asks for the profile until it comes, three times at most.
    void activatePlayerDataProcess(bool isOn);
    void updateCommunity(const CommunityUser& user);
    void updateCommunityWithSelf();
    /// None before it came.
    const std::optional<CommunityUser>& profile() const { return _profile; }
    std::string displayName() const { return _profile ? _profile->displayName : ""; }
    int skill() const { return _profile ? _profile->gameSkill : 0; }

private:
    void setTiles(int tiles);
    void store(bool isSitting, const Seat& seat);
    void beginGame();
    void takeSeatInstead();
    void onTableViewDue();
    bool needToShowAutoModePromo() const;
    void loadPlayerData();

    std::string _id;
    int _seatNumber;
    std::optional<CommunityUser> _profile;
    std::string _lastMember;         // whose it is, also after they stood up
    int _gameID = 0;                 // of the game that hasMelded speaks of
    bool _canOfferAutoMode = false;  // once a game
    int _profileLoads = 0;
    double _askedAt = 0;  // for the profile of who sits there, or sat there last
};

}  // namespace tilvora
