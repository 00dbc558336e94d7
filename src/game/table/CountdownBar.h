#pragma once

#include <string>

#include "game/table/TimerBase.h"

namespace tilvora {

namespace CountdownBarEvent {
inline constexpr EventType<> COUNTDOWN_FINISHED{"CountdownFinished"};
/// Every second of the last fifteen.
inline constexpr EventType<> TEN_SECONDS_COUNTDOWN{"10SecondsCoundownLeft"};
}  // namespace CountdownBarEvent

/// The turn's countdown for screens whose art has a place for it: a bar that empties, turns yellow and then red, and is
/// heard in the end. This game shows a `TurnTimer` instead.
class CountdownBar : public TimerBase {
public:
    /// `art` has the bar's two looks, "barContent" and "autoModeBarContent", below a "barMask" of its full size.
    explicit CountdownBar(const NodePtr& art);
    ~CountdownBar() override;
    /// The one that was made last; null without any.
    static CountdownBar* instance() { return _instance; }

    /// `sound` is the alert's; "" for none.
    void start(int full, int count, const std::string& sound = "");
    /// The look for turns that are played for the player.
    void setAutoMode(bool isOn = true);

private:
    struct Tone {
        double saturation = 0, hue = 0;
    };
    void timerTick() override;
    void timerStop() override;
    void showPart(double part);
    /// Takes `seconds` to get there.
    void setTone(const Tone& tone, double seconds);
    void blend(double part);

    static inline CountdownBar* _instance = nullptr;
    NodePtr _bar, _autoModeBar;
    Rect _full;
    std::string _alertSound;
    bool _isAutoMode = false, _isYellow = false, _isRed = false;
    Tone _from, _tone;  // what it leaves, and where it goes
};

}  // namespace tilvora
