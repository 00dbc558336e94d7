#pragma once

#include <string>

#include "device/Node.h"

namespace tilvora {

/// A page of the lookbook: areas with titles on blue, designed for 2560 x 1440 and scaled to the stage.
class LookbookPage : public Node {
protected:
    void onStage() override;
    /// A framed area of the design; what stands in it begins at its corner.
    NodePtr addArea(const std::string& title, const Rect& box);

    double _k = 1;
};

}  // namespace tilvora
