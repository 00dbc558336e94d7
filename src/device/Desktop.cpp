/*
 * Sets up the device services on top of the platform, either with a real window and mixed sound or
 * with a chosen stage and recorded sound. Both destructors take the singles down in their body,
 * while the stage, tweens and touches still exist, since members are destroyed only after it.
 */
#include "device/Desktop.h"

#include "base/Files.h"
#include "base/Single.h"
#include "device/DesktopNotifications.h"
#include "device/Fonts.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "device/sound/MixedAudio.h"
#include "device/text/Layout.h"
#include "device/window/WindowIcon.h"
#include "device/window/WindowWaiter.h"

namespace tilvora {

namespace {

/// The list of fonts, where there is one, is read while the window opens.
std::unique_ptr<WindowStage> openWindow(const WindowOptions& options) {
    useOwnFonts();
    if (files().readApp("fonts/fonts.conf")) readFontsAhead();
    return std::make_unique<WindowStage>(options);
}

}  // namespace

// The current network is cast without a check, so it must be a RealNetwork by the time the waiter
// is made.
Desktop::Desktop(const PlatformOptions& options, const WindowOptions& window)
    : platform(options),
      tweens(std::make_unique<Tweens>()),
      touches(std::make_unique<Touches>()),
      audio(std::make_unique<MixedAudio>()),
      stage(openWindow(window)),
      _waiter(std::make_unique<WindowWaiter>(&static_cast<RealNetwork&>(Network::current()))),
      _icon(std::make_unique<WindowIcon>(stage.get())) {
    services().notifications = std::make_unique<DesktopNotifications>(options);
    loop().setWaiter(_waiter.get());
}

Desktop::~Desktop() {
    Singles::takeDown();  // managers may still hold nodes
    // `_waiter` is destroyed after this body, so the loop must be given another one first.
    loop().setWaiter(&static_cast<RealNetwork&>(Network::current()));
}

// The stage is passed as a function, so that it is made among the other members and not before the
// constructor they share.
ScriptedDesktop::ScriptedDesktop(Size size, const PlatformOptions& options)
    : ScriptedDesktop(options, [&] { return std::make_unique<Stage>(size); }) {}

ScriptedDesktop::ScriptedDesktop(const WindowOptions& window, const PlatformOptions& options)
    : ScriptedDesktop(options, [&] { return std::make_unique<WindowStage>(window); }) {}

ScriptedDesktop::ScriptedDesktop(const PlatformOptions& options,
                                 const std::function<std::unique_ptr<Stage>()>& makeStage)
    : platform(options),
      tweens(std::make_unique<Tweens>()),
      touches(std::make_unique<Touches>()),
      audio(std::make_unique<RecordedAudio>()),
      stage(makeStage()) {
    // Unlike with a real desktop, no fonts are read ahead here.
    useOwnFonts();
}

ScriptedDesktop::~ScriptedDesktop() {
    Singles::takeDown();
}

}  // namespace tilvora
