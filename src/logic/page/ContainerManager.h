#pragma once

#include "base/Events.h"
#include "base/Single.h"
#include "logic/page/FriendsMeeting.h"
#include "logic/page/PageWishes.h"

namespace tilvora {

/// The web page that the game stands in. Once both have said that they are ready, the page can ask for something, and
/// hears what the player does. Phones and desktops have no page: there nothing of this is begun.
class ContainerManager : public Owner, public EventSource, public Single<ContainerManager> {
public:
    ContainerManager() : Single("ContainerManager") {}

    /// From the first screen on the page is asked for two minutes whether it is ready. `logout` follows when the player
    /// closes it.
    void handshakeWithContainer(const Callback<>& logout);

    // The page has asked friends for something in a window of its own, or the player has broken that off.
    static constexpr EventType<> REQUEST_SENT{"requestSent"};
    static constexpr EventType<> REQUEST_CANCELLED{"requestCancelled"};

    /// Said by whoever shows a banner while the game loads; the banner looks after its payment itself.
    bool isStartBannerShown = false;

private:
    void onUiLoaded();
    void askPage(int tries);
    void completeHandshake();
    void reportPermissions();

    PageWishes _wishes{*this};
    FriendsMeeting _meeting;
};

}  // namespace tilvora
