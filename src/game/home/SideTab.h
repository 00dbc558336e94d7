#pragma once

#include <memory>

#include "device/Button.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A tab that hangs at the right edge of home: a sign, and words on the band below it. Its origin is its upper right
/// corner.
class SideTab : public Button {
public:
    static void drawArt(ArtPiece& art, const char* symbol);
    SideTab(ArtPiece& art, const char* symbol, Callback<> press);

    /// On this screen.
    static double tabWidth();

    const std::shared_ptr<Label> words;
};

}  // namespace tilvora
