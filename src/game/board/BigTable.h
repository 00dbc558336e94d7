#pragma once

#include <optional>

#include "base/Events.h"
#include "device/Gestures.h"
#include "game/layers/GameManager.h"

namespace tilvora {

/// The table enlarged for small screens: it takes the room of the seats, and its tiles grow. Whatever stands round the
/// board listens and follows. A double tap on the free table switches.
class BigTable : public Owner, public EventSource {
public:
    struct Changed {
        bool isBig = false;
    };
    static constexpr EventType<Changed> CHANGED{"tableSizeChanged"};

    enum class Sound { No, Yes };
    /// Refused for a second after the last change, and in the background.
    void makeTableBigger(bool isBig, Sound sound = Sound::No);
    /// Like makeTableBigger, but waits for the end of the last change in place of being refused. The next wish replaces
    /// one that waits.
    void makeTableBiggerSoon(bool isBig);
    /// Whether the player wants it large now: since a double tap, in their own turn, or under a tile that they drag.
    static bool isWanted();
    /// As large as it is wanted now, or then.
    void fit() { makeTableBiggerSoon(isWanted()); }
    void fitIn(double seconds);
    bool isAnimatingTableSize() const { return _isAnimating; }

private:
    void onChanged();
    void onDoubleTap();

    bool _isAnimating = false;
    std::optional<bool> _next;  // wished during the last change
    Gesture _doubleTap{GameManager::i().backHolder, Gesture::DoubleTap, this, &BigTable::onDoubleTap};
};

}  // namespace tilvora
