#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Owner.h"
#include "device/Node.h"

namespace tilvora {

/// All fingers on the screen, and the mouse, share the game's one touch. A finger that drags something is not disturbed
/// by others. Of taps that overlap each counts: the second is heard when the first has ended.
class Fingers : public Owner {
public:
    static constexpr int64_t MOUSE = -1;  // in place of a finger's number

    Fingers();

    void down(int64_t finger, Point place);
    void move(int64_t finger, Point place);
    void up(int64_t finger, Point place);
    /// The system tells no more of the fingers that are down now.
    void lose();

private:
    /// One that came while the touch was another's.
    struct Waiting {
        int64_t finger;
        Point began, place;
        double since;             // seconds on the clock
        std::weak_ptr<Node> aim;  // what would have heard it at once
        bool hasTapped = false;
    };

    void begin(int64_t finger, Point place);
    /// Those that came second and only lie there press nothing, however they go.
    void forgetPalms();
    Waiting* waiting(int64_t finger);
    /// Lets the next one have the touch, once it taps or drags.
    void proceed();

    int64_t _finger = 0;  // whose touch it is
    Point _began;
    double _since = 0, _heardAt = 0;  // when it came, and when the system has told of it last
    bool _isTap = false;              // so far
    std::vector<Waiting> _waiting;
};

}  // namespace tilvora
