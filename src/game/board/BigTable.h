#pragma once

#include "base/Events.h"

namespace tilvora {

/// The table enlarged for small screens: it takes the room of the seats, and its tiles grow. Whatever stands round the
/// board listens and follows.
class BigTable : public Owner, public EventSource {
public:
    struct Changed {
        bool isBig = false;
    };
    static constexpr EventType<Changed> CHANGED{"tableSizeChanged"};

    enum class Sound { No, Yes };
    /// Refused for a second after the last change, and while the player looks away.
    void makeTableBigger(bool isBig, Sound sound = Sound::No);
    /// After that time, unless a size is asked for before it is over.
    void makeTableBiggerIn(double seconds, bool isBig);
    bool isAnimatingTableSize() const { return _isAnimating; }

private:
    void change(bool isBig) { makeTableBigger(isBig); }
    void onChanged() { _isAnimating = false; }

    bool _isAnimating = false;
};

}  // namespace tilvora
