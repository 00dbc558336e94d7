#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Owner.h"
#include "base/Services.h"
#include "base/Single.h"

namespace tilvora {

/// Notices outside the window, for a player who looks at something else, and what the game's servers push to this
/// device. Notices that are still to come when the player returns do not come any more.
class NotificationsManager : public Owner, public Single<NotificationsManager> {
public:
    NotificationsManager();
    ~NotificationsManager();

    /// From now on pushes are heard. What earlier runs wanted to remind the player of is over.
    void init();

    struct Notice {
        std::string title, body;
        double after = 5;  // seconds
        int id = -1;       // 0 and more: takes the place of the one with that id, and comes after the game's end too
    };
    void showLocalNotification(const Notice& notice);
    void cancelAll();

private:
    void onPush(Push& push);
    void onOpened(const std::string& category, const std::string& user);
    void tellService(const std::string& category, const std::string& user);

    class Waiting;
    std::vector<std::unique_ptr<Waiting>> _waiting;
};

}  // namespace tilvora
