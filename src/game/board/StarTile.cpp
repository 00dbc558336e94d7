/*
 * Shows one tile through up to two drawings, the second of them for small sizes. The constructor
 * strips each drawing down to its body and the one sign that fits the tile, and colours it. From
 * then on setTileSize() chooses which drawing is seen and stretches it, while changeTheme() only
 * exchanges filters. A pulse moves the drawings inside the tile, so the tile's own position and
 * size stay as they are for others.
 */
#include "game/board/StarTile.h"

#include "device/Tween.h"
#include "framework/SizeManager.h"

namespace tilvora {

namespace {

struct Suit {
    uint32_t plain, second, onBlack;
};
// Drawings repeat the plain colours: grep -rlE 'stroke="#(FF9600|004CE6|BF0000|009900)"' assets/art
constexpr Suit SUITS[] = {{0xFF9600, 0xFFEB64, 0xFFB73B},
                          {0x004CE6, 0xD44DFF, 0x74B4FF},
                          {0xBF0000, 0xFF007D, 0xFF7373},
                          {0x009900, 0x14B5CC, 0x62DB6E}};
constexpr Suit JOKER = {0x332820, 0x8E8E8E, 0xFFFFFF};

Suit suitOf(Tile tile) {
    // The colour is used as an index and must be from 0 to 3; jokers are sorted out first.
    return tile.isJoker() ? JOKER : SUITS[tile.colour()];
}

}  // namespace

StarTile::StarTile(Tile itsTile, const std::array<NodePtr, 2>& looks, uint32_t jokerColour)
    : tile(itsTile), _jokerColour(jokerColour) {
    setName(tileName(tile));
    setHandCursor(true);
    const std::string sign = !tile.isThere()  ? ""
                             : tile.isJoker() ? "joker"
                                              : "tile_digit_" + std::to_string(tile.number());
    for (size_t i = 0; i < looks.size(); ++i) {
        if (!looks[i]) continue;
        Look& look = _looks[i];
        look = {looks[i],
                {looks[i]->width(), looks[i]->height()},
                looks[i]->child("stop_raster_tile_body"),
                sign.empty() ? nullptr : looks[i]->child(sign)};
        // Walks over a copy, since destroying a part can change the list of children.
        for (const NodePtr& part : std::vector(look.node->children())) {
            if (part != look.body && part != look.sign) part->destroy();
        }
        colour(look);
        add(look.node);
    }
    fitTo(Side::Rack);
}

std::string StarTile::tileName(Tile tile) {
    return "v" + std::to_string(tile.value) + "d" + std::to_string(tile.deck);
}

void StarTile::fitTo(Side side) {
    const SizeManager::TileSizes& sizes = SizeManager::i().tile;
    setTileSize(side == Side::Table ? Size{sizes.TABLE_WIDTH, sizes.TABLE_HEIGHT}
                                    : Size{sizes.RACK_WIDTH, sizes.RACK_HEIGHT});
}

void StarTile::setTileSize(Size size) {
    // A call with the same size leaves a running pulse alone.
    if (size == _size) return;
    _size = size;
    const Look& small = _looks[1];
    // A small drawing 60 high serves for tiles up to 63; above that it would be stretched too
    // much, and the first one is shown.
    const bool isSmall = small.node && size.height <= 1.05 * small.size.height;
    for (const Look& look : _looks) {
        if (!look.node) continue;
        // A pulse cut off halfway would go on pulling at the place and scale that are set here.
        stopTweens(look.node);
        look.node->setPosition({});
        look.node->setVisible((&look == &small) == isSmall);
        look.node->setScaleX(size.width / look.size.width);
        look.node->setScaleY(size.height / look.size.height);
    }
    contentChanged();
}

void StarTile::pulse(double largest) {
    constexpr double CHANGE = PULSE / 3;
    // Negative when the tile grows: at 1.4 it is -0.2, so a tile 50 wide becomes 70 wide, begins
    // 10 further left and stays centred.
    const double aside = (1 - largest) / 2;
    for (const Look& look : _looks) {
        if (!look.node) continue;
        const double x = _size.width / look.size.width, y = _size.height / look.size.height;
        tween(look.node, CHANGE)
            .to({.x = aside * _size.width, .y = aside * _size.height, .scaleX = largest * x, .scaleY = largest * y});
        // One third of the time to grow, one to stay large, and the last to shrink. The goal is
        // the scale for the present size, not 1.
        tween(look.node, CHANGE).delay(2 * CHANGE).to({.x = 0, .y = 0, .scaleX = x, .scaleY = y});
    }
}

void StarTile::changeTheme(const std::string& theme) {
    const bool isKnown = theme.empty() || theme == "black" || theme == "negative1" || theme == "negative2";
    // An unknown theme changes nothing, while an empty one brings back the plain look.
    if (!isKnown || theme == _theme) return;
    _theme = theme;
    for (const Look& look : _looks) {
        if (look.node) colour(look);
    }
}

void StarTile::colour(const Look& look) const {
    const Suit suit = suitOf(tile);
    const Filter white = Filter().brightness(1);
    // The body's filter starts empty, which takes off the tint of an earlier theme. The joker's
    // own colour counts only in the plain look.
    Filter body, sign = Filter().tint(tile.isJoker() ? _jokerColour : suit.plain);
    if (_theme == "black") {
        body = Filter().tint(0x000000, 0.75);
        sign = Filter().tint(suit.onBlack);
    } else if (_theme == "negative1") {
        body = Filter().tint(suit.plain, 0.8);
        sign = white;
    } else if (_theme == "negative2") {
        body = Filter().tint(suit.second, 0.75);
        sign = tile.isJoker() ? white : Filter().tint(0x333333);
    }
    if (look.body) look.body->setFilter(body);
    if (look.sign) look.sign->setFilter(sign);
}

}  // namespace tilvora
