/*
 * Settles the language of a run from what the store remembers and what the device speaks.
 * `chooseLanguage` lets the device decide when the store lacks a language or the mark of a first
 * try; otherwise the stored one holds, but for the Korean case. `rememberLanguage` does not set
 * that mark, so its choice lasts only if `chooseLanguage` has run before.
 */
#include "framework/Languages.h"

#include <algorithm>

#include "base/Device.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"

namespace tilvora {

namespace {

constexpr const char* LANG = "lang";
constexpr const char* WAS_TRIED = "wasAutoTried";            // the device was asked once
constexpr const char* WAS_DEVICES = "wasAutoDecide";         // and spoke one of ours; 0: the player chose
constexpr const char* WAS_KOREAN = "wasAutoDecided_KOREAN";  // see below

}  // namespace

bool isSpoken(std::string_view id) {
    return std::ranges::find(LANGUAGES, id, &Language::id) != LANGUAGES.end();
}

std::string chooseLanguage() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string& devices = device().language;
    const bool isDevicesSpoken = isSpoken(devices);
    if (cache.valueExists(LANG) && cache.valueExists(WAS_TRIED)) {
        // The first versions did not speak Korean: those devices change over, once.
        if (devices == "ko" && cache.getStringValueByKey(LANG) != "ko" && !cache.valueExists(WAS_KOREAN)) {
            // The marks end this: a later start finds WAS_KOREAN and keeps what is stored, even
            // when the player has gone back to another language.
            cache.setValue("ko", LANG);
            for (const char* mark : {WAS_TRIED, "wasAutoDecidedN", WAS_KOREAN}) cache.setValue(1, mark);
        }
        const std::string stored = cache.getStringValueByKey(LANG).value_or("");
        // A stored language that is not in the list counts as English for this run; the entry
        // itself stays.
        return isSpoken(stored) ? stored : "en";
    }
    cache.setValue(1, WAS_TRIED);
    const std::string label = "Logic_Lang_NoCach_Device_" + devices;
    track(label);
    track(label + (isDevicesSpoken ? "_Match" : "_NoMatch"));
    if (isDevicesSpoken) cache.setValue(1, WAS_DEVICES);
    std::string language = isDevicesSpoken ? devices : "en";
    cache.setValue(language, LANG);
    return language;
}

void rememberLanguage(const std::string& id) {
    GeneralCachManager::instance().setValue(id, LANG);
    GeneralCachManager::instance().setValue(0, WAS_DEVICES);
}

}  // namespace tilvora
