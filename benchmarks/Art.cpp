/*
 * Times how long two hundred scaled symbols take to get ready, with the art cache emptied before
 * each run or kept. Both figures share one function, which opens a small desktop over a folder of
 * its own and builds a new screen before each run, outside the timing. Loading starts the drawing,
 * then runs the event loop until the art's callback quits it.
 */
#include <cmath>
#include <filesystem>
#include <iterator>

#include "base/Files.h"
#include "base/Loop.h"
#include "benchmarks/Figure.h"
#include "device/ArtGroup.h"
#include "device/Desktop.h"

using namespace tilvora;

namespace {

/// A screen 1440 high: two hundred symbols, no two alike, of 22,500 pixels each on average.
class Screen : public Owner {
public:
    Screen() {
        constexpr const char* NAMES[] = {"obj_Credit",        "obj_Menu_Opener",       "obj_Room_Data",
                                         "obj_design_opener", "obj_SideTab_PWF_right", "avatar_girl_1"};
        for (int i = 0; i < 200; ++i) {
            Symbol art = symbol(NAMES[static_cast<size_t>(i) % std::size(NAMES)]);
            // The root brings a symbol to 22,500 pixels, and the factor from 0.9 to 1.099 makes
            // repeats of a name differ: 100 x 100 at i = 0 gets 1.5 * 0.9 = 1.35.
            art.scale(std::sqrt(22'500 / (art.width() * art.height())) * (0.9 + i * 0.001));
            _group.add(art, std::to_string(i));
        }
    }

    /// Until every picture is in the graphics device's memory.
    void load() {
        _group.draw(this, &Screen::onArt);
        loop().run();
    }

private:
    void onArt(bool isReady) { loop().quit(isReady ? 0 : 1); }

    ArtGroup _group;
};

double milliseconds(bool isCached) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    const std::string folder = std::filesystem::temp_directory_path() / "tilvora-bench-art";
    double result = 0;
    {
        const Desktop desktop({.storageDirectory = folder}, {.width = 64, .height = 64});
        std::unique_ptr<Screen> screen;
        result = 1000 * medianSeconds(
                            9,
                            [&] {
                                // If the cache is kept, the first run may still have to fill it;
                                // one slow run of nine does not move the median.
                                if (!isCached) std::filesystem::remove_all(files().cacheDirectory() + "/art");
                                screen = std::make_unique<Screen>();
                            },
                            [&] { screen->load(); });
    }
    // By now the block has ended the screen and then the desktop, so neither outlives its folder.
    std::filesystem::remove_all(folder);
    return result;
}

}  // namespace

FIGURE(art_ms, "ms") {
    return milliseconds(false);
}

FIGURE(art_cached_ms, "ms") {
    return milliseconds(true);
}
