/*
 * Makes one hidden node for each tile of the game once the art is drawn, and keeps them in a map
 * by tile. Whenever the art gets ready, makeAll fills the map before the callback runs, so the
 * callback can already find the tiles. The chosen theme and the count of jokers outlast a call,
 * because makeTile also serves copies that are asked for later.
 */
#include "game/board/TileStock.h"

#include "framework/SizeManager.h"
#include "game/layers/GameManager.h"

namespace tilvora {

namespace {
constexpr uint32_t JOKERS[] = {0xFF007E, 0xFF5500, 0x007EFF, 0xFF007E, 0x8400FF, 0x00DC00, 0xFF5500,
                               0x007EFF, 0xFF007E, 0x8400FF, 0x00DC00, 0xFF5500, 0x007EFF, 0xFF007E};
constexpr int NUMBER_DECKS = 2, JOKER_DECKS = 13;
}  // namespace

void TileStock::drawArt() {
    const SizeManager& sizes = SizeManager::i();
    art.add("obj_tile1", "rack_tile").setWidth(sizes.rackTileWidth).setHeight(sizes.rackTileHeight);
    art.add("obj_tile1", "table_tile").setWidth(sizes.tileWidth).setHeight(sizes.tileHeight);
}

void TileStock::onArt(bool isReady) {
    if (!isReady) return;
    makeAll();
    _made();
}

void TileStock::makeAll() {
    _jokers = 0;
    for (int deck = 1; deck <= JOKER_DECKS; ++deck) {
        // Decks 1 and 2 have the values from 0 to Tile::LARGEST, decks 3 to 13 only the value 0.
        for (int value = 0; value <= (deck <= NUMBER_DECKS ? Tile::LARGEST : 0); ++value) {
            const Tile tile{static_cast<int16_t>(value), static_cast<int16_t>(deck)};
            const TilePtr made = makeTile(tile);
            made->setVisible(false);
            GameManager::i().tilesHolder->add(made);
            _tiles[tile] = made;
        }
    }
}

TileStock::TilePtr TileStock::makeTile(Tile tile) {
    // Jokers take the colours in turn, and after the fourteenth the first one comes again. Other
    // tiles are given the first colour and leave the count alone.
    const uint32_t jokerColour = JOKERS[tile.isJoker() ? _jokers++ % std::size(JOKERS) : 0];
    auto made =
        std::make_shared<StarTile>(tile, std::array{art.make("rack_tile"), art.make("table_tile")}, jokerColour);
    made->changeTheme(_theme);
    return made;
}

TileStock::TilePtr TileStock::find(Tile tile) const {
    const auto found = _tiles.find(tile);
    return found == _tiles.end() ? nullptr : found->second;
}

void TileStock::release() {
    for (const auto& [tile, sprite] : _tiles) sprite->destroy();
    _tiles.clear();
    art.release();
}

void TileStock::changeTilesTheme(const std::string& theme) {
    _theme = theme;
    for (const auto& [tile, sprite] : _tiles) sprite->changeTheme(theme);
}

}  // namespace tilvora
