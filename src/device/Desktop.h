#pragma once

#include <functional>
#include <memory>

#include "base/Platform.h"
#include "device/Audio.h"
#include "device/Dialogs.h"
#include "device/Outside.h"
#include "device/TestFinger.h"
#include "device/window/WindowStage.h"

namespace tilvora {

class Stage;
class Touches;
class Tweens;

/// Everything that the client stands on, with a window. Without a display it draws off screen.
class Desktop {
public:
    explicit Desktop(const PlatformOptions& options = {}, const WindowOptions& window = {});
    ~Desktop();

    Platform platform;
    std::unique_ptr<Tweens> tweens;
    std::unique_ptr<Touches> touches;
    std::unique_ptr<Audio> audio;
    SystemOutside outside;
    std::unique_ptr<WindowStage> stage;
    Dialogs dialogs;

private:
    std::unique_ptr<class WindowWaiter> _waiter;
    std::unique_ptr<class WindowIcon> _icon;
};

/// Takes its place in tests: an invisible stage, a finger, and a clock turned by hand.
///
///     ScriptedDesktop desktop;
///     desktop.finger.tap("undo");
///     desktop.clock().advance(0.5);
class ScriptedDesktop {
public:
    explicit ScriptedDesktop(Size size = {1280, 720}, const PlatformOptions& options = {});
    /// With graphics, so that its picture can be taken.
    explicit ScriptedDesktop(const WindowOptions& window, const PlatformOptions& options = {});
    ~ScriptedDesktop();

    TestClock& clock() const { return platform.clock(); }

    ScriptedPlatform platform;
    std::unique_ptr<Tweens> tweens;
    std::unique_ptr<Touches> touches;
    std::unique_ptr<RecordedAudio> audio;
    RecordedOutside outside;
    std::unique_ptr<Stage> stage;
    Dialogs dialogs;
    TestFinger finger;

private:
    ScriptedDesktop(const PlatformOptions& options, const std::function<std::unique_ptr<Stage>()>& makeStage);
};

}  // namespace tilvora
