#pragma once

#include <array>
#include <string>
#include <string_view>

namespace tilvora {

struct Language {
    std::string_view id, label;
};

/// Those that the game speaks, in the order in which they are offered.
inline constexpr std::array<Language, 11> LANGUAGES = {{{"en", "English"},
                                                        {"es", "Español"},
                                                        {"de", "Deutsch"},
                                                        {"ko", "한국어"},
                                                        {"fr", "Français"},
                                                        {"tr", "Türkçe"},
                                                        {"nl", "Nederlands"},
                                                        {"it", "Italiano"},
                                                        {"pl", "Polski"},
                                                        {"pt", "Português"},
                                                        {"ja", "日本語"}}};

bool isSpoken(std::string_view id);

/// The language for this run: the player's choice, or at the first start the device's.
std::string chooseLanguage();
/// The player's own choice, for this run and those to come.
void rememberLanguage(const std::string& id);

}  // namespace tilvora
