/*
 * Looks up the program's start values in one map of texts. Its built-in entries are there first,
 * and the app's parameters only fill in keys that are still free.
 */
#include "framework/resources/StartParameters.h"

#include <algorithm>
#include <utility>

#include "base/App.h"
#include "base/Loose.h"
#include "base/TextTools.h"

namespace tilvora {

StartParameters::StartParameters() {
    _values.insert(app().parameters().begin(), app().parameters().end());  // leaves what is fixed as it is
}

std::string StartParameters::claim(const std::string& key) {
    const auto found = _values.find(key);
    // The key stays with an empty text, so a claimed value reads like a missing one.
    return found == _values.end() ? "" : std::exchange(found->second, "");
}

const std::string& StartParameters::text(const std::string& key) const {
    static const std::string NONE;
    const auto found = _values.find(key);
    return found == _values.end() ? NONE : found->second;
}

bool StartParameters::flag(const std::string& key) const {
    return toFlag(text(key));
}

std::string StartParameters::lang() const {
    const std::string& language = text("Lang").empty() ? text("Culture") : text("Lang");
    // "en-US" gives "en"; a Lang that isn't empty goes before Culture.
    return language.empty() ? "en" : language.substr(0, 2);
}

bool StartParameters::isPremium() const {
    return std::ranges::count(split(text("UserRoles")), "PremiumUser") > 0;
}

}  // namespace tilvora
