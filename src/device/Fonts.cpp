/*
 * Keeps one text language for the whole process, which decides the font for words, and points
 * fontconfig to the application's own list.
 */
#include "device/Fonts.h"

#include <cstdlib>
#include <filesystem>

#include "base/Files.h"

namespace tilvora {

namespace {
std::string language = "en";
}

void useOwnFonts() {
    const std::string list = std::filesystem::absolute(files().appDirectory() + "/fonts/fonts.conf").string();
    // Replaces a value set outside.
    setenv("FONTCONFIG_FILE", list.c_str(), 1);
}

void setTextLanguage(const std::string& chosen) {
    language = chosen;
}

const std::string& textLanguage() {
    return language;
}

std::string fontFor(const std::string& alias) {
    return language == "ko" || language == "ja" ? Font::SANS : alias;
}

}  // namespace tilvora
