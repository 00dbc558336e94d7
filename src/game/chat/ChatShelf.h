#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "device/Touch.h"
#include "device/Wheel.h"

namespace tilvora {

/// Choices side by side, or one below the other, that the finger pulls between two arrows; those tell whether there is
/// more, and bring it when they are tapped. A touch that stays where it began chooses, unless it has only stopped them.
class ChatShelf : public Node, public WheelTarget {
public:
    enum Way { Across, Down };
    /// The arrows stand in their places, on the line of the choices.
    ChatShelf(Way way, const NodePtr& before, const NodePtr& after, Callback<std::string> choose);

    /// A choice has its origin in its middle; its name is what is chosen.
    void append(const NodePtr& choice, Size size);
    /// Where the first choice begins, from the end of the arrow before it.
    void start(double gap);
    bool onWheel(double notches) override;

private:
    struct Choice {
        NodePtr node;
        double size = 0;  // along the shelf
    };

    double along(Point place) const { return _way == Across ? place.x : place.y; }
    Point at(double along) const { return _way == Across ? Point{along, _row->y()} : Point{_row->x(), along}; }
    double place() const { return along({_row->x(), _row->y()}); }
    double first(const NodePtr& arrow) const;
    double last(const NodePtr& arrow) const;
    double lowest() const;

    void onFinger(const Touch& touch);
    void pull(double finger);
    void nudge(double way);
    void onArrow(const Touch& touch);
    /// Towards the first choice, or with a negative way towards the last, and no further.
    void scroll(double way);
    void moveTo(double place);
    void showArrows(bool isMoreBefore, bool isMoreAfter);
    void dimAtEnds();

    Way _way;
    NodePtr _before, _after, _row;
    Callback<std::string> _choose;
    std::vector<Choice> _choices;
    double _length = 0, _start = 0;
    const Choice* _held = nullptr;
    Point _began;  // on the stage
    bool _isPulled = false, _hasStopped = false;
    double _grip = 0;             // where the finger holds the row
    std::optional<double> _goal;  // where a pull makes the row go on to
};

}  // namespace tilvora
