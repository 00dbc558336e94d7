/*
 * Passes a requested overlay on to the splash.
 */
#include "game/root/TilvoraUI.h"

#include "game/start/Splash.h"

namespace tilvora {

void TilvoraUI::handleFlashElements(Overlay overlay) {
    _splash.show(overlay);
}

}  // namespace tilvora
