#pragma once

#include <memory>

#include "base/Events.h"
#include "device/FrameAnimation.h"
#include "device/PictureQueue.h"
#include "ui/assets/RoomContext.h"

namespace tilvora {

class RoomTheme;

/// Animations beside the table on holidays, in a few kinds of rooms and only when the configuration says so.
/// Their pictures are films: square frames from left to right.
class HolidayPromotion : public Owner, public EventSource {
public:
    static constexpr double REPLAY = 300;  // seconds

    /// A film has come. The game's screen puts it where it belongs.
    struct Clip {
        NodePtr node;
        bool isLeft = false;
    };
    static constexpr EventType<Clip> CLIP{"holidayClip"};

    HolidayPromotion(const RoomContext& room, RoomTheme& theme);

private:
    struct Film {
        NodePtr clip;
        std::unique_ptr<FrameAnimation> animation;
    };

    void onThemeComplete();
    void load(const char* name);
    void onPicture(const LoadedPicture& picture);
    void playLeft();
    void showSideAnimation();

    const RoomContext& _room;
    PictureQueue _pictures;
    Film _left, _right;
};

}  // namespace tilvora
