/*
 * Carries the player's choices between the device's cache, the settings fields and the code that
 * acts on them. initCachData resets the fields and fills them from the cache, or the cache from
 * the defaults, so it belongs before any update. Rows from the settings window then pass through
 * updateSettings, which matches each by its key to a switch, a zoom of SizeManager or the round
 * time.
 */
#include "logic/model/PlayerSettings.h"

#include <cstdio>

#include "base/Device.h"
#include "base/TextTools.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/SizeManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora {

namespace {

struct Switch {
    const char* key;
    bool PlayerSettings::* field;
};

// Loading and updating both walk this table, so a new boolean setting needs a row here. The keys
// are also the names in the cache; renaming one loses what was kept under it.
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

/// `text` is the shortest and the longest turn that the player likes, in seconds: "30-120". What no room offers counts
/// as 30.
void updateRoundTime(const std::string& text) {
    std::optional<CommunityUser>& self = models().game.account.selfUser;
    if (!self) return;
    std::vector<std::string> wish = split(text, "-");
    // Guarantees two entries for the lines below, also when the text has no hyphen.
    wish.resize(2);
    const int shortest = toInt(wish[0]), longest = toInt(wish[1]);
    // An unchanged wish is not saved again: "30-120" with 30 and 120 in the profile ends here.
    if (shortest == self->playNowMinPref && longest == self->playNowMaxPref) return;
    const auto offered = [](int seconds) {
        return TurnTimes::isOffered(seconds) ? seconds : TurnTimes::OFFERED.front();
    };
    self->playNowMinPref = offered(shortest);
    self->playNowMaxPref = offered(longest);
    models().requests().saveSelfUserInfo();
}

// isOn is the new state and its opposite stands for the old one, so switching on is tracked as
// false_true.
void trackTurnZoom(bool isOn) {
    char inches[16];
    std::snprintf(inches, sizeof inches, "%.2f", SizeManager::i().screenInches());
    const auto nameOf = [](bool flag) { return flag ? std::string("true") : std::string("false"); };
    track("settings_changed_turn_zoom_" + nameOf(!isOn) + "_" + nameOf(isOn) + "_" + inches + "__" + device().model);
}

}  // namespace

void PlayerSettings::initCachData() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    *this = {};
    for (const auto& [key, field] : SWITCHES) {
        if (cache.valueExists(key)) {
            this->*field = cache.getBooleanValueByKey(key);
        } else {
            // After this loop the cache has an entry for each switch, with the default where
            // nothing was kept.
            cache.setValue(this->*field, key);
        }
    }
    countryCode = cache.getStringValueByKey("countryCode").value_or("");
    SizeManager::i().applyChosenZooms();
}

void PlayerSettings::updateSettings(const std::vector<Setting>& rows) {
    for (const auto& [key, value] : rows) {
        if (const std::string* text = value.get<std::string>(); text && key == "round_time") updateRoundTime(*text);
        for (const Switch& one : SWITCHES) {
            if (key == one.key) this->*one.field = value.isTrue();
        }
        bool isNews = true;
        for (const SizeManager::Zoom& zoom : SizeManager::ZOOMS) {
            if (key != zoom.key) continue;
            bool& isOn = SizeManager::i().*zoom.isOn;
            // Compared before the next line overwrites it, since isOn refers to SizeManager's own
            // field.
            isNews = isOn != value.isTrue();
            isOn = value.isTrue();
            if (isNews && zoom.isOn == &SizeManager::enalbeBigTableOnTurn) trackTurnZoom(isOn);
        }
        // A zoom that stays as it is keeps following the device's size.
        if (isNews) GeneralCachManager::instance().setValue(value, key);
    }
}

void PlayerSettings::updatePlayerShowGrid(bool isShown) {
    showGrid = isShown;
    GeneralCachManager::instance().setValue(isShown, GeneralCachManager::PLAYER_SETTINGS_SHOW_GRID);
}

}  // namespace tilvora
