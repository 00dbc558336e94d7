#include "logic/model/PlayerSettings.h"

#include "framework/GeneralCachManager.h"
#include "framework/SizeManager.h"

namespace tilvora {

namespace {

struct Switch {
    const char* key;
    bool PlayerSettings::*field;
};

constexpr Switch SWITCHES[] = {
    {"sound", &PlayerSettings::sound},
    {"notification", &PlayerSettings::notification},
    {"vibrate", &PlayerSettings::vibrate},
    {"share_daily", &PlayerSettings::share_daily},
    {"show_error", &PlayerSettings::show_error},
    {GeneralCachManager::PLAYER_SETTINGS_GAME_SOUND, &PlayerSettings::gameSound},
    {GeneralCachManager::PLAYER_SETTINGS_SOUND_EFFECTS, &PlayerSettings::soundEffects},
    {GeneralCachManager::PLAYER_SETTINGS_BG_MUSIC, &PlayerSettings::bgMusic},
    {GeneralCachManager::PLAYER_SETTINGS_SHOW_GRID, &PlayerSettings::showGrid},
};

}  // namespace

void PlayerSettings::initCachData() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    *this = {};
    for (const auto& [key, field] : SWITCHES) {
        if (cache.valueExists(key)) {
            this->*field = cache.getBooleanValueByKey(key);
        } else {
            cache.setValue(this->*field, key);
        }
    }
    countryCode = cache.getStringValueByKey("countryCode").value_or("");

    // Where nothing was chosen, the device's size decides.
    SizeManager& sizes = SizeManager::i();
    const auto choose = [&cache](const char* key, bool& isOn) {
        if (cache.valueExists(key)) isOn = cache.getBooleanValueByKey(key);
    };
    choose("enable_double_tap_zoom", sizes.enalbeBigTable);
    choose("enable_dragging_zoom", sizes.enalbeBigTableOnDragging);
    choose("enable_turn_zoom", sizes.enalbeBigTableOnTurn);
}

void PlayerSettings::updatePlayerShowGrid(bool isShown) {
    showGrid = isShown;
    GeneralCachManager::instance().setValue(isShown, GeneralCachManager::PLAYER_SETTINGS_SHOW_GRID);
}

}  // namespace tilvora
