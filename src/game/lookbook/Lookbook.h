#pragma once

#include "device/ArtGroup.h"
#include "game/lookbook/LookbookPage.h"

namespace tilvora {

/// One page with everything that the device layer can show: fonts and languages, filters, clips, shapes, particles and
/// curves. For the eye, and for a test that looks whether every text stays in its box.
class Lookbook : public LookbookPage {
public:
    Lookbook() { setName("lookbook"); }

    int presses = 0;

protected:
    void onStage() override;

private:
    void onArt(bool isReady);
    void onPress() { ++presses; }
    void onNextPage();

    void showFonts(const NodePtr& area);
    void showLanguages(const NodePtr& area);
    void showStyles(const NodePtr& area);
    void showFilters(const NodePtr& area);
    void showShapes(const NodePtr& area);
    void showCurves(const NodePtr& area);
    void showMotion(const NodePtr& area);

    ArtGroup _art{"lookbook"};
};

}  // namespace tilvora
