#include <GLES3/gl3.h>
#include <dlfcn.h>

#include <cstdlib>
#include <stdexcept>

#include "base/Time.h"
#include "benchmarks/Figure.h"
#include "device/Desktop.h"
#include "device/Touches.h"
#include "game/table/TableScene.h"

using namespace tilvora;

namespace {
bool isDrawing = true;
}

/// Stands in front of the graphics library's own, which then has nothing to draw: what is left of a frame is our work.
extern "C" void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices) {
    static const auto real = reinterpret_cast<decltype(&glDrawElements)>(dlsym(RTLD_NEXT, "glDrawElements"));
    if (isDrawing) real(mode, count, type, indices);
}

namespace {

/// The game's table in a window that nobody sees.
class Table {
public:
    Table() {
        constexpr int TILES = 106;
        constexpr double LONGEST = 30;  // seconds
        _desktop.stage->root()->add(std::make_shared<TableScene>(TILES));
        const double start = time().now();
        while (!_desktop.stage->find("tile_105")) {
            loop().turn();
            if (time().now() - start > LONGEST) throw std::runtime_error("The table's art does not come");
        }
        _desktop.stage->drawNow();
    }

    WindowStage& stage() { return *_desktop.stage; }

private:
    static WindowOptions hidden() {
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        return {.width = 1280, .height = 720};
    }
    Desktop _desktop{{}, hidden()};
};

}  // namespace

/// What it takes to draw the whole table again; shadows are kept from the first time.
FIGURE(table_draw_calls, "calls") {
    Table table;
    (void)table.stage().picture();
    return table.stage().drawCalls();
}

/// A frame in which a finger moves one of the 106 tiles, without what the graphics library does.
FIGURE(table_tree_ms, "ms") {
    Table table;
    Point place = table.stage().find("tile_40")->stageBounds().centre();
    touch().down(place);
    isDrawing = false;
    const double nanoseconds = nanosecondsFor([&] {
        place.x += place.x < 700 ? 3 : -400;
        touch().move(place);
        table.stage().drawNow();
    });
    isDrawing = true;
    return nanoseconds / 1e6;
}
