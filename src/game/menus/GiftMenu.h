#pragma once

#include <algorithm>
#include <vector>

#include "game/menus/PlayTimeGifts.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// The ladder of gifts as a list: what is collected, what is being earned, what comes. A touch closes it.
class GiftMenu : public Node {
public:
    GiftMenu(PlayTimeGifts& gifts, Callback<> close);

protected:
    void onStage() override { _art.prepare(); }
    Rect contentBox() const override { return {0, 0, _itemSize.width, rows() * _itemSize.height}; }

private:
    struct Row {
        NodePtr closed, open;
        std::shared_ptr<TextField> time;
        std::shared_ptr<Label> words;
    };

    double rows() const { return std::max(0.0, static_cast<double>(_gifts.gifts().size()) - 1); }
    void rebuild();
    void drawArt();
    void onArt(bool isReady);
    Row addRow(size_t number);
    void update();

    PlayTimeGifts& _gifts;
    Callback<> _close;
    Size _itemSize;
    double _drawnRows = 0;   // the ground is as high as these
    std::vector<Row> _rows;  // from gift 1
    ArtPiece _art{"the ladder of gifts", this, &GiftMenu::drawArt, &GiftMenu::onArt};
};

}  // namespace tilvora
