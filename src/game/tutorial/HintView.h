#pragma once

#include <string>

#include "base/Callback.h"
#include "device/Node.h"

namespace tilvora {

/// A pulsing arrow at a control. With words, they stand over the table, and all but the control is dark. What can be
/// pressed or taken along there still hears its touches, except what costs: those may be meant for the words.
class HintView : public Node {
public:
    /// `target` may be none; `key` is the words' in the dictionary, "" without words.
    HintView(const NodePtr& target, const std::string& key, Callback<> understood);

    /// Once a finger can have known of it. Until then touches go where they were aimed.
    bool isCovering() const { return _isCovering; }
    /// Touches pass through the arrow: it reaches over its control.
    bool isAtArrow(Point place) const { return _arrow && _arrow->stageBounds().contains(place); }
    bool isHit(Point own) const override;

private:
    void point(const Rect& target);
    void pulse();
    void explain(const NodePtr& target, const std::string& key, Callback<> understood);
    /// All but the target, if there is one.
    void darkenAround(const NodePtr& target);
    void cover();

    NodePtr _arrow;
    Rect _lit;
    bool _isCovering = false;
    int _steps = 0;  // of its pulse
};

}  // namespace tilvora
