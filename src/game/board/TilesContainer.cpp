/*
 * Keeps the tile nodes in line with the rack and table models, and turns touches into moves.
 * Changes come in through methods such as drawTiles, drawTilesMove and addTiles and go on to
 * place, which has put record side and cell and then lets the tile jump, slide or fly there. A
 * touch on a tile starts a Drag; when it ends, drop plays the move through a controller, and
 * settle sends the tiles to where the models have them by then. Both paths share the tiles' side
 * and cell, their flight flag and the current drag, so the order of steps matters wherever a tile
 * is held or in flight.
 */
#include "game/board/TilesContainer.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/Time.h"
#include "device/Tween.h"
#include "framework/Labels.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/model/HistoryManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/Sets.h"
#include "ui/assets/AssetsManager.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double COVERED = 0.7;  // seconds until the result covers the board

const Matrix& modelOf(Side side) {
    return side == Side::Rack ? models().rack.matrix() : models().table.matrix();
}

Side sideAfter(int moveType) {
    return moveType == RACK_TO_RACK || moveType == TABLE_TO_RACK ? Side::Rack : Side::Table;
}

}  // namespace

TilesContainer::TilesContainer()
    : Single("TilesContainer"), frames(GameManager::i().tilesHolder), finale(GameManager::i().tilesHolder) {
    GameManager::i().tilesHolder->onTouch(this, &TilesContainer::onTile);
    bigTable.listen(BigTable::CHANGED, this, &TilesContainer::onTableSize);
}

void TilesContainer::drawAll() {
    for (const Side side : {Side::Rack, Side::Table}) drawTiles(side, modelOf(side), Entrance::Jump);
}

void TilesContainer::release() {
    // The drag goes first, and its tiles are not settled, since they end with the stock.
    _drag.reset();
    frames.removeAll();
    finale.end();
    stock.release();
}

// --- Where things are

CellGrid TilesContainer::grid(Side side) {
    if (side == Side::Table) return tableGrid();
    int columns = 0;
    models().rack.matrix().forEach([&](Tile, Cell cell) { columns = cell.column + 1; });
    return rackGrid().withRoomFor(columns);
}

void TilesContainer::refitRack() {
    const int columns = grid(Side::Rack).columns;
    // Stores the new count and compares the old one with it. As long as the grid has the same
    // number of columns, the tiles keep their places.
    if (std::exchange(_rackColumns, columns) == columns) return;
    for (const auto& [tile, sprite] : stock.all()) {
        if (sprite->side == Side::Rack && !(_drag && _drag->holds(*sprite)))
            place(*sprite, Side::Rack, sprite->cell, Entrance::Shift);
    }
}

void TilesContainer::onTableSize() {
    GameManager::i().onTableSize();
    frames.removeAll();
    if (_drag) _drag->refit();
    for (const auto& [tile, sprite] : stock.all()) {
        if (!sprite->side || (_drag && _drag->holds(*sprite))) continue;
        place(*sprite, *sprite->side, sprite->cell, Entrance::Slide);
    }
}

Point TilesContainer::placeOf(const StarTile& tile) const {
    const CellGrid cells = grid(*tile.side);
    return {std::round(cells.left(tile.cell.column)), std::round(cells.top(tile.cell.row))};
}

Rect TilesContainer::boxOf(Side side, Cell first, int count) const {
    const CellGrid cells = grid(side);
    // The last tile adds its width and not a step: three tiles 48 wide at a step of 50 make 2 * 50
    // + 48 = 148.
    return {cells.left(first.column), cells.top(first.row), (count - 1) * cells.columnStep + cells.tileWidth,
            cells.tileHeight};
}

std::vector<TilesContainer::TilePtr> TilesContainer::setEndingWith(const StarTile& tile) const {
    if (!AssetsManager::instance().switches.isMultipleDragging) return {stock.find(tile.tile)};
    std::vector<TilePtr> set;
    for (const Tile& member : liftedBy(modelOf(*tile.side), tile.cell)) set.push_back(stock.find(member));
    return set;
}

std::vector<TilesContainer::TilePtr> TilesContainer::tilesOf(const std::vector<LaidSet>& sets) const {
    std::vector<TilePtr> tiles;
    for (const LaidSet& set : sets) {
        for (int i = 0; i < set.count; ++i) {
            const Tile tile = models().table.matrix().getFrom({set.first.column + i, set.first.row});
            if (const TilePtr sprite = stock.find(tile)) tiles.push_back(sprite);
        }
    }
    return tiles;
}

// --- What the models tell

bool TilesContainer::put(StarTile& tile, Side side, Cell cell) {
    // A held tile stays with the finger when it is sent to the place it already has. Sent
    // elsewhere, it ends the drag: all held tiles settle, and then this one takes its new place.
    if (_drag && _drag->holds(tile)) {
        if (tile.side == side && tile.cell == cell) return false;
        dropAllTiles();
    }
    // This comes before side and cell change, since leaveSet finds the frames by the old cell.
    if (tile.side != side || tile.cell != cell) leaveSet(tile);
    tile.side = side;
    tile.cell = cell;
    tile.setTouchable(_areEnabled);
    const CellGrid cells = grid(side);
    tile.setTileSize({cells.tileWidth, cells.tileHeight});
    return true;
}

void TilesContainer::place(StarTile& tile, Side side, Cell cell, Entrance entrance, int number) {
    // Both are read before put gives the tile the size of its new side: slide needs the width that
    // the player last saw.
    const bool wasSeen = tile.isVisible();
    const double seenWidth = tile.tileSize().width * tile.scaleX();
    if (!put(tile, side, cell)) return;
    tile.setVisible(true);
    // In a deal, a tile that is already in sight slides to its cell and does not come from the
    // pool.
    if (entrance == Entrance::Dealt && wasSeen) entrance = Entrance::Slide;
    if (isFromPool(entrance)) {
        tile.isFlyingIn = true;
        flyIn(tile, placeOf(tile), entrance, number).then(this, &TilesContainer::onLanded, &tile, entrance);
        return;
    }
    // The new cell is stored by now, and onLanded places the tile again with it.
    if (tile.isFlyingIn) return;  // it goes on from where it lands
    stopTweens(&tile);
    tile.setScale(1);
    tile.setAlpha(1);
    const Point to = placeOf(tile);
    // A tile that was out of sight has no place to slide from, so it simply appears.
    if (entrance == Entrance::Jump || (!wasSeen && entrance == Entrance::Slide)) return tile.setPosition(to);
    slide(tile, to, entrance, seenWidth);
}

void TilesContainer::onLanded(StarTile* tile, Entrance entrance) {
    // Cleared first, or place would return early and leave the tile at the goal of its flight,
    // even if its cell has changed.
    tile->isFlyingIn = false;
    if (!tile->side) return;
    place(*tile, *tile->side, tile->cell, Entrance::Shift);  // it may have a new cell by now
    if (entrance == Entrance::Drawn) tile->pulse();          // among so many it would be hard to find
}

void TilesContainer::hide(StarTile& tile) {
    // Ending the drag can place this very tile again, so it comes before side, flight and
    // visibility are undone. The frames follow while the tile still has its side.
    if (_drag && _drag->holds(tile)) dropAllTiles();
    leaveSet(tile);
    stopTweens(&tile);
    tile.side.reset();
    tile.isFlyingIn = tile.isOwn = false;
    tile.setScale(1);
    tile.setAlpha(1);
    tile.setVisible(false);
}

void TilesContainer::leaveSet(const StarTile& tile) {
    if (tile.side == Side::Table) frames.removeAround(boxOf(Side::Table, tile.cell).centre());
}

void TilesContainer::drawTiles(Side side, const Matrix& tiles, Entrance entrance) {
    std::set<Tile> drawn;
    const std::map<Tile, Cell> laid = HistoryManager::instance().laidTiles();
    int number = 0;
    tiles.forEach([&](Tile tile, Cell cell) {
        const TilePtr sprite = stock.find(tile);
        if (!sprite) return;
        drawn.insert(tile);
        // Whatever lies on the rack is the player's own; on the table only what the history lists
        // as laid.
        sprite->isOwn = side == Side::Rack || laid.contains(tile);
        place(*sprite, side, cell, entrance, number++);
    });
    // Hides only tiles that are still noted for this side. One that has changed sides and was
    // drawn on the other side first is noted there already, and stays.
    for (const auto& [tile, sprite] : stock.all()) {
        if (sprite->side == side && !drawn.contains(tile)) hide(*sprite);
    }
    // These are the columns for which the rack is laid out now, so the next refitRack moves tiles
    // only when the count has changed.
    _rackColumns = grid(Side::Rack).columns;
    send(DRAWN, {side});
}

void TilesContainer::drawTilesMove(const Move& move) {
    bool isOnRack = false, isOnTable = false;
    for (const Move::Entry& entry : move.entries) {
        const TilePtr sprite = stock.find({static_cast<int16_t>(entry.value), static_cast<int16_t>(entry.deck)});
        if (!sprite) continue;
        const int type = entry.moveType;
        const bool isOwn = type == RACK_TO_RACK || type == RACK_TO_TABLE || type == TABLE_TO_RACK;
        if (isOwn) sprite->isOwn = true;
        // A move between rack and table sets both flags, so DRAWN is sent for each side;
        // RACK_TO_RACK sets only the first.
        isOnRack |= isOwn;
        isOnTable |= type != RACK_TO_RACK;
        // Handled before sideAfter, which would answer Table and have the tile placed again.
        if (type == REMOVE_FROM_TABLE) {
            hide(*sprite);
            continue;
        }
        const Side side = sideAfter(type);
        if (side == Side::Rack && !(_drag && _drag->holds(*sprite))) playSound("TileToRack");
        place(*sprite, side, entry.destination, type == INSERT_TO_TABLE ? Entrance::FromSeat : Entrance::Slide);
    }
    refitRack();
    if (isOnRack) send(DRAWN, {Side::Rack});
    if (isOnTable) send(DRAWN, {Side::Table});
}

void TilesContainer::addTiles(const std::vector<Matrix::Added>& tiles) {
    int number = 0;
    for (const Matrix::Added& added : tiles) {
        const TilePtr sprite = stock.find(added.tile);
        if (!sprite) continue;
        sprite->isOwn = true;
        place(*sprite, Side::Rack, added.cell, Entrance::Drawn, number++);
    }
    // The grid counts the tiles in the rack model, so the model must have the new ones before this
    // method is called. They got their width in put; the tiles that lay there before follow here.
    refitRack();
    send(DRAWN, {Side::Rack});
}

void TilesContainer::disposeRackTiles() {
    dropAllTiles();
    int number = 0;
    for (const auto& [tile, sprite] : stock.all()) {
        if (sprite->side != Side::Rack) continue;
        // Without a side it no longer counts as lying on the rack while it flies out. At the end
        // onInPool hides it, unless it has been given a side again.
        sprite->side.reset();
        flyOut(*sprite, number++).then(this, &TilesContainer::onInPool, sprite.get());
    }
}

void TilesContainer::onInPool(StarTile* tile) {
    if (!tile->side) hide(*tile);
}

void TilesContainer::drawTilesAfterReshuffle(const Matrix& rack) {
    for (const auto& [tile, sprite] : stock.all()) {
        // This includes tiles without a side, such as those still on their way to the pool, so the
        // old rack is gone before the new one flies in.
        if (sprite->side != Side::Table) hide(*sprite);
    }
    drawTiles(Side::Rack, rack, Entrance::Reshuffled);
}

void TilesContainer::resetTilesList(Side side) {
    for (const auto& [tile, sprite] : stock.all()) {
        if (sprite->side == side) hide(*sprite);
    }
}

void TilesContainer::clearSoon() {
    time().restart(COVERED, this, &TilesContainer::clear);
}

void TilesContainer::clear() {
    frames.removeAll();
    finale.end();
    for (const auto& [tile, sprite] : stock.all()) {
        if (!sprite->side) continue;
        // The models are asked only when the wait is over, so a tile that they have on its side by
        // then stays.
        const std::vector<Tile> there = modelOf(*sprite->side).tiles();
        if (std::ranges::find(there, tile) == there.end()) hide(*sprite);
    }
}

// --- What the finger does

void TilesContainer::enableTiles(bool isEnabled) {
    // Set before the drag ends, since put reads it for the tiles that settle.
    _areEnabled = isEnabled;
    if (!isEnabled) dropAllTiles();
    for (const auto& [tile, sprite] : stock.all()) sprite->setTouchable(isEnabled);
}

void TilesContainer::onTile(const Touch& touch) {
    if (touch.began() && !_drag) {
        // The finger may meet a part inside a tile, so the search climbs through the parents until
        // it finds one. A tile in flight or without a side cannot be lifted.
        for (NodePtr node = touch.target; node; node = node->parent()) {
            const auto tile = std::dynamic_pointer_cast<StarTile>(node);
            if (!tile || !tile->side || tile->isFlyingIn) continue;
            GameManager::i().verifyTilesHolderOnTop();
            _drag = std::make_unique<Drag>(*this, tile, touch);
            return;
        }
    }
    if (!_drag) return;  // it has ended: the rest of the touch does nothing
    if (touch.moved()) _drag->follow(touch);
    if (touch.ended()) drop();
    if (touch.cancelled()) dropAllTiles();
}

void TilesContainer::drop() {
    Drop drop = _drag->drop();
    // Tiles and side are taken from the drag before it ends, and it ends before the move is
    // played: while it exists, put sees these tiles as held and would drop them when they are sent
    // to another cell. The side is read now because playing the move can change it.
    const std::vector<TilePtr> tiles = _drag->tiles();
    const Side from = *tiles.front()->side;
    _drag.reset();
    if (drop.refusal == Drop::None) {
        if (from == Side::Rack && tiles.size() == 1 && drop.move.entries.size() > 1) {  // others make room for it
            track("TilesCon_notEmpty", LabelFrom::Ui);
            track("_drag_onTop_1", LabelFrom::Ui);
        }
        play(drop.move);
    } else if (tiles.size() == 1) {
        refuse(drop, from);
    }
    // This follows play because settle asks the models: a tile whose move they took goes to its
    // new cell, a refused one back to its old cell.
    for (const TilePtr& tile : tiles) settle(*tile, drop.refusal == Drop::RowFull ? Entrance::Shift : Entrance::Slide);
    send(RELEASED, {std::move(drop.move)});
}

void TilesContainer::refuse(const Drop& drop, Side from) {
    // NotYourTurn can also come up in the player's own turn, while the server plays for them.
    // REFUSED is sent then too, but nothing is tracked as out of turn.
    const bool isOutOfTurn = drop.refusal == Drop::NotYourTurn && !models().game.isSelfTurn();
    if (isOutOfTurn) track(from == Side::Rack ? "TilesCon_notYouTurn1" : "TilesCon_notYouTurn2", LabelFrom::Ui);
    if (drop.isTaken && !(isOutOfTurn && from == Side::Table)) track("TilesCon_notEmpty", LabelFrom::Ui);
    if (drop.refusal == Drop::RowFull) track("_drag_onTop_0", LabelFrom::Ui);
    if (drop.refusal == Drop::NotYourTurn) send(REFUSED, {from});
}

void TilesContainer::play(const Move& move) {
    if (sideAfter(move.kind()) == Side::Rack) {
        controllers().rack.play(move);
    } else {
        controllers().table.play(move);
    }
}

void TilesContainer::settle(StarTile& tile, Entrance entrance) {
    for (const Side side : {Side::Rack, Side::Table}) {
        // The rack is searched before the table, and a tile that neither model has is hidden.
        std::optional<Cell> found;
        modelOf(side).forEach([&](Tile one, Cell cell) {
            if (one == tile.tile) found = cell;
        });
        if (found) return place(tile, side, *found, entrance);
    }
    hide(tile);
}

void TilesContainer::dropAllTiles() {
    if (!_drag) return;
    const std::vector<TilePtr> tiles = _drag->tiles();
    // The drag ends before the tiles settle, or put would still find them held and call this
    // method again.
    _drag.reset();
    for (const TilePtr& tile : tiles) settle(*tile);
}

}  // namespace tilvora
