#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "device/Touch.h"

namespace tilvora {

/// A finger for tests and for a headless start: it goes the way of the real one, each step in a turn of its own. A node
/// is named by its path, see `Stage::find`. One that is not there, or that no finger could press, throws with the
/// reason: hidden, or covered, and by what. A named node counts as seen long enough; a place takes what is there, and
/// the tap may come too early for it.
class TestFinger {
public:
    void press(std::string_view path) { press(seen(path)); }
    void press(Point place);
    void moveTo(std::string_view path) { moveTo(centreOf(path)); }
    void moveTo(Point place);
    void release();
    void release(std::string_view path) { release(centreOf(path)); }
    void release(Point place);

    void tap(std::string_view path) { tap(seen(path)); }
    void tap(Point place);
    void drag(Point from, Point to, int steps = 5);
    void drag(std::string_view from, std::string_view to) { drag(seen(from), centreOf(to)); }

    static Point centreOf(std::string_view path);
    /// Its centre, where the finger really meets it.
    static Point reachable(std::string_view path);
    /// All buttons that it could press now.
    static std::vector<NodePtr> pressable();
    /// Short paths that lead to them.
    static std::set<std::string> choices();

    bool isMouse = false;

private:
    static Point seen(std::string_view path);

    Point _place;
};

}  // namespace tilvora
