#pragma once

#include <memory>
#include <optional>

#include "device/TextField.h"

namespace tilvora {

/// How many tiles the pool still has: two figures on a disc. The last five blink.
class PoolCounter : public Node {
public:
    /// `disc` is the art of its ground.
    explicit PoolCounter(const NodePtr& disc);

    /// -1 while no game runs.
    void show(int tiles);

private:
    void blink();

    NodePtr _disc;
    std::shared_ptr<TextField> _figures;
    std::optional<int> _shown;
};

}  // namespace tilvora
