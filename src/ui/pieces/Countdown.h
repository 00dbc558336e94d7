#pragma once

#include <string>

#include "base/Callback.h"
#include "device/TextField.h"

namespace tilvora {

/// The time until something ends, to the second. It keeps the moment, so it is right also after an absence.
///
///     auto left = std::make_shared<Countdown>(TextStyle{.size = 52 * k}, offer.secondsLeft, Countdown::Hours,
///                                             Callback<>(this, &Offer::close));
class Countdown final : public TextField {
public:
    enum Form {
        Minutes,  // "02:59"; an hour and more are minutes too
        Hours,    // "1:02:59"
        Clock,    // "01:02:59"
    };
    static std::string written(int seconds, Form form);

    /// `over` is called once, when the time is.
    Countdown(const TextStyle& style, double seconds, Form form, Callback<> over = {});

    /// Stands still until it goes on, as if no time had passed.
    void stop();
    void goOn();

private:
    void tick();
    void onOver();

    double _end, _stopped = 0;  // moments on the game's clock
    Form _form;
    Callback<> _over;
};

}  // namespace tilvora
