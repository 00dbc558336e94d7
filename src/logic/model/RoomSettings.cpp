/*
 * Reads a room's look into a map and writes it back as text, ordered by key. Several texts can be
 * parsed in turn, and later values replace earlier ones.
 */
#include "logic/model/RoomSettings.h"

#include "base/TextTools.h"

namespace tilvora {

namespace {
const std::map<std::string, std::string> DEFAULTS = {{"RoomStyleID", "1"},
                                                     {"TileDesignID", "1"},
                                                     {"MeldAreaStyleID", "1"},
                                                     {"AccesoriesIDS", ""},
                                                     {"ShowNumberOfTiles", "true"}};
}

std::string RoomSettings::get(const std::string& key) const {
    const auto found = _settings.find(key);
    // An empty value counts as missing. A key without a default would throw here, so callers pass
    // keys of DEFAULTS.
    return found != _settings.end() && !found->second.empty() ? found->second : DEFAULTS.at(key);
}

void RoomSettings::parse(const std::string& text) {
    if (text.empty()) {
        // Values already set survive; only gaps are filled.
        for (const auto& [key, value] : DEFAULTS) _settings[key] = get(key);
        return;
    }
    for (const std::string& entry : split(text, ";")) {
        const std::vector<std::string> parts = split(entry);
        // A key without a value is kept as empty and written out as "key,;".
        if (!parts.empty()) _settings[parts[0]] = parts.size() > 1 ? parts[1] : "";
    }
}

std::string RoomSettings::getStringSettings() const {
    std::string text;
    for (const auto& [key, value] : _settings) text += key + "," + value + ";";
    return text;
}

}  // namespace tilvora
