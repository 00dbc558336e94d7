/*
 * Computes the layout of the game screen from the size and density of the display.
 * `onResize_NEW()` runs the steps in a fixed order: stage, device switches, game area, rack and
 * then table, since each builds on fields the earlier ones have set. The first layout fixes the
 * screen size and the scale of the rack's art, and later ones reuse both.
 */
#include "framework/SizeManager.h"

#include <algorithm>
#include <cmath>

#include "base/Device.h"
#include "base/Loose.h"
#include "base/TextTools.h"
#include "device/Stage.h"
#include "framework/GeneralCachManager.h"

namespace tilvora {

namespace {

// Rounded because `screenOf()` compares whole numbers: 326.4 has to meet the case 326.
int dpi() {
    return static_cast<int>(std::round(device().dotsPerInch));
}

/// Some screens say with their density what they are.
enum class Screen { Tablet, Phone, Window, Other };

Screen screenOf(int dpi) {
    switch (dpi) {
        case 132:
        case 264: return Screen::Tablet;
        case 326:
        case 401:
        case 458:
        case 460:
        case 476: return Screen::Phone;
        case 72:
        case 96: return Screen::Window;
        default: return Screen::Other;
    }
}

constexpr double LONGEST = 1.94;   // width to height; beyond it there are bands at the sides
constexpr double SHORTEST = 1.25;  // beyond it, the room at the bottom stays empty
constexpr double GAP = 12;

}  // namespace

/// Of the game area's height, if nothing else is said.
struct SizeManager::Fractions {
    double top, topGap, rackGap, rack;
    double tableWidth;  // of the game area's width; more on a screen that is not quite as long
};

// Depends on `widthRatio`, which must be set first. The table gets what these parts leave over:
// with LONG, 1 - 0.12222 - 0.037 - 0.02 - 0.265 = 0.55578 of the height.
const SizeManager::Fractions& SizeManager::fractions() const {
    static constexpr Fractions LONG{
        .top = 0.12222, .topGap = 0.037, .rackGap = 0.02, .rack = 0.265, .tableWidth = 0.77};
    static constexpr Fractions SHORT{.top = 0.1067, .topGap = 0.05, .rackGap = 0.09, .rack = 0.25, .tableWidth = 0.85};
    return widthRatio > 1.45 ? LONG : SHORT;
}

SizeManager::SizeManager() : Single("SizeManager") {}

void SizeManager::onResize_NEW(bool isBigTableMode) {
    _isBigTableMode = isBigTableMode;
    chooseStage();
    applyDevice();

    stageWidth_G = static_cast<unsigned>(stageWidth);
    stageHeight_G = static_cast<unsigned>(stageHeight);
    widthRatio = static_cast<double>(stageWidth_G) / stageHeight_G;
    black_offset = 0;
    // A stage of 2400 by 1080 has a ratio of 2.22. The game area becomes 1.94 * 1080, cut to 2095,
    // and each band (2400 - 2095) / 2, cut to 152.
    if (widthRatio > LONGEST) {
        stageWidth_G = static_cast<unsigned>(LONGEST * stageHeight);
        black_offset = static_cast<unsigned>((stageWidth - stageWidth_G) / 2);
    }
    // Has to precede the shortening below, so that the stage keeps its full height and only the
    // layout gets shorter.
    stage().setSize({stageWidth, stageHeight});

    top = {static_cast<double>(black_offset), 0, stageWidth_G - GAP,
           isBigTableMode ? 0 : fractions().top * stageHeight_G};
    // `placeRack()` needs this height to set the timer on top of the rack.
    turnTimer.height = 0.03 * stageHeight_G;
    // At 1000 by 1000 the layout uses a height of 1000 / 1.25 = 800, and 200 at the bottom stay
    // empty.
    if (widthRatio < SHORTEST) {
        stageHeight = stageWidth / SHORTEST;
        stageHeight_G = static_cast<unsigned>(stageHeight);
    }
    placeRack();
    placeTable();

    tile = {.TABLE_WIDTH = tileWidth,
            .TABLE_HEIGHT = tileHeight,
            .TABLE_DRAG_WIDTH = tileWidth,
            .TABLE_DRAG_HEIGHT = tileHeight,
            .RACK_WIDTH = rackTileWidth,
            .RACK_HEIGHT = rackTileHeight,
            .RACK_DRAG_WIDTH = isBigTableMode ? tileWidth : 1.1 * rackTileWidth,
            .RACK_DRAG_HEIGHT = isBigTableMode ? tileHeight : 1.1 * rackTileHeight};
}

// The screen is chosen only while `_screen` is still empty. Width and height are copied back each
// time because `onResize_NEW()` may have shortened `stageHeight`.
void SizeManager::chooseStage() {
    const int density = dpi();
    const Screen screen = screenOf(density);
    if (_screen == Size()) {
        const Size now{stage().width(), stage().height()};
        const bool isLong = std::max(now.width, now.height) > 1.6 * std::min(now.width, now.height);
        switch (screen) {
            case Screen::Tablet: _screen = density == 264 ? Size{2048, 1536} : Size{1024, 768}; break;
            case Screen::Phone: _screen = isLong ? stage().fullScreenSize() : Size{960, 640}; break;
            case Screen::Window: _screen = stage().windowSize(); break;
            case Screen::Other: _screen = stage().fullScreenSize(); break;
        }
        _screen = pictureIn(_screen);
    }
    stageWidth = _screen.width;
    stageHeight = _screen.height;
}

// Later steps win: the player's stored choices replace the defaults of the size group, and a
// window ends with those of "SMALL" whatever is stored. Tablets leave before all this and keep the
// switches as they are. `chooseStage()` must have run, since the size group is derived from the
// stage.
void SizeManager::applyDevice() {
    const Screen screen = screenOf(dpi());
    _isSmallDevice = screen == Screen::Phone;
    if (screen == Screen::Tablet) return;
    applyGroup(getDeviceSizeGroup());
    applyChosenZooms();
    if (screen == Screen::Window) applyGroup("SMALL");
}

void SizeManager::applyGroup(const std::string& group) {
    _isSmallDevice = enalbeBigTable = enalbeBigTableOnTurn = group == "SMALL";
    enalbeBigTableOnDragging = false;
    enalbePushAboveFinger = true;
}

const SizeManager::Zoom SizeManager::ZOOMS[3] = {
    {"enable_double_tap_zoom", &SizeManager::enalbeBigTable},
    {"enable_dragging_zoom", &SizeManager::enalbeBigTableOnDragging},
    {"enable_turn_zoom", &SizeManager::enalbeBigTableOnTurn},
};

void SizeManager::applyChosenZooms() {
    const GeneralCachManager& cache = GeneralCachManager::instance();
    for (const auto& [key, isOn] : ZOOMS) {
        if (cache.valueExists(key)) this->*isOn = cache.getBooleanValueByKey(key);
    }
}

void SizeManager::placeRack() {
    double height = fractions().rack * stageHeight_G;
    if (widthRatio <= 1.6) height = std::floor(height);
    const double bands = black_offset;
    rack.area = {bands, stageHeight_G - height, static_cast<double>(stageWidth_G), height};
    // For a rack 286.2 high this is 286.2 / 442, rounded to 0.65.
    if (_rackScale == 0) _rackScale = roundToHundredths(height / 442);  // as high as its art was drawn

    const double s = _rackScale;
    const double y = rack.area.y + 0.124 * height + 2;
    // The cast assigns position and size only, leaving `area`, rows and columns alone. The width
    // leaves out 40 units of the art at either side and 95% of the sort panel.
    static_cast<Rect&>(rack) = {40 * s + bands, y, rack.area.width - 80 * s - 0.95 * RACK_SORT_PANEL_WIDTH * s,
                                0.876 * height - 21 * s - 4};
    fitRackTiles();
    // Centres a tile in the upper half of the rack.
    rack.firstRowRefY = std::ceil((rack.height / 2 - rackTileHeight) / 2);
    // Comes after `fitRackTiles()`, which may widen the rack; the timer has to be as wide.
    turnTimer = {rack.x, rack.y - turnTimer.height, rack.width, turnTimer.height};
}

// Tries the ideal shape first, then narrower tiles, then a wider rack that leaves the sort panel
// only 63% of its width. In a game area of 1024 by 768 a tile is 75 high; 15 at 57.3 do not fit
// into 832, and 55.5 would be too narrow at 0.74 of the height. The rack grows to 902, which
// allows 59.1, and the widest shape limits that to 58.7.
void SizeManager::fitRackTiles() {
    constexpr double NARROWEST = 0.745, WIDEST = 0.783;  // a tile's shape
    isRackMakeRoom = widthRatio <= 1.45;
    rack.rackTilesDeltaX = 0;
    rack.rackTilesDeltaY = 12 * _rackScale;
    rackTileHeight = (rack.height - rack.rackTilesDeltaY) / 2;
    rackTileWidth = 0.764 * rackTileHeight;
    if (rack.COLS * rackTileWidth <= rack.width) return;

    rackTileWidth = rack.width / rack.COLS;
    if (rackTileWidth / rackTileHeight >= NARROWEST) return;
    isRackMakeRoom = true;
    rack.width = rack.area.right() - rack.x - 0.63 * RACK_SORT_PANEL_WIDTH * _rackScale;
    rack.rackTilesDeltaX = 1;
    rackTileWidth = rack.width / rack.COLS - 1;
    // If even the wider rack is too tight, the tile gets lower rather than slimmer than the
    // narrowest shape.
    if (rackTileWidth / rackTileHeight < NARROWEST) rackTileHeight = rackTileWidth / NARROWEST;
    rackTileWidth = std::min(rackTileWidth, WIDEST * rackTileHeight);
}

// With 1920 by 1080 and the top bar, the table is 600 high, so a cell has (600 - 16) / 8 = 73. The
// width budget of 1478.4 gives (1478.4 - 44) / 22 = 65.2 for each column. Their ratio of 0.89 lies
// within the limits, and the tile becomes 65 by 73. The big table takes over the top bar's share
// of the height.
void SizeManager::placeTable() {
    const Fractions& part = fractions();
    const double top = _isBigTableMode ? 0 : part.top;
    const double height = std::floor((1 - top - part.topGap - part.rackGap - part.rack) * stageHeight_G);
    const double wide = widthRatio <= 1.6 ? 0.85 : part.tableWidth;
    const double budget = _isBigTableMode ? stageWidth_G - _buttons_width_forBig : wide * stageWidth_G;

    const double gap = table.tableTilesDelta;
    const double cellWidth = (budget - gap * table.COLS) / table.COLS;
    const double cellHeight = (height - gap * table.ROWS) / table.ROWS;
    tileHeight = std::floor(cellHeight);
    tileWidth = std::floor(tileHeight * std::clamp(cellWidth / cellHeight, 0.715, 0.92));

    // The big table is measured upwards from the rack, so `placeRack()` must come first; the
    // ordinary one hangs below the top bar.
    const double y = _isBigTableMode ? rack.area.y - height - part.rackGap * stageHeight_G
                                     : this->top.bottom() + part.topGap * stageHeight_G;
    // The width is built from the rounded tiles, 67 * 22 = 1474 in the example above, so the
    // columns fill it without a remainder.
    static_cast<Rect&>(table) = {GAP + black_offset, y, (tileWidth + gap) * table.COLS, height};
    gameButtonsArea = {table.right() + GAP, y, stageWidth_G - table.width - GAP, height + 6};
}

// The name decides first, then the shape: 4 to 3 is 1.33 and "LARGE" whatever the diagonal. Only
// then do inches count: 1920 by 1080 at 320 dots per inch is 6.88, hence "SMALL".
std::string SizeManager::getDeviceSizeGroup() const {
    const size_t phone = toLower(device().system).find(" iphone");
    if (phone != std::string::npos && phone > 0) return "SMALL";
    if (device_W_H_rate() < 1.36) return "LARGE";
    return screenInches() <= DEVICE_SIZE_SMALL ? "SMALL" : "LARGE";
}

double SizeManager::screenInches() const {
    return roundToHundredths(std::hypot(stageWidth, stageHeight) / device().dotsPerInch);
}

int SizeManager::mmToPixels(double millimetres) const {
    return device().pixelsFor(millimetres);
}

}  // namespace tilvora
