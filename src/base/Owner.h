#pragma once

#include <memory>

namespace tilvora {

/// Base of all who listen, wait or ask. What an owner started (listeners, delayed calls, requests, background work)
/// ends silently with it. It may live anywhere, also on the stack.
class Owner {
public:
    Owner(const Owner&) = delete;
    Owner& operator=(const Owner&) = delete;

    /// Expires when the owner ends. Keep it beside a plain pointer to know whether that may still be used.
    std::weak_ptr<const void> life() const {
        if (!_life && !_ended) _life = std::make_shared<char>();
        return _life;
    }

protected:
    Owner() = default;
    ~Owner() = default;

    /// Ends now what this owner started; it may start anew.
    void endStarted() { _life.reset(); }
    /// Ends now what this owner started, and all it may start later; for owners that are over before they are freed.
    void endOwnership() {
        _ended = true;
        _life.reset();
    }

private:
    mutable std::shared_ptr<const char> _life;
    bool _ended = false;
};

}  // namespace tilvora
