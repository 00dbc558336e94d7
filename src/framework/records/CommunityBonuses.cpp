/*
 * Turns the service's answers about daily and play-time bonuses into records. Tables of paths and
 * member pointers drive readFields, and the parsers then correct what a plain copy cannot express.
 * Times are brought into a range that callers can count on from.
 */
#include "framework/records/CommunityBonuses.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

constexpr Field<DailyBonusData> DAILY[] = {
    {"HasDailyBonusToCollect", &DailyBonusData::hasBonus},
    {"HasDailyBonusToCollect/@amount", &DailyBonusData::bonusAmount},
    {"TimerToNextDailyBonus", &DailyBonusData::timer},
};

constexpr Field<TimerBonusPrize> PRIZE[] = {
    {"PlayTime", &TimerBonusPrize::playTime},
    {"Credits", &TimerBonusPrize::credits},
    {"Booster", &TimerBonusPrize::booster},
    {"Lottery", &TimerBonusPrize::lottery},
};

constexpr Field<TimerBonusData> LADDER[] = {
    {"CurrentUserData/CurrentGiftID", &TimerBonusData::currentGiftID},
    {"CurrentUserData/PlayTime", &TimerBonusData::currentPlayTime},
    {"Rooms", &TimerBonusData::rooms},
};

}  // namespace

DailyBonusData parseDailyBonusData(const Xml& data) {
    DailyBonusData bonus = readFields(data, DAILY);
    // Not-a-number fails every comparison and spreads through sums, so an unknown time becomes 0
    // here.
    if (std::isnan(bonus.timer)) bonus.timer = 0;
    // The service tells what was received, the record what is still to be collected, hence the
    // negation.
    bonus.hasFbConnectBonusToCollect = !toFlag(data.child("receivedFbConnectBonus").text());
    return bonus;
}

std::optional<int> parseDailyBonusCollect(const Xml& result) {
    if (result.child("Result").text() != "USRC_OK") return std::nullopt;
    return toInt(result.child("DailyBonusAmount").text());
}

TimerBonusData parseTimerBonusData(const Xml& data) {
    constexpr int LONGEST = 365 * 24 * 60 * 60;  // seconds; the game counts on from there
    TimerBonusData ladder = readFields(data, LADDER);
    ladder.currentPlayTime = std::clamp(ladder.currentPlayTime, 0, LONGEST);
    // An empty entry takes index 0, so that the first prize read lands at 1 and gift numbers serve
    // as indices. It must come before the loop, and hasPrizes() allows for it.
    ladder.prizesArr.emplace_back();
    for (const Xml& prize : data.child("TimerBonus_Prizes").children("TimerBonus_Prize"))
        ladder.prizesArr.push_back(readFields(prize, PRIZE));
    // A limit of 31,536,000 leaves ample room below the largest int32_t for further seconds to be
    // added.
    for (TimerBonusPrize& prize : ladder.prizesArr) prize.playTime = std::clamp(prize.playTime, 0, LONGEST);
    return ladder;
}

}  // namespace tilvora
