#include <GLES3/gl3.h>
#include <dlfcn.h>

#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "device/Touches.h"
#include "game/board/TilesContainer.h"

using namespace tilvora;

namespace {
bool isDrawing = true;
}

// These stand in front of the graphics library's own, which then has nothing to draw: what is left of a frame is our
// work. Without a graphics card it takes longer to clear a part of the window than we take for the whole frame.
extern "C" void glClear(GLbitfield buffers) {
    static const auto real = reinterpret_cast<decltype(&glClear)>(dlsym(RTLD_NEXT, "glClear"));
    if (isDrawing) real(buffers);
}
extern "C" void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices) {
    static const auto real = reinterpret_cast<decltype(&glDrawElements)>(dlsym(RTLD_NEXT, "glDrawElements"));
    if (isDrawing) real(mode, count, type, indices);
}

namespace {

/// In a window that nobody sees.
struct Table {
    Desktop desktop{{}, hiddenWindow()};
    GameTable game;
};

}  // namespace

/// What it takes to draw the whole table again; shadows are kept from the first time.
FIGURE(table_draw_calls, "calls") {
    Table table;
    (void)table.desktop.stage->picture();
    return table.desktop.stage->drawCalls();
}

/// A frame in which a finger moves one of the 106 tiles, without what the graphics library does.
FIGURE(table_tree_ms, "ms") {
    Table table;
    Point place = TilesContainer::i().boxOf(Side::Table, {11, 3}).centre();
    touch().down(place);
    isDrawing = false;
    const double nanoseconds = nanosecondsFor([&] {
        place.x += place.x < 700 ? 3 : -400;
        touch().move(place);
        table.desktop.stage->drawNow();
    });
    isDrawing = true;
    return nanoseconds / 1e6;
}
