/*
 * Draws the ground, the grid and the rack's band for the present layout and lets ground and grid
 * grow from the size they had on the screen. Three layers, made once, hold them. A draw measures a
 * layer before it changes what is in it and hands that size to the growth. The ground and the band
 * are made afresh at each draw, while the two grids are kept and swapped.
 */
#include "ui/layout/TableAreas.h"

#include <cmath>

#include "device/Shapes.h"
#include "device/TextField.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "ui/layout/CellGrids.h"

namespace tilvora {

namespace {

constexpr double NORMAL_SECONDS = 0.35, BIG_GROUND_SECONDS = 0.5, BIG_GRID_SECONDS = 0.37;

NodePtr layerIn(Node& parent) {
    const NodePtr layer = std::make_shared<Node>();
    parent.add(layer);
    return layer;
}

Size wholePixels(const Rect& box) {
    return {std::floor(box.width), std::floor(box.height)};
}

/// From an earlier size to its own, up or down to its place.
void grow(const NodePtr& node, Size from, double seconds) {
    // The node starts at the scale that gives it its earlier size, a fifth of that height below
    // its place in the big mode and above it otherwise. From 500 high to 1000, it starts at half
    // scale and 100 away.
    const SizeManager& sizes = SizeManager::i();
    stopTweens(node.get());
    const Size own{node->width(), node->height()};
    node->setPosition({sizes.table.x, sizes.table.y + (sizes.isBigTableMode() ? 1 : -1) * from.height / 5});
    node->setScaleX(from.width / own.width);
    node->setScaleY(from.height / own.height);
    tween(node, seconds).to({.y = sizes.table.y, .scale = 1}).ease(Ease::Linear);
}

/// Numbers like those of a run over the last thirteen columns, like those of a group over the first three.
std::string labelOf(int column) {
    // With 22 columns, 0 to 2 read 7, 3 to 8 stay empty and 9 to 21 read 1 to 13.
    return column < 3 ? "7" : column >= 9 ? std::to_string(column - 8) : "";
}

}  // namespace

TableAreas::TableAreas() {
    setTouchable(false);
    _table = layerIn(*this);
    _rack = layerIn(*this);
    _grid = layerIn(*this);
}

void TableAreas::draw() {
    const SizeManager& sizes = SizeManager::i();
    const bool isBig = sizes.isBigTableMode();

    // Measured before the clear, which takes away the box that gives the layer its size.
    const Size ground{_table->width(), _table->height()};
    _table->clear();
    const auto backdrop =
        std::make_shared<BorderBox>(wholePixels(sizes.table), Colour{0x999999}, BorderBox::Border{4, Colour{0x003C59}});
    backdrop->setAlpha(0.3);
    _table->add(backdrop);
    grow(backdrop, ground, isBig ? BIG_GROUND_SECONDS : NORMAL_SECONDS);

    _rack->clear();
    const auto band = std::make_shared<ColourBox>(wholePixels(sizes.rack.area));
    band->setPosition({sizes.rack.area.x, sizes.rack.area.y});
    // Unseen, yet it stays in the tree, since its box tells where the rack takes tiles.
    band->setAlpha(0);
    _rack->add(band);

    const Size grid{_grid->width(), _grid->height()};
    for (const NodePtr& old : _grids) {
        if (old) old->detach();
    }
    NodePtr& shown = _grids[isBig];
    if (!shown) shown = makeGrid();
    _grid->add(shown);
    // Back to full scale, so that the growth measures the new grid's own size even when an earlier
    // growth was cut short.
    _grid->setScale(1);
    grow(_grid, grid, isBig ? BIG_GRID_SECONDS : NORMAL_SECONDS);
}

NodePtr TableAreas::makeGrid() {
    const SizeManager& sizes = SizeManager::i();
    const CellGrid cells = tableGrid();
    std::vector<Boxes::Box> lines;
    for (int row = 0; row < sizes.table.ROWS; ++row)
        lines.push_back({{0, row * cells.rowStep, sizes.table.width, 1}, Colour{0x000000}});
    for (int column = 0; column < sizes.table.COLS; ++column)
        lines.push_back({{column * cells.columnStep, 0, 1, sizes.table.height}, Colour{0x000000}});

    const NodePtr grid = std::make_shared<Node>();
    const auto mesh = std::make_shared<Boxes>(std::move(lines));
    mesh->setAlpha(0.21);
    grid->add(mesh);
    const TextStyle style{.width = 0.6 * sizes.tile.TABLE_WIDTH,
                          .height = 0.6 * sizes.tile.TABLE_HEIGHT,
                          .font = Font::FIGURES,
                          .size = 30,
                          .align = Align::Centre,
                          .shrinks = true};
    for (int column = 0; column < sizes.table.COLS; ++column) {
        for (const int row : {2, 5}) {
            const auto label = TextField::make(style, labelOf(column));
            label->setPosition({column * cells.columnStep, row * cells.rowStep});
            label->setAlpha(0.3);
            if (!label->text().empty()) grid->add(label);
        }
    }
    return grid;
}

}  // namespace tilvora
