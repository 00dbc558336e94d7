#include "device/Outside.h"

#include <SDL.h>

#include <algorithm>

#include "base/TextTools.h"

namespace tilvora {

bool Outside::open(const std::string& address) {
    const std::string scheme = toLower(address.substr(0, address.find(':')));
    const bool isKnown = scheme == "http" || scheme == "https" || scheme == "mailto" || scheme == "sms";
    const bool isClean = std::ranges::none_of(address, [](char c) { return (c >= 0 && c <= ' ') || c == 127; });
    return isKnown && isClean && hand(address);
}

bool SystemOutside::hand(const std::string& address) {
    return SDL_OpenURL(address.c_str()) == 0;
}  // as an argument, no shell

bool SystemOutside::copy(const std::string& text) {
    return SDL_SetClipboardText(text.c_str()) == 0;
}

}  // namespace tilvora
