#pragma once

#include <optional>
#include <string>

#include "base/Events.h"
#include "framework/records/CommunityBonuses.h"

namespace tilvora::GeneralModelEvent {

struct BalanceUpdate {
    int userBalance = 0;
    bool isDailyBonusCollect = false, playCreditsUpSound = false;
    std::optional<int> boosters, lottery;  // when the sender knows them
};
inline constexpr EventType<BalanceUpdate> TYPE_USER_BALANCE_UPDATE{"modelUserBalanceUpdate"};
struct SkillUpdate {
    int skill = 0, rankPercent = 0;
};
inline constexpr EventType<SkillUpdate> TYPE_USER_SKILL_UPDATE{"modelUserSkillUpdate"};

struct DailyTimer {
    double timeLeft = 0;  // minutes until the next daily bonus
};
inline constexpr EventType<DailyTimer> TYPE_DAILY_BONUS_TIMER{"modelDailyTimer"};

/// The ladder of gifts for time spent playing.
struct BonusCountdown {
    enum Action {
        Init,      // `data` is the ladder
        Collect,   // a gift was collected
        Error,     // it was not
        StopTime,  // the player no longer plays
        Check,     // whether the player plays
    };
    Action action = Check;
    const TimerBonusData* data = nullptr;
};
inline constexpr EventType<BonusCountdown> TYPE_BONUS_COUNTDOWN_UPDATE{"modelBonusCountdownUpdate"};

}  // namespace tilvora::GeneralModelEvent

namespace tilvora::GeneralViewEvent {

struct DailyBonus {
    bool share_daily = false;
};
inline constexpr EventType<DailyBonus> TYPE_DAILY_BONUS{"generalDailyBonus"};
inline constexpr EventType<> TYPE_DAILY_BONUS_CHECK{"generalDailyBonusCheck"};
inline constexpr EventType<> TYPE_FB_CONNECT_BONUS{"generalFbConnectBonusCollect"};

struct PlayTime {
    enum Action {
        UpdateServerPlayTime,
        LoadGifts,  // the ladder follows, when there is one
        CollectCountdownBonus,
    };
    Action action = UpdateServerPlayTime;
    int data = 0;                         // seconds played
    TimerBonusPrize collectingPrizeData;  // the gift being collected
    std::string collectingPrizeDesc;      // its words, for the message
};
inline constexpr EventType<PlayTime> TYPE_UI_BONUS_COUNTDOWN{"generalBonusCountdown"};

}  // namespace tilvora::GeneralViewEvent
