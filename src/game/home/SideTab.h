#pragma once

#include <memory>

#include "device/Button.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A tab that hangs at the right edge of home: a sign, and words on the band below it. On a long screen only its ground
/// goes as far as the edge, which may have a notch. Its origin is its upper right corner without that.
class SideTab : public Button {
public:
    static void drawArt(ArtPiece& art, const char* symbol);
    SideTab(ArtPiece& art, const char* symbol, Callback<> press);

    /// On this screen.
    static double tabWidth();

    const std::shared_ptr<Label> words;
};

}  // namespace tilvora
