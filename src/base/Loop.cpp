/*
 * Runs the parts of the program in turns, phase by phase, and sleeps for as long as the most
 * urgent part allows. Parts are held as plain pointers, so one must leave before it ends.
 */
#include "base/Loop.h"

#include <algorithm>

#include "base/Errors.h"

namespace tilvora {

void Loop::join(Phase phase, LoopPart* part) {
    _parts[static_cast<size_t>(phase)].push_back(part);
}

void Loop::leave(LoopPart* part) {
    // Blanked, not erased, as turn may be walking this list; it drops the blanks after the phase.
    for (auto& parts : _parts) std::ranges::replace(parts, part, static_cast<LoopPart*>(nullptr));
}

void Loop::setWaiter(LoopWaiter* waiter) {
    const std::lock_guard lock(_waking);
    _waiter = waiter;
}

void Loop::turn() {
    for (auto& parts : _parts) {
        // Walked by index with the size read anew: a part that joins this phase may move the
        // vector, and still gets its turn now.
        for (size_t i = 0; i < parts.size(); ++i) {  // parts may join and leave meanwhile
            if (LoopPart* part = parts[i]) guarded([&] { part->turn(); });
        }
        std::erase(parts, nullptr);
    }
}

double Loop::rest() const {
    double least = FOREVER;
    for (const auto& parts : _parts) {
        for (const LoopPart* part : parts) {
            if (part) least = std::min(least, part->rest());
        }
    }
    return std::max(least, 0.0);
}

int Loop::run() {
    while (!_isQuitting) {
        turn();
        // Asked again, so a quit during the turn doesn't wait for a sleep to end.
        if (_isQuitting) break;
        if (const double seconds = rest(); seconds > 0 && _waiter) _waiter->wait(seconds);
    }
    _isQuitting = false;  // it may run again
    return _code;
}

void Loop::quit(int code) {
    _code = code;
    _isQuitting = true;
    wake();
}

void Loop::wake() {
    // Held during the call, so setWaiter can't return while the old waiter is still being woken.
    const std::lock_guard lock(_waking);
    if (_waiter) _waiter->wake();
}

}  // namespace tilvora
