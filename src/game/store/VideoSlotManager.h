#pragma once

#include "base/Events.h"
#include "base/Single.h"
#include "game/store/SafeLoader.h"

namespace tilvora {

/// The slot machine that may stand beside a table.
class VideoSlotManager : public EventSource, public Owner, public Single<VideoSlotManager> {
public:
    /// The panel has gone, or could not come.
    static constexpr EventType<> VIDEO_SLOT_CLOSE{"slotClose"};

    VideoSlotManager() : Single("VideoSlotManager") {}

    void showSlot(const NodePtr& holder);
    /// None while it is not shown.
    NodePtr videoSlotPanel() const { return _panel && !_panel->isDestroyed() ? _panel : nullptr; }

private:
    void onLoaded(NodePtr& panel);

    SafeLoader _loader;
    NodePtr _holder, _panel;
};

}  // namespace tilvora
