#pragma once

#include "game/menus/TableDesign.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// What of the table can look otherwise: its ground, rack and tiles, or a photo as the ground.
class DesignMenu : public Node {
public:
    /// `choose` hears which of them, and closes the menu; so does `photo`, which needs nothing more.
    DesignMenu(TablePhoto& photo, Callback<TableDesign::Target> choose, Callback<> close);

protected:
    void onStage() override { _art.prepare(); }
    Rect contentBox() const override { return {0, 0, _size.width, _size.height}; }

private:
    void drawArt();
    void onArt(bool isReady);
    void onPhoto();
    void showPhoto();
    void onTarget(TableDesign::Target target) { _choose(target); }

    TablePhoto& _photo;
    Callback<TableDesign::Target> _choose;
    Callback<> _close;
    NodePtr _add, _remove;  // the photo's signs
    double _scale;
    Size _size;
    ArtPiece _art{"the menu of the table's design", this, &DesignMenu::drawArt, &DesignMenu::onArt};
};

}  // namespace tilvora
