#pragma once

#include <string>

namespace tilvora {

/// What the player has chosen, as this device keeps it. The language is with Lang, the zoom of the table with
/// SizeManager.
struct PlayerSettings {
    bool sound = true;  // all of it
    bool gameSound = true, soundEffects = true, bgMusic = true;
    bool notification = true, vibrate = true;
    bool share_daily = true;
    bool show_error = false;
    bool showGrid = true;
    std::string countryCode;  // as the community service has told it

    /// At the start. What was never chosen is kept as it stands here.
    void initCachData();
    void updatePlayerShowGrid(bool isShown);
};

}  // namespace tilvora
