#pragma once

#include <string>

#include "base/Current.h"

namespace tilvora {

/// What the client knows of the machine it runs on. The layer that has a screen sets what it finds there; tests set
/// all.
class Device : public Current<Device> {
public:
    Device();
    virtual ~Device() = default;

    std::string language;          // two letters, never empty: "de_DE.UTF-8" is "de", none is "en"
    std::string country;           // "de_DE.UTF-8" is "DE"; "" when the machine names none
    double dotsPerInch = 96;       // never 0
    std::string system = "Linux";  // as people call it
    std::string systemVersion;
    std::string maker;
    std::string model;  // may be missing

    /// Whole pixels for a length on the screen.
    int pixelsFor(double millimetres) const;

    /// The guest's lasting name on this device: up to 15 random decimal digits, made once and kept where only the user
    /// can read them. "" when they can't be kept, or can't be read just now: another name would be another player.
    std::string id() const;

    virtual void vibrate(int /*milliseconds*/) {}
};

inline Device& device() {
    return Device::current();
}

/// "de_DE.UTF-8" to "de"; "C", "POSIX" and "" to "en".
std::string languageOf(const std::string& locale);
/// "de_AT.UTF-8" to "AT"; "C", "" and "es_419", which is no country's, to "".
std::string countryOf(const std::string& locale);

}  // namespace tilvora
