#pragma once

#include <optional>
#include <string>

#include "base/Events.h"
#include "base/LocalStore.h"
#include "base/Single.h"
#include "base/Value.h"

namespace tilvora {

/// The app's one store of small values that survive a restart: settings, counters, dates of last use, and payments that
/// are yet to be credited. It is no cache: what is lost here is lost.
/// Every entry knows when it was set. Writes take the value before the key.
class GeneralCachManager : public Owner, public EventSource, public Single<GeneralCachManager> {
public:
    static constexpr EventType<> CACHE_ERROR{"cacheError"};        // the first write of the run was refused
    static constexpr EventType<> CACHE_FAILED{"saveCacheFailed"};  // a later one was

    // Keys that several owners know; they often add "_" and the user's name.
    static constexpr const char* PLAYER_SETTINGS_GAME_SOUND = "playerSettingsGameSound";
    static constexpr const char* PLAYER_SETTINGS_SOUND_EFFECTS = "playerSettingsSoundEffects";
    static constexpr const char* PLAYER_SETTINGS_BG_MUSIC = "playerSettingsBackgroundMusic";
    static constexpr const char* PLAYER_SETTINGS_SHOW_GRID = "playerSettingsShowGrid";
    static constexpr const char* AUTO_OPEN_SLOT = "autoOpenSlot";
    static constexpr const char* AUTO_MODE_POPUP_OPENED = "autoModePopupOpened";
    static constexpr const char* REST_ALL_PRODUCTS = "restAllProducts";
    static constexpr const char* PRODUCTS_VERSION = "productsVersion";
    static constexpr const char* USER_IDS = "userIDsList";

    GeneralCachManager();

    /// All of it could be read, and the device has kept what changed.
    bool isSound() const { return !_wasRefused && _store.isWhole(); }

    /// Counts at once, and for all of this run. A device that refuses to keep it is asked again with the next change.
    void setValue(Value value, const std::string& key);
    void invalidate(const std::string& key);

    /// Whether there is an entry, even one that holds nothing.
    bool valueExists(const std::string& key) const;
    /// Nothing when there is no entry.
    const Value& getValueByKey(const std::string& key) const;
    /// None when there is no entry or it holds something else.
    std::optional<std::string> getStringValueByKey(const std::string& key) const;
    std::optional<Moment> getDateValueByKey(const std::string& key) const;
    /// Any value taken as a truth value; a stored text "false" is true.
    bool getBooleanValueByKey(const std::string& key) const;
    /// Whether the entry was set less than that many days ago; 0 asks only whether there is one.
    bool isValid(int days = 0, const std::string& key = "") const;

    /// Today as a record of `day`, `month` (0 to 11) and `year`, in local time: the mark of a last use.
    static Value getNowDateObj();
    /// Days from that day to today, a month counting 30 and a year 365; 0 for today and for the future.
    static int calcDayDiff(const Value& then);

    /// Adds an id to the list of those who played on this device, once. Answers the list.
    std::string saveUserId(const std::string& id);

private:
    void onSaveFailed();

    LocalStore _store{"localInfo1"};
    bool _wasRefused = false;
    bool _wasProbed = false;
};

}  // namespace tilvora
