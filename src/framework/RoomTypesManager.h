#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Single.h"

namespace tilvora {

class Xml;

/// One kind of room in the catalogue.
struct RoomType {
    std::string key;          // "rooms" answers for every category without a record of its own
    std::string name;         // of its drawings, and of its text: "UI_" and this
    uint32_t gamePrice = 0;   // coins a player pays for a game
    uint32_t winCredits = 0;  // coins the winner gets
    uint32_t fromSkill = 0;   // below it, the room is locked
    bool active = false;
    std::string action;             // "vip" marks a VIP room
    std::string param;              // the category, or "my_room" for a room of the player's own
    int32_t isForcedFromSkill = 0;  // above 0: rooms of this kind never ask for less
    std::string features;           // "score,reshuffle,ad_free,jokers_4"
    std::string extraFeatures;      // "adding_robot"
    bool isVip = false;
    bool isBonusCountdown = false;  // time in this room counts for the play-time bonus

    int category() const;  // 0 for "my_room"
    bool isPractice() const;
};

/// Switches and values of the catalogue that others read, with what holds when one is missing.
struct MobileSettings {
    int32_t checkOpenSessionInLast = 0;  // seconds after the last game in which an open one is looked for; 0: never
    bool groupSmartMoveActive = false;
    bool galleryImageActive = false;
    bool autoOpenGameLostBanner = false;
    bool timerBonusActive = false;
    bool showBeSocial = false;
    int32_t autoMeldLimitSets = 0;  // 0: no limit
    std::string privacyURL;
    int32_t maxSkill = 150;
    std::string checkURL;        // fetched to test the connection
    double noResponseAfter = 0;  // seconds; 0: no test
    /// Words that let a label into the analytics.
    std::vector<std::string> analyticsWords;
};

/// The room catalogue, fetched at every start, and a few values that several subsystems share.
class RoomTypesManager : public Single<RoomTypesManager> {
public:
    static constexpr unsigned ORDINARY_ROOM_CAT_ID = 1;
    static constexpr unsigned PRACTICE_ROOM_CAT_ID = 12;
    static constexpr unsigned ONE_ON_ONE_ROOM_CAT_ID = 13;

    // In the .cpp, or every file that asks for the instance compiles all members again.
    RoomTypesManager();
    ~RoomTypesManager();

    const Xml& roomTypesXML() const { return *_xml; }
    void setRoomTypesXML(const Xml& xml);
    /// Builds the tables anew. Only active items enter.
    void init();
    /// Of a catalogue that is not in use yet: whether any item is active.
    static bool hasRooms(const Xml& catalogue);
    void setEmojiList();

    const MobileSettings& mobile() const { return _mobile; }

    /// Null before the catalogue has come. `isOwner`: the player owns the room that is asked about.
    const RoomType* getRoomTypeObj(unsigned catId, bool isOwner = false) const;
    uint32_t getRoomGamePrice(unsigned catId, bool isOwner = false) const;
    uint32_t getRoomWinCredits(unsigned catId, bool isOwner = false) const;
    int32_t getRoomIsForcedFromSkill(unsigned catId, bool isOwner = false) const;
    bool isReshuffleRoom(unsigned catId) const { return hasFeature(catId, &RoomType::features, "reshuffle"); }
    bool isNoAddsRoom(unsigned catId) const { return hasFeature(catId, &RoomType::features, "ad_free"); }
    bool isAddingRobotRoom(unsigned catId) const { return hasFeature(catId, &RoomType::extraFeatures, "adding_robot"); }
    bool isBonusCountdownActiveInRoom(unsigned catId) const;
    static int jokersOf(const RoomType& room);

    /// The rooms whose time counts for the bonus, as a list of categories.
    void updateRoomBonusCountdownFeature(const std::string& categories);
    void onGameStarted(unsigned catId, bool isOwner);

    using Rooms = std::vector<std::shared_ptr<RoomType>>;
    /// In the order of the catalogue. The home screen adds a practice room for beginners.
    Rooms roomTypeArrIndex;

    std::string userName;
    bool roomBonusInitiated = false;
    std::function<void()> afterRoomBonusInitiatedFunc;  // runs when the rooms with a bonus are known

    bool pwf_isActive = false;  // play with friends
    std::string pwf_shareURL;
    int32_t pwf_bonus = 19;  // coins for each friend who joins

    std::map<std::string, std::string> _emojiList;  // key to name; from 100 up they are words, not pictures
    bool _isEmojiActive = false;
    std::string _specialEmoji;

    bool needToShowGameLostBanner = false;

private:
    bool hasFeature(unsigned catId, std::string RoomType::* field, const char* feature) const;
    void removeCounter(const RoomType& room) const;

    std::unique_ptr<Xml> _xml;
    MobileSettings _mobile;
    std::map<std::string, std::shared_ptr<RoomType>> _byKey, _byParam;
};

}  // namespace tilvora
