/*
 * Turns the command line into one of three runs: a notice, a game or lookbook in a window, or a
 * picture taken off screen. main() reads the options and turns failures into exit codes. play()
 * and photograph() each make a desktop and then a Show, which puts the game or the lookbook on the
 * stage; the desktop must therefore come first and go last. In a window, Presses acts from within
 * the running loop, while for a picture press() and film() move the clock themselves.
 */
#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <optional>
#include <set>
#include <stdexcept>
#include <string>
#include <tuple>
#include <vector>

#include "base/App.h"
#include "base/Clock.h"
#include "base/Crashes.h"
#include "base/Device.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/LocalServers.h"
#include "base/Log.h"
#include "base/Loop.h"
#include "base/Loose.h"
#include "base/MemoryNetwork.h"
#include "base/OpenGame.h"
#include "base/Random.h"
#include "base/ScriptedServices.h"
#include "base/Services.h"
#include "base/Single.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "device/Button.h"
#include "device/Desktop.h"
#include "device/Notice.h"
#include "device/OwnServers.h"
#include "device/Picture.h"
#include "device/Touches.h"
#include "framework/resources/Configuration.h"
#include "game/lookbook/Gallery.h"
#include "game/lookbook/Lookbook.h"
#include "game/start/Options.h"
#include "game/start/Splash.h"
#include "game/start/Tilvora.h"
#include "localserver/Servers.h"

namespace tilvora {
namespace {

/// Friends' links: the one that the game was opened with, and those of later starts.
class OpenedLinks final : public DeepLinks, public Owner {
public:
    explicit OpenedLinks(std::string first) : _last(std::move(first)) {
        app().listen(STARTED_AGAIN, this, &OpenedLinks::onStartedAgain);
    }
    // Tells the first link at once, if there is one; links of later starts follow through
    // onStartedAgain() and the same callback.
    void start(const Callback<std::string>& opened) override {
        _opened = opened;
        tell();
    }

private:
    void onStartedAgain(std::string& link) {
        // Whatever isn't a link is dropped before it can replace the last good one.
        if (!isLink(link)) return;
        _last = link;
        tell();
    }
    void tell() const {
        if (_last.empty()) return;
        const std::string number = friendOf(_last);
        // A link for friend 1001 becomes {"+clicked_branch_link":true,"FollowMe":"1001"}; one
        // without a friend becomes an error, so the listener hears of it too.
        std::string parameters = number.empty() ? R"({"error":"noFriend"})"
                                                : R"({"+clicked_branch_link":true,"FollowMe":")" + number + "\"}";
        _opened(parameters);
    }

    std::string _last;
    Callback<std::string> _opened;
};

/// A message of the game's servers that the player comes by.
class OpenedPush final : public Pushes {
public:
    explicit OpenedPush(std::string category) : _category(std::move(category)) {}
    void start(const Callback<Push>& pushed) override {
        // The message is delivered within start() itself. A category "gift" gives
        // {"notification":{"category":"gift"}}.
        pushed({.isOpened = true, .payload = R"({"notification":{"category":")" + _category + "\"}}"});
    }

private:
    std::string _category;
};

/// Players with different storage folders are different people to the social network, each named after their folder.
/// Their friends are the first players of the servers on this machine.
void givePhone(const Options& options) {
    ScriptedServices phone;
    phone.store.answer = *options.phone;
    phone.network.friends = {"1001", "1002", "1003", "1004"};
    if (const std::string id = device().id(); !id.empty()) phone.network.player = id;
    // A folder "/tmp/anna" names the player "Anna". A path that ends in a slash has no file name,
    // and then the name stays as it was.
    std::string folder = std::filesystem::path(options.platform.storageDirectory).filename();
    if (folder.empty()) return;
    // toupper() is undefined for negative values, which a plain char may have, hence the cast to
    // unsigned char.
    folder[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(folder[0])));
    phone.network.name = folder;
}

/// What is on the stage from the first turn to the last.
class Show {
public:
    // Language, links, pushes and phone are set before the lookbook or the game is made, so that
    // these find them from their first step.
    explicit Show(const Options& options) {
        if (!options.language.empty()) device().language = options.language;
        services().deepLinks = std::make_unique<OpenedLinks>(options.platform.link);
        if (!options.push.empty()) services().pushes = std::make_unique<OpenedPush>(options.push);
        if (options.phone) givePhone(options);
        if (options.isLookbook) {
            stage().root()->add(std::make_shared<Lookbook>());
        } else {
            _game.emplace();
        }
    }
    ~Show() {
        // Members are destroyed only after this body, so the game has to be ended here by hand;
        // otherwise it would outlive the singles that are taken down next.
        _game.reset();
        Singles::takeDown();
    }

private:
    std::optional<Tilvora> _game;
};

std::string listed(const std::set<std::string>& buttons) {
    return "What could be pressed: " + (buttons.empty() ? "nothing" : join({buttons.begin(), buttons.end()}, " "));
}

/// In the game's own window: presses each control as soon as a player could, and tells the console.
class Presses final : public LoopPart, public Owner {
public:
    explicit Presses(const std::vector<std::string>& names) : _left(names.begin(), names.end()) {
        loop().join(Phase::End, this);
        awaitNext();
    }
    // The loop was given a pointer to this object, so it must be told before the object goes.
    ~Presses() { loop().leave(this); }

    // Presses at most one control in a turn, so that the game can react before the next name is
    // tried. While a control is missing, covered or not yet taking touches, the method just
    // returns and tries again in the next turn.
    void turn() override {
        if (_left.empty() || !stage().find(_left.front())) return;
        try {
            const Point place = TestFinger::reachable(_left.front());
            if (!isTaken(stage().find(_left.front()), place)) return;
            touch().down(place);
            touch().up(place);
        } catch (const std::invalid_argument&) {
            return;  // something still covers it
        }
        tell("Pressed " + _left.front());
        _left.pop_front();
        awaitNext();
    }

private:
    static void tell(const std::string& line) {
        std::puts(line.c_str());
        // Output into a pipe is buffered, and a script that follows along would otherwise see the
        // line much later.
        std::fflush(stdout);
    }
    void awaitNext() {
        constexpr double LONG = 10;  // seconds
        // Restarted after each press, so that the wait is counted for the present control alone.
        time().restart(LONG, this, &Presses::onLongWait);
    }
    void onLongWait() const {
        if (!_left.empty()) tell("Waiting for " + _left.front() + ". " + listed(TestFinger::choices()));
    }
    // Climbs from the control to the nearest button around it and asks that one. Only where no
    // button is found does the general test for early touches decide.
    static bool isTaken(NodePtr control, Point place) {
        for (; control; control = control->parent()) {
            if (const auto button = std::dynamic_pointer_cast<Button>(control)) return button->takes(place);
        }
        return !touch().isEarly(place);
    }

    std::deque<std::string> _left;
};

/// The screen is as large as the player says, from corner to corner.
void measureScreen(double inches) {
    // A stage of 1920 x 1080 on 24 inches has a diagonal of about 2203 dots, which gives 91.8 dots
    // per inch. With 0 the device's own value stays. The stage must have its size before this is
    // called.
    if (inches > 0) device().dotsPerInch = std::hypot(stage().width(), stage().height()) / inches;
}

/// Where the game is packaged to find the list of its servers.
std::string serversOf(const std::string& appDirectory) {
    // A missing file is read as empty text, and text that doesn't parse gives an empty address.
    // play() then starts no servers and says that the network is needed.
    const std::optional<Xml> file = parseXml(Files(appDirectory).readApp("Config.xml").value_or(""));
    return file ? readConfiguration(*file).uddiAllEnvPath : "";
}

int play(const Options& options) {
    PlatformOptions platform = options.platform;
    // Declared before the desktop and the show, and so destroyed after them: the game can still
    // reach its servers while it ends.
    std::optional<OwnServers> servers;
    const std::string address = serversOf(platform.appDirectory), here = "http://127.0.0.1:";
    platform.needsNetwork = !address.starts_with(here);
    if (!options.isLookbook && address.starts_with(here + toText(LocalServers::PORT + 1))) {
        // A port from the player's parameters is kept, and otherwise the usual one is entered. The
        // name refers to the entry in the map, so the assignment below puts the port that the
        // servers really got where the desktop will read it.
        std::string& port = platform.parameters.try_emplace("port", toText(LocalServers::PORT)).first->second;
        // The servers' log stands beside the game's: "logs/game.log" leads to
        // "logs/localserver.log". Without a game log they get an empty name.
        const std::string log = std::filesystem::path(options.log).replace_filename("localserver.log");
        port = toText(servers.emplace(toInt(port), options.log.empty() ? "" : log).port());
    }
    WindowOptions window = options.window;
    window.before = Tilvora::connectAhead;
    window.meanwhile = Splash::drawAhead;
    const Desktop desktop(platform, window);
    measureScreen(options.inches);
    const Show show(options);
    // Made after the show and destroyed before it, so it never looks for controls on a stage that
    // is being taken down.
    const Presses presses(options.presses);
    return loop().run();
}

/// Presses the control as soon as a player could; false, with the reason on the console, when that never comes.
bool press(ScriptedDesktop& desktop, const std::string& name) {
    constexpr double PATIENCE = 60, STEP = 0.25;  // seconds; a game begins within them
    std::set<std::string> others;
    // The clock moves only by these steps. The first try comes after 0.25 seconds and the last
    // after 60.25, as the test against PATIENCE uses the time before the step.
    for (double waited = 0;; waited += STEP) {
        desktop.clock().advance(STEP);
        try {
            desktop.finger.tap(name);
            return true;
        } catch (const std::invalid_argument& reason) {
            // Gathers the controls of all tries, so the message also lists those that could be
            // pressed for a moment only.
            others.merge(TestFinger::choices());
            if (waited < PATIENCE) continue;
            std::fprintf(stderr, "%s. %s\n", reason.what(), listed(others).c_str());
            return false;
        }
    }
}

/// One picture, or a series that shows how something moves.
bool film(ScriptedDesktop& desktop, const Options& options) {
    if (options.frames == 1) return writePng(stage().picture(), options.picture);
    const std::filesystem::path file = options.picture;
    bool isWritten = true;
    for (int frame = 0; frame < options.frames; ++frame) {
        char number[16];
        std::snprintf(number, sizeof number, "-%03d", frame);
        std::filesystem::path numbered = file;
        // Three frames of "coin.png" become coin-000.png, coin-001.png and coin-002.png.
        numbered.replace_filename(file.stem().string() + number + file.extension().string());
        // A frame that fails is remembered but doesn't end the series; the result is true only if
        // each one was written.
        isWritten &= writePng(stage().picture(), numbered);
        desktop.clock().advance(0.1);
    }
    return isWritten;
}

bool isOpened(const std::string& notice) {
    // The first line is the title, the rest the text. Without a line break find() returns npos,
    // and min() makes that the length: "Hello" has end = 5, and the text starts at min(6, 5) = 5
    // and is empty. Starting at 6 would make substr() throw.
    const size_t end = std::min(notice.find('\n'), notice.size());
    return isNoticeOpened(notice.substr(0, end), notice.substr(std::min(end + 1, notice.size())));
}

int photograph(const Options& options) {
    // SDL reads this when its video part starts, so it must be set before the desktop is made.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    WindowOptions window = options.window;
    window.showsFrames = false;
    if (window.width == 0) std::tie(window.width, window.height) = std::pair(1280, 720);
    ScriptedDesktop desktop(window, options.platform);
    desktop.platform.network().latency = 0.05;
    // Fixed seeds here and in the servers below let the same options lead to the same dice and the
    // same robots.
    dice() = Random(7);
    measureScreen(options.inches);
    // The servers are ready before the show starts a game, and being declared earlier they also
    // outlast it.
    const localserver::Servers servers({.countdown = 5, .robotPause = 1, .robots = 2, .seed = 7});
    const Show show(options);
    const bool isThere =
        std::ranges::all_of(options.presses, [&](const std::string& name) { return press(desktop, name); });
    if (!options.exhibit.empty() && !openExhibit(options.exhibit)) return 2;
    desktop.clock().advance(options.at);
    if (options.scroll != 0) {
        touch().wheel({window.width / 2.0, window.height / 2.0}, -options.scroll);
        // Another second passes so that the scrolling can take effect before the picture.
        desktop.clock().advance(1);
    }
    if (film(desktop, options)) return isThere ? 0 : 1;
    std::fprintf(stderr, "%s can't be written.\n", options.picture.c_str());
    return 1;
}

}  // namespace
}  // namespace tilvora

int main(int count, char** words) {
    const std::vector<std::string> wishes(words + 1, words + count);
    // Looked for before the options are read, so help appears even beside options that are wrong.
    if (std::ranges::count(wishes, "--help") > 0) {
        std::fputs(tilvora::usage().c_str(), stdout);
        return 0;
    }
    tilvora::logCrashes();
#ifndef NDEBUG
    tilvora::stopAtErrors();
#endif
    tilvora::Options options;
    try {
        options = tilvora::readOptions(wishes);
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s. See tilvora --help.\n", error.what());
        return 2;
    }
    try {
        // The log is opened before any of the runs, so that it covers them from the start.
        if (!options.log.empty()) tilvora::keepLog(options.log);
        if (!options.notice.empty()) return tilvora::isOpened(options.notice) ? 0 : 1;
        return options.picture.empty() ? tilvora::play(options) : tilvora::photograph(options);
    } catch (const tilvora::GameIsOpen& open) {
        // A plain start has done its work when the game is already open, for that one hears of the
        // link. The lookbook, presses and pushes are meant for this process, so for them the same
        // case is a failure.
        const bool isDone = !options.isLookbook && options.presses.empty() && options.push.empty();
        std::fprintf(isDone ? stdout : stderr, "%s\n", open.what());
        return isDone ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        if (options.picture.empty())
            tilvora::showNotice("Tilvora", error.what());  // a link was opened without a console
        return 1;
    }
}
