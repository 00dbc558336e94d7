#pragma once

#include "device/Image.h"
#include "game/menus/TableDesign.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// On it the player picks a colour or the look of the tiles. It closes after the choice.
class DesignChooser final : public Popup {
public:
    DesignChooser(TableDesign& design, TableDesign::Target target);

protected:
    void build() override;

private:
    void addPalette(const Rect& box);
    void onPalette(const Touch& touch);
    void addTiles(const Rect& box);
    void onTheme(int row);
    void onClose();
    void onDefault();

    TableDesign& _design;
    TableDesign::Target _target;
    Bitmap _colours;  // of the palette
    std::shared_ptr<Image> _palette;
};

}  // namespace tilvora
