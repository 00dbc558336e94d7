/*
 * Keeps what the page of samples needs between calls: its art, which calls back drawArt() and
 * onArt(), a photo server, and the state of the dance and of the language.
 */
#pragma once

#include "game/lookbook/LookbookPage.h"
#include "game/lookbook/PhotoServer.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// What every screen is made of, each piece once, and windows to open.
class PiecesPage : public LookbookPage {
public:
    PiecesPage() { setName("pieces page"); }

protected:
    void onStage() override;

private:
    void drawArt();
    void onArt(bool isReady);

    void showButtons(const NodePtr& area);
    void showPhotos(const NodePtr& area);
    void showLabels(const NodePtr& area);
    void showMotions(const NodePtr& area);
    void showWindows(const NodePtr& area);
    void write(const NodePtr& area, const std::string& text, double x, double y) const;

    void onPress() {}
    void speak();
    void dance();
    void onAsk();
    void onAlert();
    void onFriends();
    void onSeats();

    ArtPiece _art{"the pieces' page", this, &PiecesPage::drawArt, &PiecesPage::onArt};
    // Asked for addresses when the art is ready and again whenever the friends window opens, so it
    // lives as long as the page.
    PhotoServer _photos;
    NodePtr _dancer;
    // The motion that dance() plays next: 0 press, 1 leave, 2 appear.
    int _step = 0;
    size_t _language = 0;
};

}  // namespace tilvora
