#include "game/board/Finale.h"

#include <algorithm>

#include "base/Time.h"
#include "device/Tween.h"
#include "game/board/StarTile.h"
#include "game/layers/ScreenEffects.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/Darkness.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr uint32_t NIGHT = 0x000A30;
constexpr double OWN_DARKNESS = 0.6, OTHERS_DARKNESS = 0.35;  // a loss needs no curtain
constexpr double SEAT_CORNER = 0.176;                         // of its height

// Seconds from the last move.
constexpr double LAST_TILE = 1.6, RESULT = 2.8, LONGEST = 5;
constexpr double BREATH = 0.3, BEAT = 0.45;  // after the last tile, and between two beats of all
constexpr double SLOWEST = 0.2;              // from tile to tile

/// Stars that rise from it would hide the figure of a tile above.
bool hasTileAbove(const StarTile& tile) {
    return models().table.matrix().getFrom({tile.cell.column, tile.cell.row - 1}).isThere();
}

}  // namespace

void Finale::celebrate(const Tiles& tiles, double after) {
    end();
    if (tiles.empty()) return;
    _isOwn = true;
    darken(OWN_DARKNESS, {});
    begin(tiles, after);
}

void Finale::tell(const Tiles& tiles, const Rect& seat) {
    end();
    if (tiles.empty()) return;
    _isOwn = false;
    darken(OTHERS_DARKNESS, seat);
    begin(tiles, 0);
}

void Finale::begin(const Tiles& tiles, double after) {
    _tiles = tiles;
    for (const auto& tile : tiles) _layer->raise(tile);
    const double next = std::min(SLOWEST, (LAST_TILE - after) / static_cast<double>(tiles.size()));
    for (size_t i = 0; i < tiles.size(); ++i) time().after(after += next, this, &Finale::light, i);
    // The winner's tiles go on until the prize comes.
    const double last = _isOwn ? RESULT - StarTile::PULSE : after + BREATH;
    for (double beat = after + BREATH; beat <= last; beat += BEAT) time().after(beat, this, &Finale::lightAll);
    time().after(LONGEST, this, &Finale::end);
}

void Finale::darken(double alpha, const Rect& lit) {
    _darkness = darknessAround({lit, SEAT_CORNER * lit.height}, {NIGHT});
    _darkness->setName("finale");
    _darkness->setTouchable(false);
    _darkness->setAlpha(0);
    _layer->add(_darkness);
    tween(_darkness, 0.5).to({.alpha = alpha});
}

void Finale::light(size_t number) {
    const auto& tile = _tiles[number];
    pulse(tile, 1.4);
    playSound("TileDown");
    if (!_isOwn || hasTileAbove(*tile)) return;
    const Rect box = tile->boundsInParent();
    ScreenEffects::instance().play(ScreenEffects::Once::Stars, _layer, {box.x, box.y, box.width, 0}, 0.1);
}

void Finale::lightAll() {
    for (const auto& tile : _tiles) pulse(tile, 1.2);
}

/// Above the frame of its set while it is large, and below it again.
void Finale::pulse(const std::shared_ptr<StarTile>& tile, double largest) {
    _layer->raise(tile);
    tile->pulse(largest);
    time().after(StarTile::PULSE, this, &Finale::settle, std::weak_ptr(tile));
}

void Finale::settle(std::weak_ptr<StarTile> tile) {
    if (const auto one = tile.lock(); one && _darkness) _layer->add(one, _darkness->index() + 1);
}

void Finale::end() {
    time().cancel(this);
    if (_darkness) tween(_darkness, 0.4).to({.alpha = 0}).then(_darkness.get(), &Node::destroy);
    _darkness = nullptr;
    _tiles.clear();
}

}  // namespace tilvora
