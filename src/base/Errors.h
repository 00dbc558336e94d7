#pragma once

#include <functional>
#include <string>

#include "base/Current.h"
#include "base/Events.h"

namespace tilvora {

/// An error that nobody caught. Without a stack, `stack` says "no error object".
struct UncaughtError {
    int number = 0;
    std::string name;
    std::string text;
    std::string stack = "no error object";
};
inline constexpr EventType<UncaughtError> UNCAUGHT_ERROR{"uncaughtError"};

/// The one hook for errors that nobody caught. All who listen to UNCAUGHT_ERROR hear each; an error among them ends
/// there.
class Errors : public EventSource, public Current<Errors> {
public:
    void report(UncaughtError error);

private:
    bool _isReporting = false;
};

inline Errors& errors() {
    return Errors::current();
}

/// Reports the exception that is being handled. Call it in a `catch` block only.
void reportException();

/// Runs `work`; an exception that leaves it goes to the error hook. Answers whether it ran to its end.
template <class Work>
bool guarded(Work&& work) {
    try {
        work();
        return true;
    } catch (...) {
        reportException();
        return false;
    }
}

}  // namespace tilvora
