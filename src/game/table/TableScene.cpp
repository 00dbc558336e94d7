/*
 * Builds a whole game screen from the tables below and lets tiles be dragged between the cells of
 * table and rack. onStage sizes the symbols and fixes the areas _table and _rack; once the art is
 * ready, onArt adds the parts from back to front, tiles last. Lengths are given for the design
 * screen and multiplied by k(). _taken maps occupied cells to their tiles: place fills it, and
 * onTile frees a tile's cell as soon as the tile is picked up. boxOf turns a cell into a place on
 * the screen, and onTile does the reverse when a tile is dropped.
 */
#include "game/table/TableScene.h"

#include <algorithm>
#include <cmath>

#include "device/Audio.h"
#include "device/Image.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "device/TextField.h"
#include "device/Tween.h"

namespace tilvora {

namespace {

// Indexed by a set's colour, 0 to 3. buildTiles wraps at four, so another colour here means a
// change there too.
constexpr uint32_t COLOURS[] = {0xFF9600, 0x004CE6, 0xBF0000, 0x009900};  // orange, blue, red, green
constexpr uint32_t JOKER = 0x8A2BE2;
constexpr int TABLE_COLUMNS = 22, TABLE_ROWS = 8, RACK_COLUMNS = 15, RACK_ROWS = 2;

// Places on a screen of 2560 x 1440.
constexpr double DESIGN_WIDTH = 2560, DESIGN_HEIGHT = 1440;
constexpr double TOP = 229, RACK_TOP = 1070;  // between them stand table and buttons
constexpr double TABLE_WIDTH = 1958, PANEL_LEFT = 1991;
constexpr Size RACK_TILE{115.3, 151};

struct Player {
    const char *name, *balance, *tiles, *skill, *avatar;
};
// The first is the player's own seat. buildSeat reads two characters of tiles, so a count below
// ten needs its leading zero.
constexpr Player PLAYERS[] = {{"Marisol", "12,480", "09", "14", "avatar_girl_1"},
                              {"Kenji", "3,215", "11", "8", "avatar_boy_1"},
                              {"Oksana", "40,960", "06", "21", "avatar_girl_2"},
                              {"Tomás", "870", "14", "5", "avatar_boy_2"}};

/// A set on the table or the rack: its first cell, its first tile, and whether it counts up or changes its colour.
struct Set {
    // The set takes count cells to the right of column. Number 0 is a joker.
    int column, row, colour, number, count;
    bool isRun;
};
// Sets must not share a cell, since place would overwrite the entry in _taken. The first is four
// eights in colours 0 to 3, in columns 0 to 3; the second is a blue run from 4 to 8 in columns 12
// to 16.
constexpr Set ON_TABLE[] = {{0, 0, 0, 8, 4, false},  {12, 0, 1, 4, 5, true},  {18, 0, 2, 10, 4, true},
                            {0, 1, 1, 12, 3, false}, {9, 1, 0, 1, 3, true},   {14, 1, 3, 6, 4, true},
                            {0, 2, 2, 5, 3, false},  {10, 2, 3, 2, 2, true},  {12, 2, 0, 0, 1, true},
                            {13, 2, 3, 5, 1, true},  {18, 2, 1, 10, 4, true}, {0, 3, 0, 1, 4, false},
                            {11, 3, 2, 3, 4, true},  {0, 4, 0, 10, 3, false}, {15, 4, 0, 7, 4, true},
                            {9, 5, 1, 1, 3, true},   {18, 5, 3, 10, 4, true}, {12, 6, 0, 4, 4, true}};
constexpr Set ON_RACK[] = {{0, 0, 1, 7, 3, true},   {4, 0, 1, 11, 3, false}, {8, 0, 0, 0, 1, true},
                           {10, 0, 0, 13, 1, true}, {11, 0, 2, 2, 1, true},  {0, 1, 3, 1, 4, true},
                           {5, 1, 0, 9, 2, false},  {8, 1, 2, 7, 1, true}};

// Gives the name of the part of the tile's art to keep: 7 becomes "tile_digit_7".
std::string digitOf(int number) {
    return number == 0 ? "joker" : "tile_digit_" + std::to_string(number);
}

}  // namespace

/// A tile knows its two looks: small on the table, large on the rack and under the finger.
struct TableScene::Tile : Node {
    // While the tile is dragged this remains its last cell, to which it returns if no other takes
    // it.
    Cell cell;
    NodePtr small, large;

    void showSmall(bool isSmall) {
        small->setVisible(isSmall);
        large->setVisible(!isSmall);
    }
};

TableScene::TableScene(int leastTiles) : _leastTiles(leastTiles) {
    setName("table_scene");
}

double TableScene::k() const {
    // The smaller ratio lets the whole design fit. A stage of 2400 x 1080 gives min(0.9375, 0.75)
    // = 0.75, so the design fills 1920 of the width and 480 are left over.
    return std::min(stage().width() / DESIGN_WIDTH, stage().height() / DESIGN_HEIGHT);
}

void TableScene::onStage() {
    for (const char* sound : {"Click", "TileDown", "TileToRack", "alert"})
        audio().load(sound, std::string("myresources/audio/sounds/") + sound + ".mp3");
    const auto add = [this](const std::string& name, double scale, const std::string& alias) {
        Symbol art = symbol(name);
        art.scale(scale);
        _art.add(art, alias);
    };
    for (const char* name :
         {"player_mc", "obj_Button_BonusCountdown", "obj_design_opener", "obj_Room_Data", "obj_Menu_Opener",
          "obj_Right_Button_Submit", "obj_Right_Button_Undo", "obj_Right_Button_Auto_Meld", "Ornament_Pattern_B"})
        add(name, k(), name);
    for (const Player& player : PLAYERS) add(player.avatar, k(), player.avatar);

    // The rack reaches across the screen; only its middle grows.
    Symbol rack = symbol("obj_Rack_4");
    const double rackScale = (DESIGN_HEIGHT - RACK_TOP) / 442 * k() * 1.03;
    rack.scale(rackScale);
    // In the art's own units, as its children are placed in them. At k() = 1 the scale is 370 /
    // 442 * 1.03, about 0.862, so a stage 2560 wide needs about 2969 units.
    const double width = stage().width() / rackScale;
    rack.child("stop_raster_pannel").setWidth(width);
    const double left = width - rack.child("sort_panel").width();
    rack.child("sort_panel").setX(left);
    rack.child("stop_raster_logo").setX(left - 1290);
    // These parts come with the rack's symbol but are not wanted here; buildRack draws a timer of
    // its own.
    for (const char* tip : {"arrowTooltip1", "stop_raster_hand1", "stop_raster_assist_arrow1", "stop_raster_timer"})
        rack.child(tip).hide();
    _art.add(rack, "rack");

    // What the top bar, the rack and a gap of 40 leave, shared by the rows: on 2560 x 1440 that is
    // (1440 - 639) / 8 = 100.125.
    const double rowHeight = (stage().height() - (TOP + DESIGN_HEIGHT - RACK_TOP + 40) * k()) / TABLE_ROWS;
    // On a long screen the tiles stay upright, and the table stands in the middle of its room.
    const double room = stage().width() - (DESIGN_WIDTH - TABLE_WIDTH) * k();
    // A column is at most 0.92 of a row's height. On 3200 x 1440 the room is 2598, but the table
    // stops at about 2026.5 and starts at about 297.7.
    const double tableWidth = std::min(room, 0.92 * rowHeight * TABLE_COLUMNS);
    _table = {12 * k() + (room - tableWidth) / 2, TOP * k(), tableWidth, rowHeight * TABLE_ROWS};
    // Two rows of 156 take 312 of the 327 units above the stage's lower edge, which leaves 15
    // below them.
    _rack = {34 * k(), stage().height() - 327 * k(), RACK_COLUMNS * RACK_TILE.width * k(), 156 * RACK_ROWS * k()};
    add("obj_tile1", k(), "large_tile");
    Symbol small = symbol("obj_tile1");
    // Two units smaller than its cell, so that the grid shows between neighbouring tiles.
    small.setWidth(_table.width / TABLE_COLUMNS - 2 * k()).setHeight(rowHeight - 2 * k());
    _art.add(small, "small_tile");
    // Asked for last, because the builders that onArt calls rely on the areas and symbols set
    // above.
    _art.draw(this, &TableScene::onArt);
}

void TableScene::onArt(bool isReady) {
    if (!isReady) return;
    buildBackground();
    buildTopBar();
    buildTable();
    buildButtons();
    buildRack();
    buildTiles();
}

NodePtr TableScene::put(const std::string& name, Point place, const std::vector<std::string>& without) {
    const NodePtr node = _art.make(name);
    for (const std::string& part : without) {
        // Parts that the symbol does not have are passed over, so one list can serve different
        // symbols.
        if (const NodePtr child = node->findChild(part)) child->destroy();
    }
    node->setPosition({std::round(place.x), std::round(place.y)});
    add(node);
    return node;
}

void TableScene::write(const NodePtr& parent, const std::string& text, Point middle, double size, uint32_t colour,
                       const char* font, double shadow) {
    const auto field = TextField::make({.font = font, .size = size * k(), .colour = colour}, text);
    // The place counts from the parent's origin in design units. The field is measured to centre
    // it: 60 wide about 215 at k() = 1, it starts at 185.
    parent->add(field);
    field->setPosition(
        {std::round(middle.x * k() - field->width() / 2), std::round(middle.y * k() - field->height() / 2)});
    if (shadow > 0) field->setFilter(Filter().shadow(shadow * k(), 90, 0x000000, 0.5, 1.5 * k()));
}

void TableScene::buildBackground() {
    // Soft enough to be drawn small.
    constexpr int SHRUNK = 4;
    // A stage of 1920 x 1080 is drawn as 480 x 270 and stretched by the image to full size. The
    // radius is then max(242.9, 243) = 243.
    const int width = static_cast<int>(stage().width()) / SHRUNK, height = static_cast<int>(stage().height()) / SHRUNK;
    const RadialGradient lagoon{
        {width / 2.0, height / 2.0}, std::max(width * 0.506, height * 0.9), {{0, {0x00A2FF}}, {1, {0x0335A6}}}};
    add(std::make_shared<Image>(Texture::of(draw(lagoon, width, height)), Point{},
                                Size{stage().width(), stage().height()}));
    // At k() = 0.75 the step is 540, so 1920 x 1080 takes four columns and two rows.
    const double step = 720 * k();
    for (double y = 0; y < stage().height(); y += step) {
        for (double x = 0; x < stage().width(); x += step) put("Ornament_Pattern_B", {x, y})->setAlpha(0.08);
    }
}

void TableScene::buildTopBar() {
    // Made only for its chat bubble, which buildSeat removes from the seats.
    const NodePtr chat = _art.make("player_mc");
    const NodePtr bubble = chat->child("stop_raster_chat_mc");
    bubble->setPosition({12 * k(), 35 * k()});
    add(bubble);
    for (int i = 0; i < 4; ++i) buildSeat(i);

    // From the right, so that nothing is far from its corner on a wide screen.
    const auto fromRight = [this](double x) { return stage().width() - (DESIGN_WIDTH - x) * k(); };
    // On a stage 2400 wide with k() = 0.75 this stands at 2400 - 656 * 0.75 = 1908.
    const NodePtr chest = put("obj_Button_BonusCountdown", {fromRight(1904), 20 * k()}, {"treasure_opened"});
    write(chest, "03:12", {80, 108}, 44, 0xFFFFFF, Font::FIGURES, 5);
    put("obj_design_opener", {fromRight(2068), 20 * k()});
    const NodePtr room = put("obj_Room_Data", {fromRight(2204), 20 * k()});
    write(room, "60", {105, 38}, 43, 0xFFFFFF, Font::FIGURES);
    write(room, "2", {95, 101}, 43, 0xFFFFFF, Font::FIGURES);
    put("obj_Menu_Opener", {fromRight(2384), 20 * k()});
}

void TableScene::buildSeat(int number) {
    const Player& player = PLAYERS[number];
    const bool isSelf = number == 0;
    std::vector<std::string> without = {"stop_raster_thinTimer_container",
                                        "stop_raster_thinBar_BG",
                                        "stop_raster_thinBar_fill",
                                        "tiles_amount_thin",
                                        "chat_notif_amount_thin",
                                        "stop_raster_btn_invite",
                                        "btn_add_robot",
                                        "flag_mc",
                                        "stop_raster_timer_container",
                                        "stop_raster_bar_BG",
                                        "stop_raster_bar_fill",
                                        "stop_raster_chat_mc",
                                        "robot_1"};
    // The art holds both panels, one over the other's place; the one that does not fit the seat
    // goes. Only the player's own seat keeps the button for credits.
    without.push_back(isSelf ? "stop_raster_pannel" : "stop_raster_pannel_self");
    if (!isSelf) without.push_back("stop_raster_btn_add_credits");
    // Seats start 447 units apart: the third, number 2, at 104 + 894 = 998.
    const NodePtr seat = put("player_mc", {(104 + number * 447) * k(), 0}, without);
    seat->setName("seat_" + std::to_string(number + 1));

    const NodePtr avatar = _art.make(player.avatar);
    avatar->setPosition({10 * k(), 9 * k()});
    // The art's own picture has to go, or it would stay beneath the new one.
    if (const NodePtr old = seat->findChild("avatar_mc")) old->destroy();
    seat->add(avatar);
    const auto line = [&](const std::string& text, Point left, double size, uint32_t colour) {
        const auto field = TextField::make({.font = Font::FIGURES, .size = size * k(), .colour = colour}, text);
        // Unlike write, this aligns the text by its left edge and centres it only in height, so
        // names of different lengths begin at the same place.
        field->setPosition({std::round(left.x * k()), std::round(left.y * k() - field->height() / 2)});
        seat->add(field);
    };
    line(player.name, {161, 31}, 50, isSelf ? 0xC4925D : 0x3E322B);
    line(player.balance, {161, 77}, 46, isSelf ? 0xFFEB00 : 0xFFFFFF);
    // One digit at a time, 46 units apart: "09" puts 0 about 186 and 9 about 232.
    for (int i = 0; i < 2; ++i)
        write(seat, std::string(1, player.tiles[i]), {186.0 + i * 46, 128}, 42, 0x3E322B, Font::BUTTONS);
    write(seat, player.skill, {307, 128}, 34, 0x9E0B0F, Font::FIGURES);
}

void TableScene::buildTable() {
    // A grid line is at least one pixel thick, as k() would make it thinner on a small screen.
    const double column = _table.width / TABLE_COLUMNS, row = _table.height / TABLE_ROWS, line = std::max(1.0, k());
    std::vector<Boxes::Box> boxes{{{0, 0, _table.width, _table.height}, {0x999999, 0.3}}};
    // One line more than there are rows, to close the grid. Each is rounded from its own product,
    // so the rounding does not add up across the table.
    for (int i = 0; i <= TABLE_ROWS; ++i)
        boxes.push_back({{0, std::round(i * row), _table.width, line}, {0x000000, 0.21}});
    for (int i = 0; i <= TABLE_COLUMNS; ++i)
        boxes.push_back({{std::round(i * column), 0, line, _table.height}, {0x000000, 0.21}});
    const auto grid = std::make_shared<Boxes>(std::move(boxes));
    grid->setName("grid");
    grid->setPosition({_table.x, _table.y});
    add(grid);
}

void TableScene::buildButtons() {
    // The width that the design leaves over moves the buttons to the right edge.
    const double right = stage().width() - DESIGN_WIDTH * k();
    // On 2560 x 1920 the table is 1281 high, so 481 are free: the second button moves down by
    // about 160 and the third by about 321. It does not fall below zero, since the table is at
    // least 801 design units high.
    const double free = _table.height - 800 * k();  // on a high screen the buttons stand farther apart
    const auto at = [&](double y, int number) { return Point{PANEL_LEFT * k() + right, (y)*k() + free * number / 3}; };
    const NodePtr submit = put("obj_Right_Button_Submit", at(226, 0));
    write(submit, "Get tile", {215, 176}, 94, 0xFFFFFF, Font::BUTTONS, 8);
    // White up to 0.97 of the radius, then fading out for a smooth edge. The added pixel makes up
    // for the cast, which cuts off fractions.
    const auto disc = std::make_shared<Image>(Texture::of(
        draw(RadialGradient{{54 * k(), 54 * k()}, 54 * k(), {{0, {0xFFFFFF}}, {0.97, {0xFFFFFF}}, {1, {0xFFFFFF, 0}}}},
             static_cast<int>(108 * k()) + 1, static_cast<int>(108 * k()) + 1)));
    disc->setPosition({420 * k(), 124 * k()});
    submit->add(disc);
    write(submit, "42", {474, 178}, 72, 0x015801, Font::FIGURES);
    put("obj_Right_Button_Undo", at(629, 1));
    const NodePtr meld = put("obj_Right_Button_Auto_Meld", at(838, 2));
    write(meld, "Put tiles", {282, 85}, 78, 0xFFFFFF, Font::BUTTONS, 8);
}

void TableScene::buildRack() {
    const double bottom = stage().height(), top = bottom - (DESIGN_HEIGHT - RACK_TOP) * k();
    const NodePtr rack = _art.make("rack");
    rack->setPosition({0, bottom});
    const double width = stage().width() - 273 * k();
    // Ground, track and a bar at 65 percent of the track. On a stage of 2560 x 1440 the track is
    // 2287 - 111 = 2176 wide and the bar 1414.4.
    const auto timer = std::make_shared<Boxes>(
        std::vector<Boxes::Box>{{{0, 0, width, 36 * k()}, {0x284351}},
                                {{37 * k(), 6 * k(), width - 111 * k(), 23 * k()}, {0x131F26}},
                                {{38 * k(), 7 * k(), (width - 111 * k()) * 0.65, 21 * k()}, {0x00FF00}}});
    timer->setPosition({0, std::round(top)});
    // Added before the rack, which therefore covers it where the two overlap.
    add(timer);
    add(rack);
}

void TableScene::buildTiles() {
    const auto lay = [this](const Set& set, bool isOnTable) {
        // A run keeps its colour and counts up; a joker's 0 stays 0. Other sets keep the number
        // and change colour: starting from colour 2, three tiles get 2, 3 and 0.
        for (int i = 0; i < set.count; ++i)
            addTile({isOnTable, set.column + i, set.row}, set.isRun ? set.colour : (set.colour + i) % 4,
                    set.isRun && set.number ? set.number + i : set.number);
    };
    for (const Set& set : ON_TABLE) lay(set, true);
    for (const Set& set : ON_RACK) lay(set, false);
    // Fills free table cells row by row until there are _leastTiles. Index 30 is column 8, row 1,
    // with colour 2 and number 5. It stops at the last cell even if there are fewer tiles by then.
    for (int i = 0; i < TABLE_COLUMNS * TABLE_ROWS && static_cast<int>(_tiles.size()) < _leastTiles; ++i) {
        const Cell cell{true, i % TABLE_COLUMNS, i / TABLE_COLUMNS};
        if (!_taken.contains(cell)) addTile(cell, i % 4, 1 + i % 13);
    }
}

void TableScene::addTile(const Cell& cell, int colour, int number) {
    const auto tile = std::make_shared<Tile>();
    tile->setName("tile_" + std::to_string(_tiles.size()));
    for (const bool isSmall : {true, false}) {
        const NodePtr look = _art.make(isSmall ? "small_tile" : "large_tile");
        // Goes through a copy of the list, because destroying a part changes the children
        // themselves.
        for (const NodePtr& part : std::vector(look->children())) {
            if (part->name() == digitOf(number)) {
                part->setFilter(Filter().tint(number == 0 ? JOKER : COLOURS[colour]));
            } else if (part->name() != "stop_raster_tile_body") {
                part->destroy();
            }
        }
        const Rect box = look->boundsInParent();  // the tile's origin is its middle
        look->setPosition({-std::round(box.width / 2), -std::round(box.height / 2)});
        (isSmall ? tile->small : tile->large) = look;
        tile->add(look);
    }
    tile->setHandCursor(true);
    tile->onTouch(this, &TableScene::onTile);
    add(tile);
    _tiles.push_back(tile);
    place(*tile, cell);
}

Rect TableScene::boxOf(const Cell& cell) const {
    const Rect& area = cell.isOnTable ? _table : _rack;
    const double width = area.width / (cell.isOnTable ? TABLE_COLUMNS : RACK_COLUMNS),
                 height = area.height / (cell.isOnTable ? TABLE_ROWS : RACK_ROWS);
    // On 2560 x 1440 the rack's column 2, row 1 begins at 34 + 2 * 115.3 = 264.6 and 1113 + 156 =
    // 1269.
    return {area.x + cell.column * width, area.y + cell.row * height, width, height};
}

void TableScene::place(Tile& tile, const Cell& cell) {
    tile.cell = cell;
    // The former cell is not cleared here; whoever moves a tile has to erase it first, as onTile
    // does.
    _taken[cell] = &tile;
    tile.showSmall(cell.isOnTable);
    const Point middle = boxOf(cell).centre();
    tile.setPosition({std::round(middle.x), std::round(middle.y)});
}

void TableScene::onTile(const Touch& touch) {
    // The touch may have met the digit or the body, so the search climbs the parents until it
    // finds a tile.
    for (NodePtr node = touch.target; touch.began() && node && !_dragged; node = node->parent())
        _dragged = dynamic_cast<Tile*>(node.get());
    if (!_dragged) return;
    Tile& tile = *_dragged;
    const Point finger = touch.at(*this);
    if (touch.began()) {
        // A held tile leaves its cell free, so it can be dropped there again. place enters
        // whichever cell it ends in.
        _taken.erase(tile.cell);
        raise(tile.shared_from_this());
        // The tile may still be flying home; that tween would pull it away from the finger.
        stopTweens(&tile);
        tile.showSmall(false);
        // Keeps the tile from jumping to the finger: picked up at 300 by a finger at 310, it holds
        // -10 and stands at 390 when the finger is at 400.
        _hold = {tile.x() - finger.x, tile.y() - finger.y};
        audio().play("Click", 0.6);
    } else if (touch.moved()) {
        tile.setPosition({finger.x + _hold.x, finger.y + _hold.y});
    } else {
        // The nearest free cell takes it; elsewhere it flies home.
        _dragged = nullptr;
        Cell target = tile.cell;
        const Point middle{tile.x(), tile.y()};
        for (const bool isOnTable : {true, false}) {
            const Rect& area = isOnTable ? _table : _rack;
            // On a stage of 2560 x 1440 a middle at x = 300 over the rack gives 266 / 1729.5 * 15
            // = 2.3, so column 2. The cast cuts towards zero, and a point just left of the area
            // would also give column 0; contains rules that out below.
            const Cell cell{
                isOnTable,
                static_cast<int>((middle.x - area.x) / area.width * (isOnTable ? TABLE_COLUMNS : RACK_COLUMNS)),
                static_cast<int>((middle.y - area.y) / area.height * (isOnTable ? TABLE_ROWS : RACK_ROWS))};
            // A touch that finishes without having ended properly changes no cell, and the tile
            // goes home.
            if (touch.ended() && area.contains(middle) && !_taken.contains(cell)) target = cell;
        }
        // Enters the cell at once and moves the tile there. Its final place is read off, then it
        // is put back where it was dropped, so that only the picture travels while _taken is
        // already right.
        place(tile, target);
        const Point home{tile.x(), tile.y()};
        tile.setPosition(middle);
        tween(&tile, 0.15).to({.x = home.x, .y = home.y}).ease(Ease::SineOut);
        audio().play(target.isOnTable ? "TileDown" : "TileToRack", 0.8);
    }
}

}  // namespace tilvora
