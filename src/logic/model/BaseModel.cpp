/*
 * Taking the waiting list out before the loop lets a listener queue events without disturbing the
 * iteration.
 */
#include "logic/model/BaseModel.h"

#include <utility>

namespace tilvora {

void BaseModel::refresh() {
    if (_standbyEvents.empty()) return;
    const std::vector<std::function<void()>> events = std::exchange(_standbyEvents, {});
    for (const auto& sendIt : events) sendIt();
}

}  // namespace tilvora
