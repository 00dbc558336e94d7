/*
 * Carries tiles from the press of a finger to its release. The constructor lifts one tile; if a
 * set ends with it, a timer may later put the whole set in its place. Each movement places the
 * last tile by the finger, and lineUp() hangs the others on its left, so positions are worked out
 * from the last tile. On release, drop() judges the place against the models without moving
 * anything.
 */
#include "game/board/Drag.h"

#include <algorithm>
#include <cmath>

#include "base/Device.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {

constexpr double TAP = 0.35, LONG_PRESS = 0.7;  // seconds
constexpr double HELD_ALPHA = 0.75;

/// The tile is lifted off the table.
void liftUp(StarTile& tile) {
    stopTweens(&tile);
    tile.isFlyingIn = false;
    tile.setAlpha(HELD_ALPHA);
    tile.setFilter(Filter().shadow(0.12 * tile.tileSize().height, 90, 0x000000, 0.6, 0.1 * tile.tileSize().height));
    tile.parent()->raise(tile.shared_from_this());
}

/// So far above the finger that it hides nothing.
int fingerHeightBuffer() {
    const SizeManager& sizes = SizeManager::i();
    // Given in millimetres, so the gap is meant for a real finger and not for a number of pixels.
    return sizes.mmToPixels(sizes._isSmallDevice ? 3.1 : 4);
}

}  // namespace

Drag::Drag(TilesContainer& board, const TilePtr& tile, const Touch& touch)
    : _board(board), _tiles{tile}, _pressed(touch.place), _finger(touch.place), _since(time().now()) {
    liftUp(*tile);
    tile->setScale(1);
    // The timer is only started if there is a set to lift; a tile that ends none stays a single
    // one.
    if (_board.setEndingWith(*tile).size() > 1) time().after(LONG_PRESS, this, &Drag::detectLongPress);
}

Drag::~Drag() {
    for (const TilePtr& one : _tiles) one->setFilter({});
    _board.frames.hideTarget();
    if (SizeManager::i().enalbeBigTableOnDragging) _board.bigTable.fitIn(0.1);
}

bool Drag::holds(const StarTile& tile) const {
    return std::ranges::any_of(_tiles, [&](const TilePtr& one) { return one.get() == &tile; });
}

HeldTiles Drag::held() const {
    // These are the side and cell stored in the leftmost tile, not the place where it hovers now.
    HeldTiles held{.side = *_tiles.front()->side, .first = _tiles.front()->cell};
    for (const TilePtr& one : _tiles) held.tiles.push_back(one->tile);
    held.isOwn = std::ranges::all_of(_tiles, [](const TilePtr& one) { return one->isOwn; });
    return held;
}

std::optional<Side> Drag::side() const {
    const SizeManager& sizes = SizeManager::i();
    // Only the tile at the finger counts, however long the set is.
    const Rect box{last().x(), last().y(), last().tileSize().width, last().tileSize().height};
    const auto covered = [&](const Rect& area) {
        const Rect common = box.intersected(area);
        return common.width * common.height;
    };
    const double rack = covered(sizes.rack.area), table = covered(sizes.table);
    if (rack == 0 && table == 0) return fitsTable() ? std::optional(Side::Table) : std::nullopt;
    // With 1200 square pixels over the rack and 800 over the table it is the rack, which also wins
    // a tie.
    return rack >= table ? Side::Rack : Side::Table;
}

Cell Drag::firstCell(Side side) const {
    Cell cell = TilesContainer::grid(side).at(last().x(), last().y());
    // Three tiles whose last one is over column 7 begin at column 5. Near the left edge the result
    // can be negative, so callers check it.
    cell.column -= count() - 1;
    return cell;
}

bool Drag::fitsTable() const {
    const Cell first = firstCell(Side::Table);
    const Matrix& table = models().table.matrix();
    // A set lies in one row, so if both its ends are inside, all between them are.
    return table.isInside(first) && table.isInside({first.column + count() - 1, first.row});
}

bool Drag::isTap() const {
    // Moved without going far happens only with a mouse: let go after 0.2 s it is still a tap,
    // after 0.5 s a drag.
    return !_hasMoved || (!_isFar && time().now() - _since < TAP);
}

Drop Drag::drop() const {
    const HeldTiles held = this->held();
    const bool isTap = this->isTap();
    const std::optional<Side> to = isTap ? held.side : side();
    if (!to) return {Drop::Outside, {}};
    const Cell cell = isTap ? held.first : firstCell(*to);  // a tile that was only tapped may just be on its way
    return judgeDrop(models().rack.matrix(), models().table.matrix(), held, *to, cell,
                     {.isOwnTurn = models().game.isSelfTurn() && !_board.isAutoPlay(),
                      .closesGroups = AssetsManager::instance().switches.isMultipleDragging &&
                                      RoomTypesManager::instance().mobile().groupSmartMoveActive,
                      .rackColumns = TilesContainer::grid(Side::Rack).columns});
}

void Drag::follow(const Touch& touch) {
    const SizeManager& sizes = SizeManager::i();
    _finger = touch.place;
    // Once far, it stays far, even if the finger comes back to where it began.
    _isFar |= std::hypot(_finger.x - _pressed.x, _finger.y - _pressed.y) > sizes.fingerSlop();
    if (!_isFar && !touch.byMouse) return;  // however long it rests, a finger trembles and rolls
    _hasMoved = true;
    const Point finger = touch.at(*last().parent());
    // Comes before the size is read, since crossing the edge can give the tiles another size. The
    // table's zone reaches 3 mm below its bottom edge.
    overTable(finger.y < sizes.table.bottom() + sizes.mmToPixels(3));
    const Size size = last().tileSize();
    const bool isAbove = _isAboveFinger && !touch.byMouse;
    // With a tile 50 high and a gap of 20, its top is 70 above the finger and its lower edge 20
    // above it. Otherwise the finger is at its centre.
    last().setPosition(
        {finger.x - size.width / 2, finger.y - (isAbove ? size.height + fingerHeightBuffer() : size.height / 2)});
    lineUp();
    if (_isOverTable) showTarget();
}

void Drag::refit() {
    // Tiles pushed above the finger have the table's size even if they came from the rack.
    for (const TilePtr& one : _tiles) one->fitTo(_isAboveFinger ? Side::Table : *one->side);
    lineUp();
    if (_isOverTable) showTarget();
}

void Drag::overTable(bool isOver) {
    // Only a crossing goes further; movements on the same side would otherwise resize the tiles
    // again and again.
    if (isOver == _isOverTable) return;
    // Set before the size is judged, since isWanted() asks whether a tile is held over the table.
    _isOverTable = isOver;
    const SizeManager& sizes = SizeManager::i();
    if (sizes.enalbeBigTableOnDragging) _board.bigTable.makeTableBigger(BigTable::isWanted());
    if (!isOver) _board.frames.hideTarget();
    if (!sizes.enalbePushAboveFinger) return;
    _isAboveFinger = isOver;
    for (const TilePtr& one : _tiles) one->fitTo(isOver ? Side::Table : Side::Rack);
}

void Drag::showTarget() {
    if (!fitsTable()) return _board.frames.hideTarget();
    const Rect box = _board.boxOf(Side::Table, firstCell(Side::Table), count());
    _board.frames.showTarget(box, *_tiles.front());
}

void Drag::detectLongPress() {
    const Size size = last().tileSize();
    // A tile 40 wide and 50 high lets the finger stray by less than 20 sideways and 25 up or down.
    const bool isStill =
        std::abs(_finger.x - _pressed.x) < size.width / 2 && std::abs(_finger.y - _pressed.y) < size.height / 2;
    // Asked again, since the set may have changed while the timer ran.
    const std::vector<TilePtr> set = _board.setEndingWith(last());
    if (isStill && set.size() > 1) lift(set);
}

void Drag::lift(const std::vector<TilePtr>& set) {
    if (models().game.playerSettings.vibrate) device().vibrate(300);
    // The set must end with the tile held so far, because last() is the one that follows the
    // finger.
    _tiles = set;
    for (const TilePtr& one : _tiles) liftUp(*one);
    // Before the pulse: a new size stops the tweens of a tile, and so would end its pulse.
    lineUp();
    for (const TilePtr& one : _tiles) one->pulse();
    track("MultiDrag_Start", LabelFrom::Ui);
    track("MultiDrag_Start_" + std::to_string(_tiles.size()), LabelFrom::Ui);
}

void Drag::lineUp() {
    double x = last().x();
    // Goes leftwards from the last but one, and does nothing for a single tile. With a width of 40
    // and the last tile at 200, the others come to 159 and 118.
    for (size_t i = _tiles.size() - 1; i-- > 0;) {
        _tiles[i]->setTileSize(last().tileSize());
        x -= last().tileSize().width + 1;
        _tiles[i]->setPosition({x, last().y()});
    }
}

}  // namespace tilvora
