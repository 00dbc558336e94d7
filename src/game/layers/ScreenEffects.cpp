/*
 * Turns particle files into emitters on the screen. kindOf reads a file and its picture and keeps
 * them, scaled fits a copy of the look to the stage, and an Emitter is made of both. An emitter
 * from prepare stays in _emitters under its effect until it is released; one from play is placed,
 * started and later destroyed here.
 */
#include "game/layers/ScreenEffects.h"

#include "base/Files.h"
#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "framework/SizeManager.h"

namespace tilvora {

namespace {

using Effect = ScreenEffects::Effect;

const char* fileOf(Effect effect) {
    switch (effect) {
        case Effect::Busy: return "preloaderConfig";
        case Effect::Coins: return "preloaderConfig1";
        case Effect::Lower: return "preloaderConfig2";
        case Effect::Space: return "ps_space1";
        case Effect::DragonSmoke:
        case Effect::SecondDragonSmoke: return "ps_hk1";
        case Effect::DragonFire: break;
    }
    return "ps_hk3";
}

/// For the height of this stage.
ParticleLook scaled(ParticleLook look) {
    // Lengths, speeds and accelerations are scaled; the lifetimes stay, and play counts on them in
    // seconds.
    const double k = SizeManager::i().design_appScale();
    for (ParticleLook::Spread* one : {&look.x, &look.y, &look.speed, &look.startSize, &look.endSize, &look.radial,
                                      &look.tangential, &look.largestRadius, &look.smallestRadius})
        *one = {one->value * k, one->variance * k};
    look.gravity = {look.gravity.x * k, look.gravity.y * k};
    return look;
}

}  // namespace

const ScreenEffects::Kind* ScreenEffects::kindOf(const std::string& name) {
    if (const auto found = _kinds.find(name); found != _kinds.end()) return &found->second;
    const auto file = files().readApp("myresources/particles/" + name + ".pex");
    const auto look = file ? readParticles(*file) : std::nullopt;
    const Symbol picture = look ? symbol(look->picture) : Symbol();
    // A failure leaves no entry, so the next call reads the file again.
    if (!picture) return nullptr;
    // The pointer stays valid: a std::map doesn't move its entries, and nothing erases from
    // _kinds.
    return &_kinds.emplace(name, Kind{*look, Texture::of(bitmapOf(picture))}).first->second;
}

std::shared_ptr<Emitter> ScreenEffects::prepare(Effect effect) {
    std::shared_ptr<Emitter>& emitter = _emitters[effect];
    if (emitter && !emitter->isDestroyed()) return emitter;
    const Kind* kind = kindOf(fileOf(effect));
    if (!kind) return nullptr;
    emitter = std::make_shared<Emitter>(scaled(kind->look), kind->picture, static_cast<uint64_t>(effect) + 1);
    return emitter;
}

void ScreenEffects::play(Once effect, const NodePtr& layer, const Rect& from, double seconds) {
    const Kind* kind = kindOf(effect == Once::Stars ? "ps_stars" : "ps_level");
    if (!kind) return;
    ParticleLook look = scaled(kind->look);
    // Replaces the spread of the file. A box 200 wide gives 100, so particles begin up to 100 to
    // either side of its centre.
    look.x.variance = from.width / 2;
    look.y.variance = from.height / 2;
    const auto emitter = std::make_shared<Emitter>(look, kind->picture, ++_played);
    emitter->setPosition(from.centre());
    layer->add(emitter);
    emitter->start(seconds);
    // Waits for the last particle: 2 s of play with a life of 1.2 and a variance of 0.4 end after
    // 3.6 s.
    time().after(seconds + look.life.value + look.life.variance, emitter.get(), &Node::destroy);
}

void ScreenEffects::release(Effect effect) {
    const auto found = _emitters.find(effect);
    if (found == _emitters.end()) return;
    // The entry is null when prepare couldn't read the file.
    if (found->second) found->second->destroy();
    _emitters.erase(found);
}

void ScreenEffects::releaseAll() {
    while (!_emitters.empty()) release(_emitters.begin()->first);
}

void ScreenEffects::activatePreloaderEFfect(bool isOn) {
    constexpr double LONGEST = 15;  // seconds
    if (!isOn) return release(Effect::Busy);
    const auto swirl = prepare(Effect::Busy);
    if (!swirl) return;
    swirl->setPosition({stage().width() / 2, 0.62 * stage().height()});
    stage().root()->add(swirl);
    swirl->start(LONGEST);
}

}  // namespace tilvora
