/*
 * Keeps armed calls in a heap with the next due in front. A run first moves what is due into
 * `_due` and then works from there, so that a call armed by a running one waits for the next run.
 * Cancelling takes nothing out of either vector: it resets the call's `life`, which then looks
 * like that of an ended owner, and such entries are skipped or dropped later.
 */
#include "base/DelayedCalls.h"

#include <algorithm>
#include <cmath>

#include "base/Errors.h"
#include "base/Loop.h"

namespace tilvora {

void DelayedCalls::arm(double seconds, std::unique_ptr<Call> call) {
    if (call->life.expired()) return;
    // Only when the next push would have to grow the vector; erasing keeps the capacity, so the
    // room of ended calls is used again.
    if (_calls.size() == _calls.capacity()) forgetEnded();
    const double wait = seconds > 0 ? seconds : 0;  // NaN too is "at once"
    _calls.push_back({clock() + wait, ++_armed, std::move(call)});
    std::push_heap(_calls.begin(), _calls.end());
}

// A null owner or operation matches any. Due times stay as they are, so the heap stays in order.
void DelayedCalls::cancelWhere(const Owner* owner, const Operation* operation) {
    for (auto* calls : {&_calls, &_due}) {
        for (const Pending& pending : *calls) {
            Call& call = *pending.call;
            if ((!owner || call.owner == owner) && (!operation || call.operation == *operation)) call.life.reset();
        }
    }
}

bool DelayedCalls::isArmedFor(const Owner* owner, const Operation& operation) const {
    const auto matches = [&](const Pending& pending) {
        const Call& call = *pending.call;
        return call.owner == owner && call.operation == operation && !call.life.expired();
    };
    return std::ranges::any_of(_calls, matches) || std::ranges::any_of(_due, matches);
}

void DelayedCalls::runDue() {
    if (!_due.empty()) return;  // a turn inside a turn
    const double now = clock();
    while (!_calls.empty() && _calls.front().due <= now) {
        std::pop_heap(_calls.begin(), _calls.end());
        _due.push_back(std::move(_calls.back()));
        _calls.pop_back();
    }
    // Due times 1, 2, 3 leave the heap in that order; reversed, the next one stands last, where
    // pop_back takes it without moving the others.
    std::ranges::reverse(_due);
    while (!_due.empty()) {
        // Out of the vector before it runs: the call may cancel others in `_due`, and isArmed no
        // longer finds this one.
        const std::unique_ptr<Call> call = std::move(_due.back().call);
        _due.pop_back();
        if (!call->life.expired()) guarded([&] { call->run(); });
    }
}

double DelayedCalls::nextDue() const {
    // An ended call in front would give a due time at which nothing runs.
    dropEnded();
    return _calls.empty() ? FOREVER : _calls.front().due;
}

/// Long waits that are armed anew with each message would gather until they are due.
void DelayedCalls::forgetEnded() {
    std::erase_if(_calls, [](const Pending& pending) { return pending.call->life.expired(); });
    std::make_heap(_calls.begin(), _calls.end());
}

void DelayedCalls::dropEnded() const {
    while (!_calls.empty() && _calls.front().call->life.expired()) {
        std::pop_heap(_calls.begin(), _calls.end());
        _calls.pop_back();
    }
}

}  // namespace tilvora
