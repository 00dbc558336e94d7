/*
 * Plays a demonstration that repeats itself: three tiles from the stock lie in a row, a hand
 * presses the last, they close up to it and glide away, and the next run brings them back. The
 * tiles must be laid before the hand is placed, since its places are reckoned from them. Each run
 * books the next with the other side.
 */
#include "game/tutorial/MultiDragTip.h"

#include <cmath>
#include <ranges>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"

namespace tilvora {

namespace {

// Longer than a run, whose last tween ends at 3.6 + 1 = 4.6 s, so two runs never pull at the same
// tiles.
constexpr double CYCLE = 5.1;  // seconds

}  // namespace

void MultiDragTip::build() {
    DragTip::build();
    std::string tip = tilvora::text("UI_TipMultiDrag");
    tip = replaceAll(tip, "<bigger>", "<FONT COLOR='#8BE25A'>");
    addWords(replaceAll(tip, "</bigger>", "</FONT>"));
    layTiles();
    // layTiles() leaves the tiles empty while their art is not ready; then the words stand alone.
    if (_tiles.back()) _hand = addHand();
    if (!_hand) return;
    _hand->setPosition({pressPoint().x, pressPoint().y + 1.5 * _tiles.back()->tileSize().height});
    time().after(0.8, this, &MultiDragTip::demonstrate, To::Right);
}

void MultiDragTip::layTiles() {
    TileStock& stock = TilesContainer::i().stock;
    if (!stock.art.isReady()) return;
    const Tile SET[] = {tileOf(3, 7), tileOf(0, 7), tileOf(2, 7)};
    const Rect box = body();
    double x = std::round(box.x);
    for (size_t i = 0; i < _tiles.size(); ++i) {
        _tiles[i] = stock.makeTile(SET[i]);
        _tiles[i]->setTouchable(false);
        _tiles[i]->setPosition({x, std::round(box.y + 0.52 * box.height)});
        art()->add(_tiles[i]);
        _places[i] = x;
        x += _tiles[i]->tileSize().width + std::round(5 * SizeManager::i().design_appScale());
    }
}

Point MultiDragTip::pressPoint() const {
    const Size tile = _tiles.back()->tileSize();
    return {_places.back() + tile.width / 2, _tiles.back()->y() + tile.height / 2 + 0.3 * _hand->height()};
}

void MultiDragTip::demonstrate(To side) {
    const Size tile = _tiles.back()->tileSize();
    // A body 600 wide and tiles of 50 give 600 - 6 * 50 = 300. It is added to the first places,
    // not to where the tiles are now, so runs cannot drift.
    const double shift = side == To::Right ? body().width - 6 * tile.width : 0;
    tween(_hand, 1).to({.y = pressPoint().y}).ease(Ease::SineIn);
    tween(_hand, 0.2).delay(1).to({.scale = 0.7});
    // Closing up takes 0.1 s and is over before the glide at 2.3 s, which restores the gaps.
    time().after(2, this, &MultiDragTip::gather);
    for (size_t i = 0; i < _tiles.size(); ++i)
        tween(_tiles[i], 1).delay(2.3).to({.x = _places[i] + shift}).ease(Ease::SineIn);
    tween(_hand, 1).delay(2.3).to({.x = pressPoint().x + shift}).ease(Ease::SineIn);
    tween(_hand, 0.2).delay(3.5).to({.scale = 1});
    tween(_hand, 1).delay(3.6).to({.y = pressPoint().y + 1.5 * tile.height});
    time().after(CYCLE, this, &MultiDragTip::demonstrate, side == To::Right ? To::Back : To::Right);
}

void MultiDragTip::gather() {
    double x = _tiles.back()->x();
    for (const auto& tile : _tiles | std::views::reverse) {
        tween(tile, 0.1).to({.x = x});
        x -= tile->tileSize().width + 1;
        tile->pulse();
    }
}

}  // namespace tilvora
