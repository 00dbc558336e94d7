#pragma once

#include "base/Events.h"
#include "framework/records/CommunityBonuses.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"

namespace tilvora {

/// The ladder of gifts for time spent playing: which one is being earned, and how many seconds count already. They
/// count while the player takes part in a game, and the service hears of them now and then.
class PlayTimeGifts : public Owner, public EventSource {
public:
    static constexpr EventType<> CHANGED{"playTimeGiftsChanged"};

    PlayTimeGifts();

    const std::vector<TimerBonusPrize>& gifts() const { return _ladder.prizesArr; }  // from 1; at 0 there is none
    int current() const { return _ladder.currentGiftID; }
    int secondsLeft() const;
    /// The current gift is earned and waits for the player.
    bool isDue() const { return gift() && secondsLeft() == 0; }
    /// Asked for; without an answer the player can ask again after 8 s.
    bool isCollecting() const { return _isCollecting; }
    void collect();

    /// "3 COINS". Of several things in one gift only the first counts.
    static std::string wordsOf(const TimerBonusPrize& gift);
    /// "05:00"
    static std::string countdown(int seconds);

private:
    const TimerBonusPrize* gift() const;
    /// Seconds that count for it by now; never more than it needs.
    double played() const;
    void onUpdate(GeneralModelEvent::BonusCountdown& update);
    void check();
    void onScreen(GeneralModelEvent::ScreenUpdate& update);
    void noteMissing();
    void take(const TimerBonusData& ladder);
    void begin(int gift, double played);
    void run(bool isRunning);
    void tick();
    void report();
    void mayCollect();

    TimerBonusData _ladder;
    double _played = 0, _since = 0;  // seconds until the count began to run, and when that was
    int _reports = 0;                // for this gift
    bool _isPlaying = false, _isRunning = false, _isCollecting = false;
    bool _isCountWrong = false;  // that of the service holds
};

}  // namespace tilvora
