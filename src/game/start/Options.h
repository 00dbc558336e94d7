#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Platform.h"
#include "base/Services.h"
#include "device/window/WindowStage.h"

namespace tilvora {

/// What the words behind the program's name ask for.
struct Options {
    PlatformOptions platform{.isAlone = true};
    WindowOptions window;
    bool isLookbook = false;                // in place of the game
    std::string push;                       // its category, when the player comes by one
    std::string notice;                     // to show in place of the game; its first line is the title
    std::string log;                        // file of the console's lines; "" is the console
    std::string language;                   // "" is the device's
    std::optional<PaymentEnd::Kind> phone;  // pretends to be one, where payments end like that
    double inches = 0;                      // of the screen from corner to corner; 0: as the desktop says
    std::vector<std::string> presses;       // names of controls, pressed one after the other

    // For a picture, without a display.
    std::string picture;  // its file
    std::string exhibit;  // opened after the presses
    double at = 2.5;      // seconds after the last press; the art is drawn and what flies is in the air
    double scroll = 0;    // notches
    int frames = 1;       // with more, a tenth of a second apart, each has its number behind the file's name
};

/// From the program's words, without its name. Throws std::invalid_argument, which says what is wrong.
Options readOptions(const std::vector<std::string>& words);
/// Whether a word can be a link that a friend has sent. Any web page can open one, so a link never sets an option.
bool isLink(const std::string& word);
/// The number of the friend that a link names; "" when it names nobody.
std::string friendOf(const std::string& link);
/// All switches and what they do.
std::string usage();

}  // namespace tilvora
