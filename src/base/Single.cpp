/*
 * Collects functions that destroy things and runs them newest first until none is left.
 */
#include "base/Single.h"

#include <vector>

namespace tilvora {

namespace {
std::vector<std::function<void()>> kept;
}

void Singles::keep(std::function<void()> destroy) {
    kept.push_back(std::move(destroy));
}

void Singles::takeDown() {
    while (!kept.empty()) {
        // Taken off the list before the call, so that it may call `keep` itself.
        const std::function<void()> destroy = std::move(kept.back());
        kept.pop_back();
        destroy();
    }
}

}  // namespace tilvora
