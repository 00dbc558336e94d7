/*
 * Turns the words of the command line into Options. One table pairs each switch with its help text
 * and a small function that stores its value, so readOptions() and usage() work from the same
 * rows. Word converts the text behind a switch to the number, choice or racks that its row asks
 * for, and throws std::invalid_argument when the text does not fit. Words that belong to no switch
 * go to readFolder().
 */
#include "localserver/Options.h"

#include <charconv>
#include <stdexcept>

#include "base/Switches.h"
#include "base/TextTools.h"
#include "logic/rules/Dealer.h"
#include "logic/rules/TileText.h"

namespace tilvora::localserver {

namespace {

/// What stands behind a switch, as the kind of value that it needs.
class Word {
public:
    // Keeps a reference, so the string must outlive this object. A row that needs the text for
    // longer copies it into the options, as --log does.
    explicit Word(const std::string& text) : _text(text) {}

    const std::string& text() const { return _text; }
    // The type decides how large a number can be read: --seed asks for uint64_t, since its upper
    // limit does not fit an int.
    template <class Whole = int>
    Whole whole(Whole least, Whole most) const {
        Whole number = 0;
        const auto [end, error] = std::from_chars(_text.data(), _text.data() + _text.size(), number);
        // Reading stops at the first character that is no digit, so "12x" gives 12 without an
        // error and is caught by the comparison with the end. Empty text and numbers too large for
        // the type come back as errors, and the limits themselves are allowed.
        if (error != std::errc() || end != _text.data() + _text.size() || number < least || number > most)
            throw std::invalid_argument(_text + " is not a whole number from " + toText(least) + " to " + toText(most));
        return number;
    }
    HouseRules::Robots robots() const {
        if (_text == "play") return HouseRules::Robots::Play;
        if (_text == "draw") return HouseRules::Robots::Draw;
        if (_text == "nothing") return HouseRules::Robots::Silent;
        throw std::invalid_argument("Robots play, draw or do nothing, not " + _text);
    }
    std::vector<std::vector<Tile>> racks() const {
        constexpr size_t MOST_PLAYERS = 4, MOST_TILES = 20;
        // The tiles that are still to be had, shared by the racks of one text, so that no tile is
        // dealt twice.
        std::vector<Tile> left = allTiles();
        std::vector<std::vector<Tile>> racks;
        // "1,1;2,1;3,1;/14,1;" gives two racks, the first with three tiles and the second with
        // one.
        for (const std::string& rack : split(_text, "/")) {
            std::vector<Tile>& tiles = racks.emplace_back();
            for (TileReader reader(rack); const auto entry = reader.next();) {
                // The number of erased tiles tells whether this one was still there. A tile that
                // is unknown or already taken erases nothing and is left out of the rack.
                if (std::erase(left, entry->tile) > 0) tiles.push_back(entry->tile);
            }
            // Finds what was left out above, and entries that the reader could not read:
            // "1,1;1,1;" yields one tile for two entries, so the whole rack is refused instead of
            // being dealt short.
            if (tiles.size() != split(rack, ";").size()) throw std::invalid_argument("No game deals " + rack);
            if (tiles.size() > MOST_TILES) throw std::invalid_argument("A rack has at most 20 tiles");
        }
        if (racks.size() > MOST_PLAYERS) throw std::invalid_argument("There are at most 4 racks");
        return racks;
    }

private:
    const std::string& _text;
};

// Each row holds the switch, the name of its value, the help and the action; where the name is
// empty, the action ignores the word. The port ends at 65532 because four ports in a row are used,
// and 65532 + 3 is 65535, the highest there is. The delay is given in milliseconds but kept in
// seconds: 250 becomes 0.25. --refuse, --silence and --late append to the mishaps, so several can
// hold at once, while the other actions overwrite what was set before.
constexpr Switch<Options, Word> SWITCHES[] = {
    {"--port", "N",
     "the first of four ports, 7700 unless told. A game finds others when port=N is one of its\n"
     "words",
     [](Options& options, const Word& word) { options.port = word.whole(1, 65532); }},
    {"--with-games", "",
     "ends soon after the last game of this user does, or minutes later when that was closed at\n"
     "a running table: games start their servers like that",
     [](Options& options, const Word&) { options.isWithGames = true; }},
    {"--log", "FILE", "writes there what the console would say, 2 MB at most",
     [](Options& options, const Word& word) { options.log = word.text(); }},
    {"--countdown", "SECONDS", "before a game, once two have joined: 5",
     [](Options& options, const Word& word) { options.rules.countdown = word.whole(1, 600); }},
    {"--turn", "SECONDS", "for a turn, in place of what the room's owner wants",
     [](Options& options, const Word& word) { options.rules.turnSeconds = word.whole(1, 3600); }},
    {"--robots", "N", "come when somebody waits alone, 0 to 2: 2",
     [](Options& options, const Word& word) { options.rules.robots = word.whole(0, 2); }},
    {"--robot-wait", "SECONDS", "in which others who are online may come before the robots do: 5",
     [](Options& options, const Word& word) { options.rules.robotWait = word.whole(0, 3600); }},
    {"--sell-robots", "", "to players who call one into an expensive room; else that costs nothing",
     [](Options& options, const Word&) { options.rules.sellsRobots = true; }},
    {"--offer", "N",
     "that home makes: 83 to 85, 20, 21 and 100 sell coins, 90 to 92 a bundle, 86 invites\n"
     "friends, 87 connects, 88 asks for a rating; none unless told",
     [](Options& options, const Word& word) { options.offer = word.whole(1, 100); }},
    {"--delay", "MILLISECONDS", "that each answer and each connection takes, as if the servers were far away",
     [](Options& options, const Word& word) { options.delay = word.whole(0, 60000) / 1000.0; }},
    {"--seed", "N", "deals the same tiles at each start",
     [](Options& options, const Word& word) { options.rules.seed = word.whole<uint64_t>(1, UINT64_MAX); }},
    {"--deal", "RACKS",
     "of the first players in every game, of whom the first begins: \"1,1;2,1;3,1;/14,1;\"\n"
     "Each tile is its value, 0 for a joker, and its deck.",
     [](Options& options, const Word& word) { options.rules.racks = word.racks(); }},
    {"--robots-do", "WHAT", "for tests: play, draw or nothing",
     [](Options& options, const Word& word) { options.rules.robotsDo = word.robots(); }},
    {"--refuse", "CALL", "for tests: calls with that in their path, like collectdailybonus, are refused",
     [](Options& options, const Word& word) { options.mishaps.push_back({word.text(), Mishap::refusal()}); }},
    {"--silence", "CALL", "or get no answer",
     [](Options& options, const Word& word) { options.mishaps.push_back({word.text(), {.isSilent = true}}); }},
    {"--late", "CALL", "or get it after 5 s",
     [](Options& options, const Word& word) { options.mishaps.push_back({word.text(), {.delay = 5}}); }},
};

/// The first word that is no switch names the folder.
void readFolder(Options& options, const std::string& word) {
    // A mistyped switch must not become a folder, so a leading dash is refused, and so is a second
    // folder.
    if (word.starts_with('-') || !options.folder.empty()) throw std::invalid_argument("Nothing is known of " + word);
    options.folder = word;
}

}  // namespace

Options readOptions(const std::vector<std::string>& words) {
    Options options;
    readSwitches(words, SWITCHES, options, readFolder);
    return options;
}

std::string usage() {
    // The list of switches comes from the table, so a new row there also appears here.
    return "localserver [FOLDER] [SWITCHES]\n"
           "  Both servers of the game on this machine, for playing without the network and for development.\n"
           "  Players and rooms are kept in FOLDER, or where the game keeps its own.\n\n" +
           manual(SWITCHES);
}

}  // namespace tilvora::localserver
