#pragma once

#include "device/Image.h"
#include "game/menus/TableDesign.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// A white page over the game on which the player picks a colour or the look of the tiles. It closes after the choice.
class DesignChooser : public Node {
public:
    DesignChooser(TableDesign& design, TableDesign::Target target);

protected:
    void onStage() override;

private:
    void write(const char* name, const char* key, double size, const Rect& box, Callback<> press);

    void addPalette();
    void onPalette(const Touch& touch);

    void drawTiles();
    void onTiles(bool isReady);
    void onTheme(int row);

    void onDefault();
    void close();

    TableDesign& _design;
    TableDesign::Target _target;
    Bitmap _colours;  // of the palette
    std::shared_ptr<Image> _palette;
    ArtPiece _art{"the looks of the tiles", this, &DesignChooser::drawTiles, &DesignChooser::onTiles};
};

}  // namespace tilvora
