/*
 * Collects what the environment and uname tell about the machine, and gives the guest an id that
 * lasts. The id has no copy in memory: each call reads the stored file again, and a newly made id
 * is handed out only once it has been stored.
 */
#include "base/Device.h"

#include <sys/utsname.h>

#include <cmath>
#include <cstdlib>

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/TextTools.h"

namespace tilvora {

namespace {

constexpr const char* ID_FILE = "device-id";
constexpr size_t ID_DIGITS = 15;

std::string userLocale() {
    // In the order in which these variables override one another; one that is set but empty counts
    // as not set.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        if (const char* locale = std::getenv(name); locale && *locale) return locale;
    }
    return "";
}

bool isId(std::string_view text) {
    return !text.empty() && text.size() <= ID_DIGITS && text.find_first_not_of("0123456789") == std::string_view::npos;
}

/// Not beginning with 0, so that it stays the same when somebody reads it as a number.
std::string newId() {
    std::string digits;
    while (digits.size() < ID_DIGITS) {
        for (const char c : randomBytes(ID_DIGITS)) {
            const int value = static_cast<unsigned char>(c);
            // 256 is no multiple of 10, so bytes from 250 up would make the digits 0 to 5 likelier
            // and are dropped. 137 gives 7; 40 gives 0, which is passed over as the first digit.
            // The outer loop fetches more bytes when too few are left.
            if (value < 250 && digits.size() < ID_DIGITS && !(digits.empty() && value % 10 == 0))
                digits += static_cast<char>('0' + value % 10);
        }
    }
    return digits;
}

}  // namespace

std::string languageOf(const std::string& locale) {
    const std::string language = toLower(locale.substr(0, locale.find_first_of("_-.@")));
    // "fil_PH" leaves "fil", which has three letters and so becomes "en" as well.
    return language.size() == 2 ? language : "en";
}

std::string countryOf(const std::string& locale) {
    const std::string place = locale.substr(0, locale.find_first_of(".@"));
    // "de_AT" has its underscore third from the end; "es_419" has a 4 there.
    return place.size() > 3 && place[place.size() - 3] == '_' ? place.substr(place.size() - 2) : "";
}

Device::Device() : language(languageOf(userLocale())), country(countryOf(userLocale())) {
    utsname names{};
    // When uname fails, `system` keeps its default and the other two stay empty.
    if (uname(&names) == 0) {
        system = names.sysname;
        systemVersion = names.release;
        model = names.machine;
    }
}

int Device::pixelsFor(double millimetres) const {
    // An inch has 25.4 millimetres: 10 millimetres at 96 dots per inch are 37.8, so 38 pixels.
    return static_cast<int>(std::lround(millimetres / 25.4 * dotsPerInch));
}

std::string Device::id() const {
    std::optional<std::string> kept = files().readStored(ID_FILE);
    if (kept) std::erase_if(*kept, [](unsigned char c) { return c <= ' '; });  // an editor or a copy has left them
    if (kept && isId(*kept)) return *kept;
    // A file that can be read but holds no id is moved aside first. When nothing could be read, a
    // new id is made only if the file is surely absent, because an unreadable one may still hold
    // the old id.
    if (kept ? !files().keepAside(ID_FILE) : !files().isAbsent(ID_FILE)) return "";
    std::string fresh = newId();
    return files().store(ID_FILE, fresh) ? fresh : "";
}

}  // namespace tilvora
