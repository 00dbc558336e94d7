#include "framework/resources/StartParameters.h"

#include <algorithm>

#include "base/Loose.h"
#include "base/TextTools.h"

namespace tilvora {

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
    return language.empty() ? "en" : language.substr(0, 2);
}

bool StartParameters::isPremium() const {
    return std::ranges::count(split(text("UserRoles")), "PremiumUser") > 0;
}

}  // namespace tilvora
