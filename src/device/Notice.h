#pragma once

#include <atomic>
#include <functional>
#include <string>

namespace tilvora {

// What the desktop itself shows, outside the window. Both may take long, so the game leaves them to a worker.

/// False when nothing here shows notices.
bool showNotice(const std::string& title, const std::string& text);
/// Waits until the player has clicked on it or it has gone; answers whether they clicked.
bool isNoticeOpened(const std::string& title, const std::string& text);
/// `opened` hears, on another thread, that the player has clicked on a notice that came after this. Nobody hears it any
/// more once this was called with none.
void hearOpenedNotices(std::function<void()> opened);
/// Shows a number at the game's icon, where a dock or a panel can do so and knows the game as "tilvora.desktop"; 0 is
/// none. It goes when the game ends.
void showCount(const std::atomic<int>& count);

}  // namespace tilvora
