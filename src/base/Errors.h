#pragma once

#include <map>
#include <string>

#include "base/Current.h"
#include "base/Events.h"

namespace tilvora {

/// An error that no handler caught. `stack` names the calls that led to it, the innermost first.
struct UncaughtError {
    int number = 0;
    std::string name;
    std::string text;
    std::string stack = "no error object";
};
inline constexpr EventType<UncaughtError> UNCAUGHT_ERROR{"uncaughtError"};

/// The one hook for errors that no handler caught. Each is logged, and all who listen to UNCAUGHT_ERROR hear it; an
/// error among them ends there.
class Errors : public EventSource, public Current<Errors> {
public:
    void report(UncaughtError error);
    /// Writes one line to the log about what fails outside this program, such as a server or a disk. Whatever goes on
    /// is told once an hour. That is so for labels of the statistics, too, when there is nowhere to send them.
    void noteTrouble(std::string text);

private:
    bool _isReporting = false;
    std::string _logged;                      // the last one: what fails in each frame is told once
    std::map<std::string, double> _troubles;  // and when they were told
};

inline Errors& errors() {
    return Errors::current();
}

/// The exception that is being handled. Call it in a `catch` block only, on the thread that threw.
UncaughtError currentError();
/// Reports the exception that is being handled.
void reportException();

/// Runs `work` with what came from outside; an exception that leaves it goes to the error hook. Answers whether it ran
/// to its end.
template <class Work>
bool tolerated(Work&& work) {
    try {
        work();
        return true;
    } catch (...) {
        reportException();
        return false;
    }
}

/// From now on an exception in `guarded` ends the program where it is thrown, for a debugger to look at.
void stopAtErrors();
extern bool isStoppingAtErrors;

/// Runs `work`, which is our own code: as `tolerated`, unless the program stops at errors.
template <class Work>
bool guarded(Work&& work) {
    if (!isStoppingAtErrors) return tolerated(work);
    [&]() noexcept { work(); }();
    return true;
}

}  // namespace tilvora
