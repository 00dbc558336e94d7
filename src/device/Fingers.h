#pragma once

#include <cstdint>
#include <vector>

#include "base/Owner.h"
#include "device/Fingertip.h"

namespace tilvora {

/// All fingers on the screen, and the mouse, share the game's one touch. A finger that drags something is not disturbed
/// by others. Of taps that overlap each counts: the second is heard when the first has ended. A hand that lies on the
/// screen, most of it on nothing that can be pressed, is in nobody's way.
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
        double since;  // seconds on the clock
        Aim aim;
        bool isOnNothing;  // that it could press or take along
        bool isUp = false;
    };

    void begin(int64_t finger, Point place, double since);
    /// Lets those have the touch that may, one after the other.
    void proceed();
    bool mayBegin(const Waiting& one) const;
    static bool isPalm(const Waiting& one);
    std::vector<Waiting>::iterator waiting(int64_t finger);

    int64_t _finger = 0;              // whose touch it is
    double _since = 0, _heardAt = 0;  // when it came, and when the system has told of it last
    std::vector<Waiting> _waiting;
};

}  // namespace tilvora
