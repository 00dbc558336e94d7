#pragma once

#include <array>
#include <string>
#include <string_view>

namespace tilvora {

struct Language {
    std::string_view id, label;
    std::string_view thousands;  // what stands between the thousands of a number
};

/// A narrow blank at which no line ends.
inline constexpr std::string_view NARROW_BLANK = "\u202F";

/// Those that the game speaks, in the order in which they are offered.
inline constexpr auto LANGUAGES = std::to_array<Language>({{"en", "English", ","},
                                                           {"es", "Español", "."},
                                                           {"de", "Deutsch", "."},
                                                           {"ko", "한국어", ","},
                                                           {"fr", "Français", NARROW_BLANK},
                                                           {"tr", "Türkçe", "."},
                                                           {"nl", "Nederlands", "."},
                                                           {"it", "Italiano", "."},
                                                           {"pl", "Polski", NARROW_BLANK},
                                                           {"pt", "Português", "."},
                                                           {"ja", "日本語", ","}});

bool isSpoken(std::string_view id);

/// The language for this run: the player's choice, or at the first start the device's.
std::string chooseLanguage();
/// The player's own choice, for this run and those to come.
void rememberLanguage(const std::string& id);

}  // namespace tilvora
