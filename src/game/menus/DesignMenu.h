#pragma once

#include "game/menus/TableDesign.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// What of the table can look otherwise: its ground, rack and tiles, or a photo as the ground.
class DesignMenu : public Node {
public:
    /// `choose` hears which of them, and closes the menu.
    explicit DesignMenu(Callback<TableDesign::Target> choose);

protected:
    void onStage() override { _art.prepare(); }
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }

private:
    void drawArt();
    void onArt(bool isReady);
    void onPhoto();
    void onTarget(TableDesign::Target target) { _choose(target); }

    Callback<TableDesign::Target> _choose;
    double _scale;
    Size _size;
    ArtPiece _art{"the menu of the table's design", this, &DesignMenu::drawArt, &DesignMenu::onArt};
};

}  // namespace tilvora
