#pragma once

#include "base/Events.h"
#include "base/Single.h"
#include "ui/assets/HolidayPromotion.h"
#include "ui/assets/RoomContext.h"
#include "ui/assets/RoomTheme.h"

namespace tilvora {

/// What the parts of the interface share, and what it loads besides its art.
class AssetsManager : public Owner, public EventSource, public Single<AssetsManager> {
public:
    static constexpr EventType<> DICTIONARY_LOADED{"dictionaryLoaded"};  // the interface has its texts and settings

    AssetsManager();

    RoomContext room;
    RoomTheme theme{room};
    HolidayPromotion promotion{room, theme};

    int minimumPlayers = 3;  // for a game to start

    struct Switches {
        bool isMultipleDragging = false;  // whole rows of tiles at once
        bool showAlerts = true;
        bool showTileEffects = true;  // the player can switch them off for good
    } switches;

    /// The configuration has come.
    void loadGeneralAssets();
    /// What can wait until a game is shown: the sounds.
    void loadAddionalAssets();
    void loadSounds();
    /// Another player logs in.
    void reset();

private:
    bool _areAdditionalRequested = false;
};

}  // namespace tilvora
