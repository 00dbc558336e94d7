#pragma once

#include <vector>

#include "game/menus/PlayTimeGifts.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// The ladder of gifts as a list: what is collected, what is being earned, what comes. A touch closes it.
class GiftMenu : public Node {
public:
    explicit GiftMenu(PlayTimeGifts& gifts);

    double menu_width() const { return _itemSize.width; }

protected:
    void onStage() override { _art.prepare(); }

private:
    struct Row {
        NodePtr closed, open;
        std::shared_ptr<TextField> time;
        std::shared_ptr<Label> words;
    };

    void drawArt();
    void onArt(bool isReady);
    Row addRow(size_t number);
    void update();
    void hide() { setVisible(false); }

    PlayTimeGifts& _gifts;
    Size _itemSize;
    std::vector<Row> _rows;  // from gift 1
    ArtPiece _art{"the ladder of gifts", this, &GiftMenu::drawArt, &GiftMenu::onArt};
};

}  // namespace tilvora
