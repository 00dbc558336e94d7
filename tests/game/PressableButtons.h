#pragma once

#include <string>
#include <utility>
#include <vector>

#include "device/TestFinger.h"

namespace tilvora {

/// All buttons that a finger can reach now, by the names of what they stand in, with their places on the stage.
inline std::vector<std::pair<std::string, Point>> pressableButtons() {
    std::vector<std::pair<std::string, Point>> found;
    for (const NodePtr& button : TestFinger::pressable()) {
        std::string path;
        for (NodePtr node = button; node->parent(); node = node->parent()) {
            if (!node->name().empty()) path.insert(0, "/" + node->name());
        }
        found.emplace_back(path, button->stageBounds().centre());
    }
    return found;
}

}  // namespace tilvora
