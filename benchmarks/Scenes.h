#pragma once

#include <string>

namespace tilvora {

/// Draws the same scene as fast as it can, until the process is ended, for instruments that measure from outside:
/// "table", "sprites" or "text". Answers an exit code when there is no such scene.
int showScene(const std::string& name, int width);

}  // namespace tilvora
