#pragma once

#include "base/Callback.h"
#include "base/Events.h"
#include "base/Single.h"

namespace tilvora {

/// What the web page around the game can ask for, once both have said that they are ready.
class ContainerManager : public Owner, public Single<ContainerManager> {
public:
    ContainerManager() : Single("ContainerManager") {}

    /// `logout` is what happens when the player closes the page. Without a page nothing is begun.
    void handshakeWithContainer(const Callback<>& logout);

private:
    void askPage(int tries);
    void registerCallbacks();
    void onBrowserClose() { _logout(); }
    void onUiLoaded();
    void completeHandshake();

    Callback<> _logout;
    bool _areCallbacksMade = false, _isUiLoaded = false;
};

}  // namespace tilvora
