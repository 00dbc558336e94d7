#pragma once

#include "base/Single.h"
#include "device/Particles.h"

namespace tilvora {

/// The particles of the screens. Each emitter is made once and lives until it is let go.
class ScreenEffects : public Owner, public Single<ScreenEffects> {
public:
    ScreenEffects();

    /// A purchase is under way: a swirl in the lower middle of the stage, for 15 s at most.
    void activatePreloaderEFfect(bool isOn = true);

    enum class Effect { Coins, Lower, Space, Smoke, SecondSmoke, Fire };
    /// Made but not placed and not started, except that coins and lower lie on top of the stage.
    std::shared_ptr<Emitter> prepare(Effect effect);
    void release(Effect effect);
    void releaseAll();
};

}  // namespace tilvora
