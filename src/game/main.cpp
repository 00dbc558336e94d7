#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string>

#include "base/App.h"
#include "base/Errors.h"
#include "base/Loop.h"
#include "base/Single.h"
#include "base/Time.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "game/lookbook/Lookbook.h"
#include "game/start/Tilvora.h"
#include "game/table/TableScene.h"

namespace tilvora {
namespace {

constexpr const char* USAGE =
    "tilvora [--lookbook | --table] [--size 1280x720] [--full-screen] [--storage FOLDER] [--picture FILE.png] "
    "[NAME=VALUE ...]\n"
    "  --lookbook shows all that can be drawn on one page, --table the game's table as a picture\n"
    "  --picture  shows the screen off screen, writes it and ends\n"
    "  --storage  keeps settings there, so that several players can run on one machine";

template <class Scene>
NodePtr still() {
    return std::make_shared<Scene>();
}

struct Wishes {
    PlatformOptions platform;
    WindowOptions window;
    std::string picture;
    NodePtr (*still)() = nullptr;  // shown in place of the game
    bool isFine = true;
};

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
        } else if (word == "--table") {
            wishes.still = still<TableScene>;
        } else if (word == "--size" && hasNext) {
            wishes.isFine &= std::sscanf(words[++i], "%dx%d", &wishes.window.width, &wishes.window.height) == 2;
        } else if (word == "--storage" && hasNext) {
            wishes.platform.storageDirectory = words[++i];
        } else if (word == "--picture" && hasNext) {
            wishes.picture = words[++i];
        } else if (equals != std::string::npos && !word.starts_with('-')) {
            wishes.platform.parameters[word.substr(0, equals)] = word.substr(equals + 1);
        } else {
            wishes.isFine = false;
        }
    }
    return wishes;
}

/// Writes the picture when the screen has settled, for whoever has no display.
struct Photographer : Owner {
    explicit Photographer(const std::string& itsFile) : file(itsFile) {
        if (!file.empty()) time().after(SETTLED, this, &Photographer::onSettled);
    }
    void onSettled() { app().quit(writePng(stage().picture(), file) ? 0 : 1); }

    static constexpr double SETTLED = 2.5;  // seconds; the art is drawn and what flies is in the air
    std::string file;
};

int run(const Wishes& wishes) {
    if (!wishes.picture.empty()) {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
    }
    Desktop desktop(wishes.platform, wishes.window);
    std::optional<Tilvora> game;
    if (wishes.still) {
        stage().root()->add(wishes.still());
    } else {
        game.emplace();
    }
    Photographer photographer{wishes.picture};
    const int code = loop().run();
    game.reset();
    Singles::takeDown();
    return code;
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
        return tilvora::run(wishes);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
