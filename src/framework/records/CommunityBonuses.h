#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// Whether the service has a daily bonus for the player.
struct DailyBonusData {
    bool hasBonus = false;
    int32_t bonusAmount = 0;                  // coins
    double timer = 0;                         // minutes until the next one; 0 when unknown
    bool hasFbConnectBonusToCollect = false;  // for a player of the social network
};

DailyBonusData parseDailyBonusData(const Xml& data);
/// The coins that were paid; none when the service refused.
std::optional<int> parseDailyBonusCollect(const Xml& result);

/// A gift for time spent playing.
struct TimerBonusPrize {
    int32_t playTime = 0;  // seconds that it takes
    int32_t credits = 0, booster = 0, lottery = 0;
};

/// The ladder of these gifts, and how far the player has come.
struct TimerBonusData {
    std::vector<TimerBonusPrize> prizesArr;  // gift 1 stands at 1; at 0 there is none
    int32_t currentGiftID = 0;
    int32_t currentPlayTime = 0;  // seconds that count already
    std::string rooms;            // categories in which they count, separated by commas
    bool hasPrizes() const { return prizesArr.size() > 1; }
};

TimerBonusData parseTimerBonusData(const Xml& data);

}  // namespace tilvora
