/*
 * The constructor only sets a timer; when that fires, the symbol is scaled, drawn as a bitmap and
 * handed to the stage.
 */
#include "device/window/WindowIcon.h"

#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/window/WindowStage.h"

namespace tilvora {

WindowIcon::WindowIcon(WindowStage* stage) : _stage(stage) {
    constexpr double MOMENT = 1;
    time().after(MOMENT, this, &WindowIcon::show);
}

void WindowIcon::show() {
    constexpr double HEIGHT = 128;
    if (Symbol face = symbol("tilvora")) _stage->setIcon(bitmapOf(face.scaleToHeight(HEIGHT)));
}

}  // namespace tilvora
