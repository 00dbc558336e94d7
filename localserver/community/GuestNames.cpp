/*
 * Picks a display name for a guest from a fixed list, starting at the place the guest's number
 * gives and walking on until no account bears the name.
 */
#include "localserver/community/GuestNames.h"

#include <algorithm>
#include <iterator>

#include "base/TextTools.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

namespace {

/// Short, friendly, and understood in all languages of the game.
constexpr const char* NAMES[] = {"Panda",  "Koala",   "Kiwi",    "Flamingo", "Kolibri", "Lemur",     "Gecko",
                                 "Iguana", "Alpaca",  "Bison",   "Bonsai",   "Lotus",   "Magnolia",  "Mimosa",
                                 "Mango",  "Vanilla", "Tango",   "Samba",    "Rumba",   "Bolero",    "Mambo",
                                 "Banjo",  "Sonata",  "Haiku",   "Origami",  "Domino",  "Boomerang", "Safari",
                                 "Meteor", "Jupiter", "Polaris", "Topaz"};

}  // namespace

std::string nameOf(int guest, const Accounts& accounts) {
    const auto isTaken = [&](const std::string& name) {
        return std::ranges::any_of(accounts.all(), [&](const auto& one) { return one.second.displayName == name; });
    };
    constexpr int COUNT = std::size(NAMES);
    for (int tries = 0;; ++tries) {
        // With 32 names, guest 33 first tries Koala, then Kiwi; once all 32 are taken, tries
        // reaches 32, round becomes 2 and "Koala 2" follows. The guest number must not be
        // negative, since it picks the index.
        const int round = tries / COUNT + 1;
        const std::string name = NAMES[(guest + tries) % COUNT] + (round > 1 ? " " + toText(round) : "");
        if (!isTaken(name)) return name;
    }
}

}  // namespace tilvora::localserver
