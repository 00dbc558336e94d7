#pragma once

#include <string>

namespace tilvora {

/// The client's texts name fonts by these; which faces they are is decided here.
namespace Font {
constexpr const char* FIGURES = "MyMyriadProBC";  // figures and names, condensed and round
constexpr const char* FIGURES_LIGHT = "MyMyriadProRC";
constexpr const char* REGULAR = "MyMyriadProReg";
constexpr const char* BOLD = "MyMyriadProBold";
constexpr const char* BUTTONS = "MySegoiBold";
constexpr const char* LABELS = "MySegoiReg";
constexpr const char* NARROW = "Myriad Pro Cond";  // names that fit nowhere else
constexpr const char* SANS = "_sans";              // every letter of Korean and Japanese
}  // namespace Font

/// Only the fonts of the application's own folder are seen from now on. Before anything draws a text.
void useOwnFonts();

/// "ko" and "ja" choose the form of the letters that both write; the others do not matter here.
void setTextLanguage(const std::string& language);
const std::string& textLanguage();

/// The font for words: `_sans` for Korean and Japanese, else the given one. Labels with only figures keep theirs.
std::string fontFor(const std::string& alias);

}  // namespace tilvora
