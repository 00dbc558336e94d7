#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "base/Clock.h"
#include "base/Device.h"
#include "base/Errors.h"
#include "base/Loop.h"
#include "base/MemoryNetwork.h"
#include "base/Random.h"
#include "base/ScriptedServices.h"
#include "base/Services.h"
#include "base/Single.h"
#include "base/TextTools.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "device/Touches.h"
#include "game/lookbook/Gallery.h"
#include "game/lookbook/Lookbook.h"
#include "game/start/Splash.h"
#include "game/start/Tilvora.h"
#include "localserver/Servers.h"

namespace tilvora {
namespace {

constexpr const char* USAGE =
    "tilvora [--lookbook] [--size 1280x720] [--full-screen] [--language de] [--storage FOLDER] [LINK] [NAME=VALUE "
    "...]\n"
    "        [--phone paid] [--inches 5.5] [--app FOLDER] [--press NAME,NAME,...]\n"
    "        [--picture FILE.png [--open WINDOW] [--at SECONDS] [--scroll NOTCHES]]\n"
    "  LINK       that a friend has sent: the player follows them\n"
    "  --lookbook shows all that can be drawn\n"
    "  --language in place of the device's, for a new player\n"
    "  --storage  keeps settings there, so that several players can run on one machine\n"
    "  --phone    has a store, adverts and friends, all played; each payment ends as told: paid, waits, cancelled or "
    "failed\n"
    "  --inches   of the screen from corner to corner: small ones have the layout of phones\n"
    "  --app      takes words, art and the servers' addresses from there\n"
    "  --press    waits for each of these controls and presses it; PARENT/CHILD tells equal names apart\n"
    "  --picture  plays without a display, against servers of its own and as fast as it can, writes what is seen and "
    "ends\n"
    "  --open     opens one of the game's windows after the last press; a wrong name lists them all\n"
    "  --at       how long after the last press the picture is taken, 2.5 unless told\n"
    "  --scroll   turns the mouse wheel down over the middle, to see more of a list";

template <class Scene>
NodePtr still() {
    return std::make_shared<Scene>();
}

/// A friend's link that the game was opened with. It ends in the friend's number.
class OpenedLink final : public DeepLinks {
public:
    explicit OpenedLink(const std::string& address)
        : _friend(address.substr(address.find_last_not_of("0123456789") + 1)) {}
    void start(const Callback<std::string>& opened) override {
        std::string parameters = R"({"+clicked_branch_link":true,"FollowMe":")" + _friend + "\"}";
        opened(parameters);
    }

private:
    std::string _friend;
};

struct Wishes {
    PlatformOptions platform;
    WindowOptions window;
    NodePtr (*still)() = nullptr;  // shown in place of the game
    std::string link, language;
    std::optional<PaymentEnd::Kind> phone;  // what it has, and how payments end
    std::string picture;
    std::string exhibit;  // opened after the presses
    std::vector<std::string> presses;
    double at = 2.5;    // seconds; the art is drawn and what flies is in the air
    double inches = 0;  // 0: as the desktop's
    double scroll = 0;  // notches
    bool isFine = true;
};

std::optional<PaymentEnd::Kind> paymentEnd(std::string_view word) {
    constexpr std::string_view ENDS[] = {"paid", "waits", "cancelled", "failed"};
    const auto found = std::ranges::find(ENDS, word);
    if (found == std::end(ENDS)) return std::nullopt;
    return static_cast<PaymentEnd::Kind>(found - std::begin(ENDS));
}

Wishes read(int count, char** words) {
    Wishes wishes;
    wishes.platform.isAlone = true;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const size_t equals = word.find('=');
        const bool hasNext = i + 1 < count;
        if (word == "--full-screen") {
            wishes.window.isFullScreen = true;
        } else if (word == "--lookbook") {
            wishes.still = still<Lookbook>;
        } else if (word == "--size" && hasNext) {
            wishes.isFine &= std::sscanf(words[++i], "%dx%d", &wishes.window.width, &wishes.window.height) == 2;
        } else if (word == "--language" && hasNext) {
            wishes.language = words[++i];
        } else if (word == "--storage" && hasNext) {
            wishes.platform.storageDirectory = words[++i];
        } else if (word == "--phone" && hasNext) {
            wishes.phone = paymentEnd(words[++i]);
            wishes.isFine &= wishes.phone.has_value();
        } else if (word == "--app" && hasNext) {
            wishes.platform.appDirectory = words[++i];
        } else if (word == "--picture" && hasNext) {
            wishes.picture = words[++i];
        } else if (word == "--press" && hasNext) {
            wishes.presses = split(words[++i]);
        } else if (word == "--open" && hasNext) {
            wishes.exhibit = words[++i];
        } else if (word == "--at" && hasNext) {
            wishes.isFine &= std::sscanf(words[++i], "%lf", &wishes.at) == 1;
        } else if (word == "--inches" && hasNext) {
            wishes.isFine &= std::sscanf(words[++i], "%lf", &wishes.inches) == 1 && wishes.inches > 0;
        } else if (word == "--scroll" && hasNext) {
            wishes.isFine &= std::sscanf(words[++i], "%lf", &wishes.scroll) == 1;
        } else if (word.starts_with("http")) {
            wishes.link = word;
        } else if (equals != std::string::npos && !word.starts_with('-')) {
            wishes.platform.parameters[word.substr(0, equals)] = word.substr(equals + 1);
        } else {
            wishes.isFine = false;
        }
    }
    wishes.isFine &= wishes.exhibit.empty() || !wishes.picture.empty();  // only a picture opens windows
    return wishes;
}

/// What is on the stage from the first turn to the last.
class Show {
public:
    explicit Show(const Wishes& wishes) {
        if (!wishes.language.empty()) device().language = wishes.language;
        if (!wishes.link.empty()) services().deepLinks = std::make_unique<OpenedLink>(wishes.link);
        if (wishes.phone) ScriptedServices().store.answer = *wishes.phone;
        if (wishes.still) {
            stage().root()->add(wishes.still());
        } else {
            _game.emplace();
        }
    }
    ~Show() {
        _game.reset();
        Singles::takeDown();
    }

private:
    std::optional<Tilvora> _game;
};

/// In the game's own window: presses each control as soon as a player could, and tells the console.
class Presses final : public LoopPart {
public:
    explicit Presses(const std::vector<std::string>& names) : _left(names.begin(), names.end()) {
        loop().join(Phase::End, this);
    }
    ~Presses() { loop().leave(this); }

    void turn() override {
        if (_left.empty() || !stage().find(_left.front())) return;
        try {
            const Point place = TestFinger::reachable(_left.front());
            touch().down(place);
            touch().up(place);
        } catch (const std::invalid_argument&) {
            return;  // something still covers it
        }
        std::printf("Pressed %s\n", _left.front().c_str());
        std::fflush(stdout);
        _left.pop_front();
    }

private:
    std::deque<std::string> _left;
};

/// The screen is as large as the player says, from corner to corner.
void measureScreen(double inches) {
    if (inches > 0) device().dotsPerInch = std::hypot(stage().width(), stage().height()) / inches;
}

int play(const Wishes& wishes) {
    WindowOptions window = wishes.window;
    window.meanwhile = Splash::drawAhead;
    const Desktop desktop(wishes.platform, window);
    measureScreen(wishes.inches);
    const Show show(wishes);
    const Presses presses(wishes.presses);
    return loop().run();
}

/// Presses the control as soon as a player could; false, with the reason on the console, when that never comes.
bool press(ScriptedDesktop& desktop, const std::string& name) {
    constexpr double PATIENCE = 60, STEP = 0.25;  // seconds; a game begins within them
    for (double waited = 0;; waited += STEP) {
        desktop.clock().advance(STEP);
        try {
            desktop.finger.tap(name);
            return true;
        } catch (const std::invalid_argument& reason) {
            if (waited < PATIENCE) continue;
            std::fprintf(stderr, "%s\n", reason.what());
            return false;
        }
    }
}

int photograph(const Wishes& wishes) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    WindowOptions window = wishes.window;
    window.showsFrames = false;
    if (window.width == 0) std::tie(window.width, window.height) = std::pair(1280, 720);
    ScriptedDesktop desktop(window, wishes.platform);
    desktop.platform.network().latency = 0.05;
    dice() = Random(7);
    measureScreen(wishes.inches);
    const localserver::Servers servers({.countdown = 5, .robotPause = 1, .robots = 2, .seed = 7});
    const Show show(wishes);
    const bool isThere =
        std::ranges::all_of(wishes.presses, [&](const std::string& name) { return press(desktop, name); });
    if (!wishes.exhibit.empty() && !openExhibit(wishes.exhibit)) {
        for (const Exhibit& one : gallery()) std::fprintf(stderr, "%s ", one.name.data());
        return 2;
    }
    desktop.clock().advance(wishes.at);
    if (wishes.scroll != 0) {
        touch().wheel({window.width / 2.0, window.height / 2.0}, -wishes.scroll);
        desktop.clock().advance(1);
    }
    return writePng(stage().picture(), wishes.picture) && isThere ? 0 : 1;
}

}  // namespace
}  // namespace tilvora

int main(int count, char** words) {
    const tilvora::Wishes wishes = tilvora::read(count, words);
    if (!wishes.isFine) {
        std::puts(tilvora::USAGE);
        return 2;
    }
#ifndef NDEBUG
    tilvora::stopAtErrors();
#endif
    try {
        return wishes.picture.empty() ? tilvora::play(wishes) : tilvora::photograph(wishes);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
