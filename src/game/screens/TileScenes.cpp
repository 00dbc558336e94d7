/*
 * Puts moving things on the pictures of certain tiles, chosen by the name of the room. Stars start
 * at once and run by themselves. The parrot and the fireworks share a loop: flutter plays the
 * flight, its end calls onSatDown, and that sets the next flutter. Without a parrot flutter goes
 * straight to onSatDown, so the fireworks keep the rhythm alone.
 */
#include "game/screens/TileScenes.h"

#include "device/Timeline.h"
#include "game/screens/ScreenEffects.h"

namespace tilvora {

namespace {

constexpr const char* PARROT = "parrot";
constexpr double REST = 4;  // seconds between two flights
constexpr double BURST = 0.15;

std::shared_ptr<Emitter> prepare(ScreenEffects::Effect effect) {
    return ScreenEffects::instance().prepare(effect);
}

}  // namespace

void TileScenes::drawArt(ArtPiece& art) {
    // The parrot gets the scale at which the tile's symbol stands in the art: one half as high as
    // the tile's design height gives 0.5. The tile's symbol must therefore be in the art before
    // this is called.
    art.add(PARROT, PARROT, art.symbol(RoomTile::SYMBOL).height() / RoomTile::HEIGHT);
}

TileScenes::TileScenes(ArtPiece& art, const std::vector<std::shared_ptr<RoomTile>>& tiles) {
    for (const auto& tile : tiles) {
        if (tile->room.name == "vip_space") addStars(*tile);
        if (tile->room.name == "vip_hongkong") addFireworks(*tile);
        if (tile->room.name == "vip_rio") addParrot(art, *tile);
    }
    // With stars alone there is no loop to start.
    if (_parrot || !_fireworks.empty()) flutter();
}

void TileScenes::addStars(RoomTile& tile) {
    const auto stars = prepare(ScreenEffects::Effect::Space);
    tile.addToPicture(stars, {0, -80});
    stars->start();
}

void TileScenes::addFireworks(RoomTile& tile) {
    using Effect = ScreenEffects::Effect;
    constexpr struct {
        Effect effect;
        Point place;
    } BURSTS[] = {
        {Effect::Firework, {-40, -150}}, {Effect::SecondFirework, {90, -120}}, {Effect::ThirdFirework, {-170, -130}}};
    for (const auto& burst : BURSTS) {
        // The order matters: the first burst goes off when the bird sits down, the others later.
        _fireworks.push_back(prepare(burst.effect));
        tile.addToPicture(_fireworks.back(), burst.place);
    }
}

void TileScenes::addParrot(ArtPiece& art, RoomTile& tile) {
    const NodePtr bird = art.make(PARROT);
    tile.addToPicture(bird, {96, -148});  // on the rock
    _parrot = std::make_unique<FrameAnimation>(bird, "paarrot_");
    _parrot->listen(ANIMATION_COMPLETED, this, &TileScenes::onSatDown);
}

void TileScenes::flutter() {
    if (_parrot) {
        _parrot->play();
    } else {
        onSatDown();
    }
}

void TileScenes::onSatDown() {
    // Counted from the landing, the first burst comes at 0 s, the others at 1.6 s and the next
    // flight at 4 s. The length of the flight adds to the cycle.
    Timeline next(this);
    next.at(REST, this, &TileScenes::flutter);
    if (_parrot) _parrot->show(1);
    if (_fireworks.empty()) return;
    _fireworks.front()->start(BURST);
    next.at(1.6, this, &TileScenes::onLateFireworks);
}

void TileScenes::onLateFireworks() {
    for (size_t i = 1; i < _fireworks.size(); ++i) _fireworks[i]->start(BURST);
}

}  // namespace tilvora
