#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Owner.h"
#include "base/Single.h"

namespace tilvora {

/// Notices outside the window, for a player who looks at something else. Those that are still to come when the player
/// returns do not come any more.
class NotificationsManager : public Owner, public Single<NotificationsManager> {
public:
    NotificationsManager();
    ~NotificationsManager();

    struct Notice {
        std::string title, body;
        double after = 5;  // seconds
        int id = -1;       // 0 and more: takes the place of the one with that id
    };
    void showLocalNotification(const Notice& notice);
    void cancelAll();

private:
    class Waiting;
    std::vector<std::unique_ptr<Waiting>> _waiting;
};

}  // namespace tilvora
