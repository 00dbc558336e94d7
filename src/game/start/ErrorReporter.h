#pragma once

#include "base/Errors.h"

namespace tilvora {

/// Tells the analytics of uncaught errors, and the player who has switched that on. One of them often
/// brings a hundred others: those of the next seconds are dropped.
class ErrorReporter : public Owner {
public:
    static constexpr double PAUSE = 3;  // seconds

    ErrorReporter();

private:
    void uncaughtErrorHandler(UncaughtError& error);
    void enableErrorWindow() { _isOpen = true; }

    bool _isOpen = true;
};

}  // namespace tilvora
