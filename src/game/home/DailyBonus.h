#pragma once

#include <memory>

#include "device/TextField.h"
#include "game/home/BonusClock.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// The daily bonus as home shows it: the time until it comes, then the button that collects it. It listens to the
/// general model, also before there is something to show it on.
class DailyBonus : public Owner {
public:
    DailyBonus();

    struct Parts {
        NodePtr timer, slot;
        std::shared_ptr<TextField> time;
        NodePtr button, area;  // either of them collects
    };
    void showOn(const Parts& parts);

    /// The player wants it: its window opens.
    void collect();
    /// Its coins are on their way to the balance.
    void onCollected();

private:
    enum State { Unknown, Counting, Due, Asked, Collected };

    void onTimer(GeneralModelEvent::DailyTimer& timer);
    void onWindow(GeneralModelEvent::WindowUpdate& update);
    void onAsked() { become(Asked); }
    void onAppDeactivate();
    void tick();
    void become(State state);
    void pulse();
    /// What the device knows of the next bonus.
    void recall();

    Parts _parts;
    BonusClock _clock;
    State _state = Unknown;
};

}  // namespace tilvora
