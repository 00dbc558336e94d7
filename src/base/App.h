#pragma once

#include <map>
#include <string>

#include "base/Current.h"
#include "base/Events.h"
#include "base/Loop.h"

namespace tilvora {

/// The app came to the front, or went behind: minimised or hidden, not just out of focus. One activation follows the
/// launch. A machine that has slept tells both when it wakes up: its connections are as dead as after an absence.
inline constexpr EventType<> ACTIVATED{"activated"};
inline constexpr EventType<> DEACTIVATED{"deactivated"};
/// The app ends after this turn; what must be written is written now.
inline constexpr EventType<> EXITING{"exiting"};

/// The life of the program: its start parameters, front and background, and its end.
class App : public EventSource, public Current<App>, private LoopPart {
public:
    explicit App(std::map<std::string, std::string> parameters = {});
    ~App();

    /// A start parameter, "" when it was not given.
    std::string parameter(const std::string& key) const;
    const std::map<std::string, std::string>& parameters() const { return _parameters; }

    bool isActive() const { return _isActive; }
    /// For the device that notices it, and for tests.
    void setActive(bool isActive);

    /// Lets the store write, then ends the loop with this code. Closing the window does the same.
    void quit(int code = 0);

    /// Whether the screen stays on while it is not touched.
    void setKeepAwake(bool isAwake) { _isKeptAwake = isAwake; }
    bool isKeptAwake() const { return _isKeptAwake; }

private:
    void turn() override;

    std::map<std::string, std::string> _parameters;
    double _asleep;  // seconds, as the clock knew them last
    bool _isActive = false;
    bool _isKeptAwake = false;
};

inline App& app() {
    return App::current();
}

}  // namespace tilvora
