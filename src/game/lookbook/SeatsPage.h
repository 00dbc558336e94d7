/*
 * Holds the art, the photos and the number of seats shown so far for a page of seat states.
 */
#pragma once

#include "game/lookbook/LookbookPage.h"
#include "game/lookbook/PhotoServer.h"
#include "game/seats/Player.h"

namespace tilvora {

/// Every state of a seat.
class SeatsPage : public LookbookPage {
public:
    SeatsPage() { setName("seats page"); }

protected:
    void onStage() override;

private:
    void drawArt();
    void onArt(bool isReady);
    std::shared_ptr<Player> show(const SeatLook& look, const char* words);

    ArtPiece _art{"the seats' page", this, &SeatsPage::drawArt, &SeatsPage::onArt};
    // Built on _art and so declared after it, since members are made in this order.
    EmojiPictures _emoji{_art};
    PhotoServer _photos;
    int _count = 0;
};

}  // namespace tilvora
