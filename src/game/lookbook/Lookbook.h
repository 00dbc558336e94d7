#pragma once

#include "device/ArtGroup.h"
#include "device/Button.h"
#include "device/Circle.h"
#include "device/Node.h"

namespace tilvora {

/// One page with everything that the device layer can show: fonts and languages, filters, clips, shapes, particles and
/// curves. For the eye, and for a test that looks whether every text stays in its box.
class Lookbook : public Node {
public:
    Lookbook() { setName("lookbook"); }

    int presses = 0;

protected:
    void onStage() override;

private:
    void onArt(bool isReady);
    void onPress() { ++presses; }

    void showFonts(const NodePtr& area);
    void showLanguages(const NodePtr& area);
    void showStyles(const NodePtr& area);
    void showFilters(const NodePtr& area);
    void showShapes(const NodePtr& area);
    void showCurves(const NodePtr& area);
    void showMotion(const NodePtr& area);

    double _k = 1;
    ArtGroup _art{"lookbook"};
    std::unique_ptr<Circle> _circle;
};

}  // namespace tilvora
