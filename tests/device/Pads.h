#pragma once

#include <gtest/gtest.h>

#include <string>

#include "base/Clock.h"
#include "device/Desktop.h"
#include "device/Shapes.h"

namespace tilvora {

/// A white rectangle: the smallest thing that can be seen and touched.
inline NodePtr pad(const std::string& name, const Rect& box) {
    auto node = std::make_shared<ColourBox>(Size{box.width, box.height});
    node->setName(name);
    node->setPosition({box.x, box.y});
    return node;
}

/// A stage that nobody sees.
struct StageTest : testing::Test {
    ScriptedDesktop desktop;
    const NodePtr& root = desktop.stage->root();
};

}  // namespace tilvora
