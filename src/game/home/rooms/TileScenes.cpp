/*
 * Puts moving things on the pictures of three rooms, which it finds by name. The stars run by
 * themselves once started, but the parrot is the clock for the dragon: each time its animation
 * ends, onSatDown plans the next flutter and sets off fire and smoke. Without a parrot among the
 * tiles the dragon therefore stays still.
 */
#include "game/home/rooms/TileScenes.h"

#include "device/Timeline.h"
#include "game/layers/ScreenEffects.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

constexpr const char* PARROT = "parrot";

using Effect = ScreenEffects::Effect;

/// None when there is no such effect.
std::shared_ptr<Emitter> addEffect(RoomTile& tile, Effect effect, Point place) {
    const auto emitter = ScreenEffects::instance().prepare(effect);
    if (emitter) tile.addToPicture(emitter, place);
    return emitter;
}

}  // namespace

void TileScenes::drawArt(ArtPiece& art) {
    // The tile's symbol must be in the art already, as its height gives the parrot the same scale.
    art.add(PARROT, PARROT, art.symbol(RoomTile::SYMBOL).height() / RoomTile::HEIGHT);
}

TileScenes::TileScenes(ArtPiece& art, const std::vector<std::shared_ptr<RoomTile>>& tiles) {
    for (const auto& tile : tiles) {
        if (tile->room.name == "vip_space") addStars(*tile);
        if (tile->room.name == "vip_hongkong") addDragon(*tile);
        if (tile->room.name == "vip_rio") addParrot(art, *tile);
    }
}

/// In the free sky beside the planet.
void TileScenes::addStars(RoomTile& tile) {
    if (const auto stars = addEffect(tile, Effect::Space, {-175, -80})) stars->start();
}

/// The head of the ship, looking to the right.
void TileScenes::addDragon(RoomTile& tile) {
    constexpr Point MOUTH{152, -72}, NOSTRIL{146, -88};
    const auto first = addEffect(tile, Effect::DragonSmoke, NOSTRIL);
    const auto second = addEffect(tile, Effect::SecondDragonSmoke, MOUTH);
    const auto fire = addEffect(tile, Effect::DragonFire, MOUTH);
    // All three effects or none: if one cannot be had, _fire stays empty, and onSatDown stops
    // before fire and smoke.
    if (!first || !second || !fire) return;
    _smoke = {first, second};
    _fire = fire;
}

void TileScenes::addParrot(ArtPiece& art, RoomTile& tile) {
    const NodePtr bird = art.make(PARROT);
    tile.addToPicture(bird, {96, -148});  // on the rock
    _parrot = std::make_unique<FrameAnimation>(bird, "paarrot_");
    // Listens before the first flutter, as the end of each flight is what plans the next one.
    _parrot->listen(ANIMATION_COMPLETED, this, &TileScenes::onSatDown);
    flutter();
}

/// The parrot rests while a window is open.
void TileScenes::flutter() {
    // With a window open it asks again after a second, and goes on asking until none is.
    if (!openPopups().isAnyOpen()) return _parrot->play();
    Timeline(this).at(1, this, &TileScenes::flutter);
}

void TileScenes::onSatDown() {
    _parrot->show(1);
    Timeline next(this);
    next.at(4, this, &TileScenes::flutter);
    if (!_fire) return;
    _fire->start(0.5);
    next.at(1.6, this, &TileScenes::smoke);
}

void TileScenes::smoke() {
    for (const auto& puffs : _smoke) puffs->start(1);
}

}  // namespace tilvora
