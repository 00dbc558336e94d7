#pragma once

#include <atomic>
#include <string>

namespace tilvora {

// What the desktop itself shows, outside the window. Both may wait for it, so they are not for the game's thread.

/// False when nothing here shows notices.
bool showNotice(const std::string& title, const std::string& text);
/// At the icon of the game, where a dock or a panel shows numbers and knows the game as "tilvora.desktop"; 0 is none.
/// It goes when the game ends.
void showCount(const std::atomic<int>& count);

}  // namespace tilvora
