#pragma once

#include <map>
#include <string>

namespace tilvora {

/// What the program was started with: by a web page, or by the words behind its name. Some are fixed by this build. No
/// player is among them; the session says who plays.
class StartParameters {
public:
    StartParameters();

    /// "" when there is none.
    const std::string& text(const std::string& key) const;
    bool flag(const std::string& key) const;
    void set(const std::string& key, const std::string& value) { _values[key] = value; }
    /// For what is done only once: the next reader gets "".
    std::string claim(const std::string& key);

    /// Two letters.
    std::string lang() const;
    bool isPremium() const;

private:
    std::map<std::string, std::string> _values = {
        {"Culture", "en-US"},
        {"CatID", "8"},
        {"CountryCode", "us"},
        {"Enviroment", "1"},
        {"TranslationProvider", "facebook"},
        {"UserRoles", "Everyone,Registered Users"},
    };
};

}  // namespace tilvora
