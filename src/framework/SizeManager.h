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

    void layOut(bool isBigTableMode = false);

    /// "SMALL" or "LARGE".
    std::string getDeviceSizeGroup() const;
    /// The stage's diagonal.
    double screenInches() const;
    int mmToPixels(double millimetres) const;
    /// How far a finger wanders while it presses: further, and it pulls what lies under it.
    double fingerSlop() const { return mmToPixels(isSmallDevice ? 2.8 : 3.7); }
    double aspectRatio() const { return stageWidth / stageHeight; }
    /// For art and fonts, which are designed for a screen 1440 units high.
    double designScale() const { return stageHeight / 1440; }

    double stageWidth = 0, stageHeight = 0;
    unsigned gameWidth = 0, gameHeight = 0;        // the game area, without the bands at the sides of a long screen
    unsigned bandWidth = 0;                        // width of one band
    double widthRatio = 0;                         // of the stage, before the bands
    double tileWidth = 0, tileHeight = 0;
    double rackTileWidth = 0, rackTileHeight = 0;
    bool isSmallDevice = false;
    double bigTableButtonsWidth = 0;  // what the Undo button needs beside the big table; the action panel sets it

    // The big table: without the top bar, for small screens.
    bool isBigTableMode() const { return _isBigTableMode; }
    bool bigTableModePinned = false;  // the player asked for it with a double tap
    bool enableBigTable = false;      // a double tap switches
    bool enableBigTableOnDragging = false;
    bool enableBigTableOnTurn = false;
    bool enablePushAboveFinger = true;
    bool isRackMakeRoom = true;  // the rack takes a part of the sort panel's room

    struct TableBox : Rect {
        int rows = 8, columns = 22;
        double gap = 2;  // between two cells
    } table;
    struct RackBox : Rect {
        int rows = 2, columns = 15;  // shown; there can be more
        Rect area;                // the band across the bottom
        double gapX = 0, gapY = 0;
        double firstRowRefY = 0;
    } rack;
    struct TileSizes {
        double tableWidth = 0, tableHeight = 0, tableDragWidth = 0, tableDragHeight = 0;
        double rackWidth = 0, rackHeight = 0, rackDragWidth = 0, rackDragHeight = 0;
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
