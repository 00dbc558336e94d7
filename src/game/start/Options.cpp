/*
 * Turns the words of the command line into Options. The table SWITCHES gives each switch a sample
 * value, its help and the function that stores it; readOptions reads by this table and usage
 * prints its manual from it, so a new entry serves both. Words of another kind go through
 * readPlainWord, as links or start parameters. What cannot be understood throws
 * std::invalid_argument with a sentence for the player. friendOf later finds the friend's number
 * in such a link.
 */
#include "game/start/Options.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string_view>

#include "base/Loose.h"
#include "base/Switches.h"
#include "base/TextTools.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

double numberIn(const std::string& word, double least) {
    const double number = toReal(word);
    // Written as a negation so that NaN is refused too; `number < least` would be false for it.
    if (word.empty() || !(number >= least))
        throw std::invalid_argument(word + " is not a number from " + toText(least));
    return number;
}

void readSize(Options& options, const std::string& word) {
    // Both numbers have to be found: "1280" alone gives one and is refused.
    if (std::sscanf(word.c_str(), "%dx%d", &options.window.width, &options.window.height) != 2)
        throw std::invalid_argument("A size is written as 1280x720, not as " + word);
}

void readApp(Options& options, const std::string& word) {
    std::ifstream file(word + "/Config.xml");
    if (!file) throw std::invalid_argument("There is no Config.xml in " + word);
    // The parsed tree is dropped. This only makes a broken folder fail at the start, with a clear
    // message; what stays in the options is the path.
    if (!parseXml(std::string(std::istreambuf_iterator<char>(file), {})))
        throw std::invalid_argument("The Config.xml in " + word + " is not well-formed XML");
    options.platform.appDirectory = word;
}

void readPhone(Options& options, const std::string& word) {
    constexpr std::string_view ENDS[] = {"paid", "waits", "cancelled", "failed"};
    const auto* end = std::ranges::find(ENDS, word);
    if (end == std::end(ENDS))
        throw std::invalid_argument("A payment is paid, waits, cancelled or failed, not " + word);
    // The position in ENDS becomes the enum's value, "waits" for instance 1, so the words have to
    // stay in the order of PaymentEnd::Kind.
    options.phone = static_cast<PaymentEnd::Kind>(end - std::begin(ENDS));
}

void readPush(Options& options, const std::string& word) {
    constexpr std::pair<std::string_view, const char*> CATEGORIES[] = {{"inbox", "AppNotifications_22"},
                                                                       {"offer", "AppNotifications_39"}};
    // Compares only the short word of each pair. What is stored is the key behind it: "offer"
    // gives "AppNotifications_39".
    const auto* category = std::ranges::find(CATEGORIES, word, &std::pair<std::string_view, const char*>::first);
    if (category == std::end(CATEGORIES)) throw std::invalid_argument("A push is about inbox or offer, not " + word);
    options.push = category->second;
}

// Switch, sample value, help, reader. Where the sample is empty the reader ignores its word, as
// the switch alone says enough.
constexpr Switch<Options> SWITCHES[] = {
    {"--size", "1280x720", "of the window", readSize},
    {"--full-screen", "", "in place of a window",
     [](Options& options, const std::string&) { options.window.isFullScreen = true; }},
    {"--language", "de", "in place of the device's, for a new player",
     [](Options& options, const std::string& word) { options.language = word; }},
    {"--storage", "FOLDER", "keeps settings there, so that several players can run on one machine",
     [](Options& options, const std::string& word) { options.platform.storageDirectory = word; }},
    {"--log", "FILE", "writes there what the console would say of labels and faults, 2 MB at most",
     [](Options& options, const std::string& word) { options.log = word; }},
    {"--app", "FOLDER", "takes words, art and the servers' addresses from there", readApp},
    {"--phone", "paid",
     "pretends to be a phone, with store, adverts and friends. Payments end as told: paid, waits,\n"
     "cancelled or failed",
     readPhone},
    {"--push", "inbox", "starts as if the player had tapped a push message, about the inbox or an offer", readPush},
    {"--notice", "TEXT",
     "only shows this notice on the desktop, its first line as the title, until it has gone.\n"
     "Ends with 0 when the player has clicked on it: reminders open the game then",
     [](Options& options, const std::string& word) { options.notice = word; }},
    {"--inches", "5.5", "of the screen from corner to corner: small ones have the layout of phones",
     [](Options& options, const std::string& word) {
         // Refuses a screen of less than one inch, which also keeps zero and negative sizes out of
         // the layout.
         options.inches = numberIn(word, 1);
         options.window.isWholeScreen = true;
     }},
    {"--lookbook", "", "shows all that can be drawn, in place of the game",
     [](Options& options, const std::string&) { options.isLookbook = true; }},
    {"--press", "NAME,NAME",
     "waits for each of these controls and presses it; PARENT/CHILD tells equal names\n"
     "apart, a wrong name lists what could be pressed",
     [](Options& options, const std::string& word) { options.presses = split(word); }},
    {"--picture", "FILE.png",
     "plays without a display, against servers of its own and as fast as it can, writes\n"
     "what is seen and ends",
     [](Options& options, const std::string& word) {
         options.picture = word;
         options.window.isWholeScreen = true;
     }},
    {"--open", "WINDOW", "for a picture: opens it after the last press; a wrong name lists them all",
     [](Options& options, const std::string& word) { options.exhibit = word; }},
    {"--at", "SECONDS", "for a picture: how long after the last press it is taken, 2.5 unless told",
     [](Options& options, const std::string& word) { options.at = numberIn(word, 0); }},
    {"--scroll", "NOTCHES", "for a picture: turns the mouse wheel down over the middle, to see more of a list",
     [](Options& options, const std::string& word) { options.scroll = numberIn(word, -1000); }},
    {"--frames", "NUMBER", "for a picture: writes so many, a tenth of a second apart: FILE-000.png, FILE-001.png, ...",
     [](Options& options, const std::string& word) { options.frames = static_cast<int>(numberIn(word, 1)); }},
};

/// A friend's link, or a start parameter.
void readPlainWord(Options& options, const std::string& word) {
    const size_t equals = word.find('=');
    // Links are tested first because they may hold an equals sign themselves and would end up
    // among the parameters.
    if (isLink(word)) {
        options.platform.link = word;
    } else if (equals != std::string::npos && !word.starts_with('-')) {
        // Cut at the first equals sign, so a value may contain more of them: "a=b=c" stores "b=c"
        // under "a". A word with a leading dash never gets here, which keeps a mistyped switch
        // from passing as a parameter.
        options.platform.parameters[word.substr(0, equals)] = word.substr(equals + 1);
    } else {
        throw std::invalid_argument("Nothing is known of " + word);
    }
}

}  // namespace

bool isLink(const std::string& word) {
    // Desktops hand a link over as it was written, also in capitals.
    return word.starts_with("http") || toLower(word).starts_with("tilvora:");
}

std::string friendOf(const std::string& link) {
    const auto numberFrom = [&](size_t start) {
        // Reads up to the next "?", "#" or "&"; without one, the count is so large that substr
        // takes all the rest. A part with anything but digits gives an empty string.
        const std::string part = link.substr(start, link.find_first_of("?#&", start) - start);
        return part.find_first_not_of("0123456789") == std::string::npos ? part : "";
    };
    // The path ends here, or at the end of the link when it has no query.
    const size_t query = std::min(link.find_first_of("?#"), link.size());
    // The last slash of the path counts, not one inside the query: "join/42?from=a/b" gives 42.
    const size_t slash = link.rfind('/', query);
    // Without a slash the number follows the colon, as in "tilvora:42". With neither, npos + 1
    // wraps round to 0 and the whole word is tried.
    const std::string number = numberFrom((slash == std::string::npos ? link.find(':') : slash) + 1);
    // Some share an address like "join?friend=7"; messengers add numbers of their own behind either.
    const size_t value = link.find('=', query);
    // The path goes first: "join/42?n=5" gives 42. In "join?friend=7&n=5" the word "join" is no
    // number, so the first value is taken, 7. The result is empty when that is no number either.
    return number.empty() && value != std::string::npos ? numberFrom(value + 1) : number;
}

Options readOptions(const std::vector<std::string>& words) {
    Options options;
    readSwitches(words, SWITCHES, options, readPlainWord);
    // Checked once all words are read, so --open may stand before --picture.
    if (!options.exhibit.empty() && options.picture.empty())
        throw std::invalid_argument("--open goes with --picture: windows of a running game open by themselves");
    return options;
}

std::string usage() {
    return "tilvora [SWITCHES] [LINK] [NAME=VALUE ...]\n"
           "  The game, or its window when it is open already. A LINK that a friend has sent leads to their table;\n"
           "  NAME=VALUE are start parameters.\n\n" +
           manual(SWITCHES) +
           "\nPictures begin with a new player, who takes two gifts, with the tutorial between them. Examples:\n"
           "  home    --picture home.png --press btnOK,txtClose,btnOK\n"
           "  a turn  --picture turn.png --press btnOK,txtClose,btnOK,practice,btnGotIt,btnGotIt\n"
           "  a list  --picture list.png --press btnOK,txtClose,btnOK --open settings --scroll 5\n"
           "With --size 2400x1080 --inches 5.5 they show a phone. With --phone, press \"guest\" first.\n";
}

}  // namespace tilvora
