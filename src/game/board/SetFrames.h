#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "device/Node.h"
#include "logic/rules/LaidSets.h"

namespace tilvora {

/// Coloured frames round sets of tiles: what is wrong, what is new, what could be laid. Each goes by itself.
class SetFrames : public Owner {
public:
    explicit SetFrames(const NodePtr& layer) : _layer(layer) {}

    enum class Shows {
        Steady,      // 3 s, for what is wrong
        Briefly,     // 2.5 s, for what was laid
        BlinkTwice,  // for hints
        BlinkOnce,   // for single tiles of others
    };
    static constexpr uint32_t WRONG = 0xFF0000, HINT = 0xEB00FF;
    void frame(const Rect& box, uint32_t colour = WRONG, Shows shows = Shows::Steady);

    /// What the player has laid, with its sound. What won the game stays until the result comes.
    void celebrate(const Rect& box, Praise praise, bool hasWon = false);

    /// Marks where held tiles would land, behind them; `held` is the lowest of them.
    void showTarget(const Rect& box, const Node& held);
    void hideTarget();

    void removeAll();
    /// Removes the frames of all sets that lie in the area.
    void removeFrom(const Rect& area);
    /// Removes the frames round that point: a tile has left their set.
    void removeAround(Point point);

private:
    NodePtr add(const Rect& box, uint32_t colour, double thickness);
    void closeIn(const NodePtr& frame);
    void removeWhere(const std::function<bool(const Rect& box)>& isMeant);

    NodePtr _layer;
    std::vector<std::weak_ptr<Node>> _frames;
    NodePtr _target;
    Rect _targetBox;
};

}  // namespace tilvora
