#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tilvora {

/// How far the player is in a mission, as this device has counted. The lists run in parallel, one entry a category.
struct MissionProgress {
    std::string title;  // "PlayRoom" or "WinRoom"
    int campaignId = 0;
    std::vector<int> catIdArr, counterArr, conditionAmountArr;  // rooms, games, and games that are wanted
    int64_t expiration = 0;                                     // milliseconds since 1970
    std::string player;                                         // the id of the account that counts
    bool middleStateShowed = false, finalStateShowed = false;  // the player has been told of half of it, and of its end
};

/// Counts games between two reports of the service, for each player of this device.
class MissionCounters {
public:
    /// The counters of that player, by the name of the login and the account's id; those that have expired are dropped.
    void bind(const std::string& userName, const std::string& player);

    const MissionProgress* find(int campaignId) const;
    void replace(std::vector<MissionProgress> missions);
    void drop(int campaignId);
    /// One game in that category more, for the missions of that title.
    void count(int catId, const std::string& title);
    /// Half of the games of the first mission in that category are played, or all of them. Only the first reader hears
    /// of it.
    bool claimHalf(int catId) { return claim(catId, &MissionProgress::middleStateShowed); }
    bool claimEnd(int catId) { return claim(catId, &MissionProgress::finalStateShowed); }

private:
    bool claim(int catId, bool MissionProgress::* wasShown);
    void save() const;

    std::string _key, _player;
    std::vector<MissionProgress> _missions;
};

}  // namespace tilvora
