#pragma once

#include <string>

namespace tilvora {

/// A notice of the desktop's own, outside the window. It may wait for the desktop, so it is not for the game's thread.
/// False when nothing here shows notices.
bool showNotice(const std::string& title, const std::string& text);

}  // namespace tilvora
