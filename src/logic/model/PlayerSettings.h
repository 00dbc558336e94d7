#pragma once

#include <string>
#include <vector>

#include "base/Value.h"

namespace tilvora {

/// A row of the settings window, by the key under which the device keeps it.
struct Setting {
    std::string key;
    Value value;
};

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

    /// Reads at the start what the device has kept. Settings that were never chosen keep these values.
    void initCachData();
    /// Rows that came back from the settings window. All are kept, also those that change nothing here.
    void updateSettings(const std::vector<Setting>& rows);
    void updatePlayerShowGrid(bool isShown);
};

}  // namespace tilvora
