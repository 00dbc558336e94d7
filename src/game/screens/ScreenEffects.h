#pragma once

#include <map>
#include <memory>

#include "base/Single.h"
#include "device/Particles.h"

namespace tilvora {

/// The particles of the screens. Each emitter is made once and lives until it is let go.
class ScreenEffects : public Owner, public Single<ScreenEffects> {
public:
    ScreenEffects() : Single("ScreenEffects") {}

    /// A purchase is under way: a swirl in the lower middle of the stage, for 15 s at most. A repeated call begins it
    /// anew.
    void activatePreloaderEFfect(bool isOn = true);

    enum class Effect { Busy, Coins, Lower, Space, Firework, SecondFirework, ThirdFirework };
    /// Neither placed nor started.
    std::shared_ptr<Emitter> prepare(Effect effect);
    void release(Effect effect);
    void releaseAll();

private:
    std::map<Effect, std::shared_ptr<Emitter>> _emitters;
};

}  // namespace tilvora
