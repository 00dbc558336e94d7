#pragma once

#include <cstdint>
#include <string>

namespace tilvora {

/// A game that may still run, as the device remembers it for its player: they find it again after a new start, and
/// after others have played on the same device. After a day it is forgotten.
struct LastGame {
    int64_t seenAt = 0;  // when the player was last seen there, in ms since 1970; 0: there is none
    int meldedIn = 0;    // its number, once they have melded

    static LastGame of(const std::string& player);
    void keepFor(const std::string& player) const;
};

}  // namespace tilvora
