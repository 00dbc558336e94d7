#pragma once

#include <string>

#include "base/Events.h"
#include "framework/records/CommunityBonuses.h"

namespace tilvora {

struct RestReply;

/// The daily bonus, the one for joining the social network, and the gifts for time spent playing.
class Bonuses : public Owner, public EventSource {
public:
    static constexpr EventType<DailyBonusData> DAILY_BONUS{"dailyBonus"};  // an empty record when the service refused
    static constexpr EventType<> DAILY_BONUS_LOST{"dailyBonusLost"};       // the call did not reach the service
    static constexpr EventType<> DAILY_BONUS_COLLECTED{"dailyBonusCollected"};
    static constexpr EventType<> DAILY_BONUS_REFUSED{"dailyBonusRefused"};

    /// DAILY_BONUS follows, or DAILY_BONUS_LOST.
    void checkDailybonus();
    void collectDailybonus();
    void collectFbConnectBonus();

    /// Loads the ladder of gifts for time spent playing, and tells the screens.
    void loadTimerBonus();
    /// Tells the service how many seconds the player has played.
    void callTimerBonusData(int playTime);
    /// Collects the gift that the player has reached; one at a time.
    void collectTimerBonusData(int playTime, const TimerBonusPrize& prize, const std::string& description);

    void forgetPlayer();

private:
    void onDailyBonusNoResponse();
    void onDailyBonus(RestReply& reply);
    void onDailyBonusCollected(RestReply& reply);
    void onConnectBonus(RestReply& reply);
    void askForLadder();
    void onLadder(int given, RestReply& reply);
    void endLadder(const std::string& label);
    void onPlayTime(int playTime, RestReply& reply);
    void onPrizeNoResponse();
    void onPrize(const TimerBonusPrize& prize, const std::string& description, RestReply& reply);
    void explain(const std::string& text);

    bool _isCollecting = false;
    int _ladderLosses = 0;  // in a row
    int _given = 0;         // gifts of the ladder; an answer from before the last one is too old
};

}  // namespace tilvora
