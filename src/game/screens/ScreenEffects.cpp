/*
 * Makes particle emitters and keeps one for each effect in a map, so that later requests get the
 * same emitter back. A look is chosen in the design's units, brought to the stage's scale and
 * joined with a picture of the same scale. The caller places, adds and starts what prepare
 * returns; the purchase swirl alone goes through these steps here. Releasing destroys the emitter
 * as well as forgetting it, so a pointer kept by a caller is of no more use.
 */
#include "game/screens/ScreenEffects.h"

#include "device/Stage.h"
#include "device/Symbols.h"
#include "framework/SizeManager.h"

namespace tilvora {

namespace {

using Effect = ScreenEffects::Effect;
// The vanishing colours have a hue besides their alpha of 0: gold turns towards orange as it goes,
// and white stays white instead of darkening.
constexpr ParticleLook::Colour4 GOLD{1, 0.85, 0.3, 1}, GOLD_GONE{1, 0.6, 0.1, 0}, WHITE{1, 1, 1, 1}, GONE{1, 1, 1, 0};

struct Kind {
    const char* picture;
    ParticleLook look;  // in the design's units
};

// The end colour is the start colour with alpha 0, so the sparks fade without a change of hue.
ParticleLook firework(const ParticleLook::Colour4& colour) {
    ParticleLook::Colour4 gone = colour;
    gone.alpha = 0;
    return {.most = 36,
            .life = {0.9, 0.25},
            .angle = {0, 180},
            .speed = {95, 25},
            .startSize = {20, 6},
            .endSize = {7, 3},
            .gravity = {0, 45},
            .startColour = colour,
            .endColour = gone,
            .isAdding = true};
}

Kind kindOf(Effect effect) {
    switch (effect) {
        case Effect::Busy:
            return {"spark",
                    {.isRadial = true,
                     .most = 40,
                     .life = {1.4, 0.3},
                     .angle = {0, 180},
                     .startSize = {44, 14},
                     .endSize = {8, 4},
                     .largestRadius = {170, 20},
                     .smallestRadius = {20, 10},
                     .turning = {160, 30},
                     .startColour = GOLD,
                     .endColour = GOLD_GONE}};
        case Effect::Coins:
            return {"spark",
                    {.most = 50,
                     .life = {0.7, 0.25},
                     .angle = {0, 180},
                     .speed = {330, 140},
                     .startSize = {60, 20},
                     .endSize = {10, 5},
                     .gravity = {0, 500},
                     .startColour = GOLD,
                     .endColour = GOLD_GONE,
                     .isAdding = true}};
        case Effect::Lower:
            return {"spark",
                    {.most = 40,
                     .x = {0, 300},
                     .life = {0.8, 0.3},
                     .angle = {270, 30},
                     .speed = {420, 150},
                     .startSize = {50, 20},
                     .endSize = {10, 5},
                     .gravity = {0, 600},
                     .startColour = GOLD,
                     .endColour = GOLD_GONE}};
        case Effect::Space:
            return {"spark",
                    {.most = 5,
                     .x = {0, 230},
                     .y = {0, 110},
                     .life = {2.4, 0.8},
                     .startSize = {4, 2},
                     .endSize = {26, 10},
                     .startColour = WHITE,
                     .endColour = GONE}};
        case Effect::Firework: return {"spark", firework({1, 0.9, 0.5, 1})};
        case Effect::SecondFirework: return {"spark", firework({0.5, 0.9, 1, 1})};
        // Leaves the switch for the return below it, so that the function ends with a value on
        // this path too.
        case Effect::ThirdFirework: break;
    }
    return {"spark", firework({1, 0.55, 0.8, 1})};
}

/// For the height of this stage.
ParticleLook scaled(ParticleLook look) {
    // Lengths, speeds and gravity follow the stage; times, angles and the number of particles do
    // not. At a scale of 0.5 the coins' speed {330, 140} becomes {165, 70} and their gravity 500
    // becomes 250, while their life stays 0.7 s.
    const double k = SizeManager::i().design_appScale();
    for (ParticleLook::Spread* one : {&look.x, &look.y, &look.speed, &look.startSize, &look.endSize, &look.radial,
                                      &look.tangential, &look.largestRadius, &look.smallestRadius})
        *one = {one->value * k, one->variance * k};
    look.gravity = {look.gravity.x * k, look.gravity.y * k};
    return look;
}

}  // namespace

std::shared_ptr<Emitter> ScreenEffects::prepare(Effect effect) {
    std::shared_ptr<Emitter>& emitter = _emitters[effect];
    // An emitter can have been destroyed elsewhere while the map still held it; a new one then
    // takes over the same entry.
    if (emitter && !emitter->isDestroyed()) return emitter;
    const Kind kind = kindOf(effect);
    const Bitmap picture = bitmapOf(symbol(kind.picture).scale(SizeManager::i().design_appScale()));
    emitter = std::make_shared<Emitter>(scaled(kind.look), Texture::of(picture), static_cast<uint64_t>(effect) + 1);
    emitter->setTouchable(false);
    return emitter;
}

void ScreenEffects::release(Effect effect) {
    const auto found = _emitters.find(effect);
    // An effect that was not prepared, or is already released, is passed over.
    if (found == _emitters.end()) return;
    found->second->destroy();
    _emitters.erase(found);
}

// Each release erases the first entry, so the loop asks for begin anew instead of keeping an
// iterator that has become invalid.
void ScreenEffects::releaseAll() {
    while (!_emitters.empty()) release(_emitters.begin()->first);
}

void ScreenEffects::activatePreloaderEFfect(bool isOn) {
    constexpr double LONGEST = 15;  // seconds
    if (!isOn) return release(Effect::Busy);
    // A swirl that is still running comes back from the map, so a second call restarts it and adds
    // no other.
    const auto swirl = prepare(Effect::Busy);
    swirl->setPosition({stage().width() / 2, 0.62 * stage().height()});
    stage().root()->add(swirl);
    swirl->start(LONGEST);
}

}  // namespace tilvora
