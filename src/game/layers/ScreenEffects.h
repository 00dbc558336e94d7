#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/Single.h"
#include "device/Particles.h"

namespace tilvora {

/// The particles of the screens, as the files of myresources/particles describe them. Each emitter that is prepared is
/// made once and lives until it is let go.
class ScreenEffects : public Owner, public Single<ScreenEffects> {
public:
    ScreenEffects() : Single("ScreenEffects") {}

    /// A purchase is under way: a swirl in the lower middle of the stage, for 15 s at most. A repeated call begins it
    /// anew.
    void activatePreloaderEFfect(bool isOn = true);

    /// Once, from all over that box of the layer and above all that is in it. It goes by itself.
    enum class Once { Stars, NewLevel };
    void play(Once effect, const NodePtr& layer, const Rect& from, double seconds);

    enum class Effect { Busy, Coins, Lower, Space, DragonSmoke, SecondDragonSmoke, DragonFire };
    /// Neither placed nor started; none when its file can't be read.
    std::shared_ptr<Emitter> prepare(Effect effect);
    void release(Effect effect);
    void releaseAll();

private:
    struct Kind {
        ParticleLook look;
        Texture picture;
    };
    /// Read and drawn once.
    const Kind* kindOf(const std::string& file);

    std::map<std::string, Kind> _kinds;
    std::map<Effect, std::shared_ptr<Emitter>> _emitters;
    uint64_t _played = 0;  // no two look alike
};

}  // namespace tilvora
