#pragma once

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "base/Loop.h"
#include "base/Platform.h"
#include "base/Services.h"

namespace tilvora {

/// Notices where the desktop shows them, and a number at the game's icon. A click on a notice does what another start
/// of the game does. Reminders are timers of the user's session: they need no running game, leave no files behind, and
/// go when the session ends. A click on one starts the game.
class DesktopNotifications final : public Notifications, public LoopPart {
public:
    explicit DesktopNotifications(const PlatformOptions& options = {});
    ~DesktopNotifications() override;

    bool isAvailable() const override { return true; }
    void setBadge(int count) override;
    void show(const std::string& title, const std::string& text) override;
    bool remind(int number, double after, const std::string& title, const std::string& text) override;
    void forgetReminders() override;
    void turn() override;

private:
    std::vector<std::string> _game;       // the words that start it with this player
    std::atomic<bool> _isOpened = false;  // a notice
    std::shared_ptr<std::atomic<int>> _badge = std::make_shared<std::atomic<int>>(0);
};

}  // namespace tilvora
