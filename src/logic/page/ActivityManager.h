#pragma once

#include <map>
#include <string>

#include "base/Fetch.h"
#include "base/Owner.h"
#include "base/Single.h"
#include "framework/Lang.h"
#include "logic/rules/Move.h"

namespace tilvora {

namespace GameModelEvent {
struct Ended;
}
namespace GeneralModelEvent {
struct SkillUpdate;
}

/// Notes on what the player does in their games. The page publishes them in the social network, where the configuration
/// wants that.
class ActivityManager : public Owner, public Single<ActivityManager> {
public:
    ActivityManager() : Single("ActivityManager") {}

    /// The page is ready. Without the configuration's word nothing is listened to.
    void initParmas();
    bool isPosting() const { return _isPosting; }

    void postFriendsMeeting(const std::string& friendName) const;
    /// The sibling game has a bonus for 15, 20, 25 and 30 points.
    void score5up(int points) const;

private:
    void onGameStart();
    void onTilesMoved(Move& move);
    void onTableView();
    void onTurnEnd();
    void onGameEnd(GameModelEvent::Ended& end);
    void onSkill(GeneralModelEvent::SkillUpdate& update);
    void onPlayerLeft() { _level = 0; }

    void selfStartingGame() const;
    void putDownJoker() const;
    void selfInitialMeld() const;
    void selfBeatFriend(const std::string& friends) const;
    void selfWonGame(int skill) const;
    void postNewLevel(int level) const;

    struct Note;
    void post(const Note& note) const;
    std::string words(const std::string& key) const;
    void onEnglish(Fetched& file) { _english = readDictionary(file); }

    bool _isPosting = false;
    std::map<std::string, std::string> _english;  // for notes that are always in English
    int _meldedIn = -1;                           // the game in which the player's first meld has been seen
    int _level = 0;                               // the player's; 0 is not known yet
};

}  // namespace tilvora
