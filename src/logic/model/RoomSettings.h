#pragma once

#include <map>
#include <string>

namespace tilvora {

/// The look of a room as one text of "key,value;". Unknown keys are kept and passed on.
class RoomSettings {
public:
    /// Adds what the text says to what is known; an empty one writes out the defaults.
    void parse(const std::string& text);
    std::string getStringSettings() const;
    void changeProperty(const std::string& key, const std::string& value) { _settings[key] = value; }
    void reset() { _settings.clear(); }

private:
    std::string get(const std::string& key) const;

    std::map<std::string, std::string> _settings;
};

}  // namespace tilvora
