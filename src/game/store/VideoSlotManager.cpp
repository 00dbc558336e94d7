/*
 * Asks the loader for a panel and adds it to the given holder, or sends the close event when none
 * comes.
 */
#include "game/store/VideoSlotManager.h"

namespace tilvora {

void VideoSlotManager::showSlot(const NodePtr& holder) {
    _holder = holder;
    _loader.load("videoSlot", {this, &VideoSlotManager::onLoaded});
}

void VideoSlotManager::onLoaded(NodePtr& panel) {
    _panel = panel;
    if (!panel) return send(VIDEO_SLOT_CLOSE);
    _holder->add(panel);
}

}  // namespace tilvora
