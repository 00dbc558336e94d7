#pragma once

#include <unordered_map>

namespace tilvora {

class Node;

/// With how many pixels for a unit texts and shadows are drawn. What grows or shrinks keeps its old picture, a little
/// soft, and becomes sharp in the frame after it has come to rest: a new one in each frame would cost too much. What
/// appears growing is drawn for the size that it will have.
class Densities {
public:
    void startFrame();
    double of(const Node& node, double exact);
    /// Whether something in this frame was not drawn for its own size.
    bool isMoving() const { return _isMoving; }

private:
    struct Known {
        int frame = 0;       // when it was asked for
        double exact = 0;    // then
        double density = 0;  // what was answered
    };
    std::unordered_map<const Node*, Known> _known;
    int _frame = 0;
    bool _isMoving = false;
};

}  // namespace tilvora
