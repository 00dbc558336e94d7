#pragma once

#include <string>
#include <utility>
#include <vector>

#include "device/Button.h"
#include "device/Stage.h"

namespace tilvora {

/// All buttons that a finger can reach now, by the names of what they stand in, with their places on the stage.
class PressableButtons {
public:
    using Named = std::pair<std::string, Point>;

    static std::vector<Named> now() {
        std::vector<Named> found;
        for (const NodePtr& root : {stage().root(), stage().top()}) collect(*root, "", found);
        return found;
    }

private:
    static void collect(const Node& node, const std::string& path, std::vector<Named>& found) {
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible() || !child->isTouchable()) continue;
            const std::string name = path + (child->name().empty() ? "" : "/" + child->name());
            const auto* button = dynamic_cast<const Button*>(child.get());
            const Point place = child->stageBounds().centre();
            if (button && button->look() != Button::Disabled && isHit(*button, place)) found.emplace_back(name, place);
            collect(*child, name, found);
        }
    }
    static bool isHit(const Button& button, Point place) {
        if (!stage().box().contains(place)) return false;
        for (NodePtr hit = stage().hit(place); hit; hit = hit->parent()) {
            if (hit.get() == &button) return true;
        }
        return false;
    }
};

}  // namespace tilvora
