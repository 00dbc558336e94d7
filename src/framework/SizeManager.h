#pragma once

#include <string>

#include "base/Single.h"
#include "device/Geometry.h"

namespace tilvora {

/// Where everything stands on this screen: the stage, the game area in it, table, rack and the panels around them, and
/// the size of a tile. In units of the stage. Computed at the start and at each switch of the table's size.
class SizeManager : public Single<SizeManager> {
public:
    static constexpr double DEVICE_SIZE_SMALL = 6.9;      // inches of the diagonal, and below
    static constexpr double RACK_SORT_PANEL_WIDTH = 386;  // in the design

    SizeManager();
    static SizeManager& i() { return instance(); }

    void onResize_NEW(bool isBigTableMode = false);

    /// "SMALL" or "LARGE".
    std::string getDeviceSizeGroup() const;
    /// The stage's diagonal.
    double screenInches() const;
    int mmToPixels(double millimetres) const;
    /// How far a finger wanders while it presses: further, and it pulls what lies under it.
    double fingerSlop() const { return mmToPixels(_isSmallDevice ? 2.8 : 3.7); }
    double device_W_H_rate() const { return stageWidth / stageHeight; }
    /// For art and fonts, which are designed for a screen 1440 units high.
    double design_appScale() const { return stageHeight / 1440; }
    // The heights of home's bars, of the stage's. Narrow screens have lower ones.
    double TOP_MENU_SCALE() const { return device_W_H_rate() <= 1.4 ? 0.1278 : 0.158; }
    double BOTTOM_MENU_SCALE() const { return device_W_H_rate() <= 1.34 ? 0.154 : 0.1736; }

    double stageWidth = 0, stageHeight = 0;
    unsigned stageWidth_G = 0, stageHeight_G = 0;  // the game area, without the bands at the sides of a long screen
    unsigned black_offset = 0;                     // width of one band
    double widthRatio = 0;                         // of the stage, before the bands
    double tileWidth = 0, tileHeight = 0;
    double rackTileWidth = 0, rackTileHeight = 0;
    bool _isSmallDevice = false;
    double _buttons_width_forBig = 0;  // what the Undo button needs beside the big table; the action panel sets it

    // The big table: without the top bar, for small screens.
    bool isBigTableMode() const { return _isBigTableMode; }
    bool bigTableModePinned = false;  // the player asked for it with a double tap
    bool enalbeBigTable = false;      // a double tap switches
    bool enalbeBigTableOnDragging = false;
    bool enalbeBigTableOnTurn = false;
    bool enalbePushAboveFinger = true;
    bool isRackMakeRoom = true;  // the rack takes a part of the sort panel's room

    /// What the player can choose about the big table.
    struct Zoom {
        const char* key;  // under which the device keeps it
        bool SizeManager::* isOn;
    };
    static const Zoom ZOOMS[3];
    /// Where the player has chosen nothing, the device's size decides.
    void applyChosenZooms();

    struct TableBox : Rect {
        int ROWS = 8, COLS = 22;
        double tableTilesDelta = 2;  // between two cells
    } table;
    struct RackBox : Rect {
        int ROWS = 2, COLS = 15;  // shown; there can be more
        Rect area;                // the band across the bottom
        double rackTilesDeltaX = 0, rackTilesDeltaY = 0;
        double firstRowRefY = 0;
    } rack;
    struct TileSizes {
        double TABLE_WIDTH = 0, TABLE_HEIGHT = 0, TABLE_DRAG_WIDTH = 0, TABLE_DRAG_HEIGHT = 0;
        double RACK_WIDTH = 0, RACK_HEIGHT = 0, RACK_DRAG_WIDTH = 0, RACK_DRAG_HEIGHT = 0;
    } tile;
    Rect top, turnTimer, gameButtonsArea;

private:
    struct Fractions;
    const Fractions& fractions() const;

    void chooseStage();
    void applyDevice();
    void applyGroup(const std::string& group);
    void placeRack();
    void fitRackTiles();
    void placeTable();

    bool _isBigTableMode = false;
    double _rackScale = 0;  // of its art; from the first layout on
    Size _screen;           // what the first layout found: a later change of the window only scales the picture
};

}  // namespace tilvora
