#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Owner.h"
#include "base/Services.h"
#include "base/Single.h"

namespace tilvora {

/// Notices outside the window, for a player who has the game in the background, and messages that the game's servers
/// push to this device. Notices that are still to come when the player returns are called off.
class NotificationsManager : public Owner, public Single<NotificationsManager> {
public:
    NotificationsManager();
    ~NotificationsManager();

    /// From now on pushed messages are heard. Reminders of earlier runs are called off.
    void init();

    struct Notice {
        std::string title, body;
        double after = 5;  // seconds
        int id = -1;       // 0 and more: takes the place of the one with that id, and comes after the game's end too
    };
    void showLocalNotification(Notice notice);
    void cancelAll();

private:
    void onPush(Push& push);
    void onOpened(const std::string& category, const std::string& user);
    void tellService(const std::string& category, const std::string& user);

    class Waiting;
    std::vector<std::unique_ptr<Waiting>> _waiting;
    int _nextId = 100;  // of a notice without one, for the statistics
};

}  // namespace tilvora
