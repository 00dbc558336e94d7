#include "device/window/WindowStage.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string_view>
#include <thread>

#include "base/App.h"
#include "base/Clock.h"
#include "base/Errors.h"
#include "base/OpenGame.h"
#include "base/Time.h"
#include "device/Picture.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "device/window/BufferAge.h"
#include "device/window/X11.h"

namespace tilvora {

namespace {

constexpr int SMALLEST_WIDTH = 640, SMALLEST_HEIGHT = 360;
// The driver compiles at the first frame, which takes long: what begins with the graphics gets a moment before it.
constexpr double HEAD_START = 0.005;  // seconds
constexpr double OFTEN = 0.05;        // seconds
constexpr double REST = 0.4;          // seconds without another size until a window counts as resized

[[noreturn]] void noGraphics(const std::string& why) {
    throw std::runtime_error("Tilvora needs graphics (OpenGL ES 3.0) and cannot have them here: " + why);
}

bool isOn(std::string_view display) {
    return SDL_GetCurrentVideoDriver() == display;
}

void openDisplay() {
    endWhenDisplayGoes();
    // X11 comes first, also on desktops that have more: only there does a window hear that it is minimised, and its
    // player then of their turn.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return;
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) noGraphics(SDL_GetError());
    // Without a display the library falls back to an invisible one; only a caller who asks for it gets that.
    if (!SDL_getenv("SDL_VIDEODRIVER") && isOn("offscreen")) noGraphics("there is no display");
}

/// Of the window. What it shows has to be known before it stands.
Size sizeFor(const WindowOptions& options) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");                       // a finger is not also a mouse,
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");                       // nor the mouse a finger
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");                 // the click that brings it to the front counts
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");  // a phone is held across
    openDisplay();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    SDL_Rect room{0, 0, 1280, 720};
    SDL_GetDisplayUsableBounds(0, &room);
    SDL_DisplayMode whole{};
    if (options.isFullScreen && SDL_GetDesktopDisplayMode(0, &whole) == 0) return {double(whole.w), double(whole.h)};
    if (options.width > 0 && options.height > 0)
        return {double(std::max(options.width, SMALLEST_WIDTH)), double(std::max(options.height, SMALLEST_HEIGHT))};
    // The largest 16:9 that leaves some of the desktop free.
    const double width = std::min(room.w * 0.9, room.h * 0.9 * 16 / 9);
    return {std::floor(width), std::floor(width * 9 / 16)};
}

/// Held for the whole run: a later window finds the driver loaded.
void loadDriver() {
    static const bool isHeld = SDL_GL_LoadLibrary(nullptr) == 0;
    if (!isHeld) noGraphics(SDL_GetError());
}

}  // namespace

WindowStage::WindowStage(const WindowOptions& options) : WindowStage(options, sizeFor(options)) {}

WindowStage::WindowStage(const WindowOptions& options, Size window)
    : Stage(pictureIn(window)), _isWholeScreen(options.isWholeScreen), _showsFrames(options.showsFrames) {
    if (options.before) guarded(options.before);
    std::jthread worker;
    if (options.meanwhile) worker = std::jthread([&] { tolerated(options.meanwhile); });
    loadDriver();
    const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                         (options.isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               static_cast<int>(window.width), static_cast<int>(window.height), flags);
    if (!_window) noGraphics(SDL_GetError());
    SDL_SetWindowMinimumSize(_window, SMALLEST_WIDTH, SMALLEST_HEIGHT);
    makeContext();
    SDL_DisplayMode mode{};
    if (SDL_GetWindowDisplayMode(_window, &mode) == 0 && mode.refresh_rate >= 30)
        _frameSeconds = 1.0 / mode.refresh_rate;
    tweens().setStep(_frameSeconds);

    _input.stage = _drawing.stage = this;
    loop().join(Phase::Input, &_input);
    loop().join(Phase::Frame, &_drawing);
    app().listen(STARTED_AGAIN, this, &WindowStage::comeToFront);
}

WindowStage::~WindowStage() {
    loop().leave(&_input);
    loop().leave(&_drawing);
    _renderer.reset();
    SDL_GL_DeleteContext(_context);
    SDL_DestroyWindow(_window);
}

void WindowStage::makeContext() {
    _context = SDL_GL_CreateContext(_window);
    if (!_context) noGraphics(SDL_GetError());
    SDL_GL_SetSwapInterval(1);
    _renderer = std::make_unique<Renderer>();
    _drawnSize = windowSize();
    _drawnScale = _scale = screen().stage.a;
    _isChanged = true;
}

void WindowStage::rebuildGraphics() {
    _renderer.reset();
    SDL_GL_DeleteContext(_context);
    makeContext();
    _wasToldReady = false;
}

Size WindowStage::windowSize() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(_window, &width, &height);
    return {double(width), double(height)};
}

Size WindowStage::fullScreenSize() const {
    SDL_DisplayMode mode{};
    if (_isWholeScreen) return windowSize();
    if (SDL_GetDesktopDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(_window)), &mode) != 0) return windowSize();
    return {double(mode.w), double(mode.h)};
}

void WindowStage::setIcon(const Bitmap& icon) {
    Bitmap shown = plain(icon);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(shown.pixels.data(), shown.width, shown.height, 32,
                                                              shown.width * 4, SDL_PIXELFORMAT_RGBA32);
    if (!surface) return;
    SDL_SetWindowIcon(_window, surface);
    SDL_FreeSurface(surface);
}

Renderer::Screen WindowStage::screen() const {
    const Size window = windowSize();
    const double scale = std::min(window.width / width(), window.height / height());
    const Size picture{std::round(width() * scale), std::round(height() * scale)};
    const double left = std::floor((window.width - picture.width) / 2),
                 top = std::floor((window.height - picture.height) / 2);
    return {.width = static_cast<int>(window.width),
            .height = static_cast<int>(window.height),
            .stage = {scale, 0, 0, scale, left, top},
            .picture = {left, top, picture.width, picture.height}};
}

Point WindowStage::toStage(double windowX, double windowY) const {
    const Renderer::Screen now = screen();
    return now.stage.inverted().apply(Point{windowX * now.width, windowY * now.height});
}

Point WindowStage::pointerAt(int x, int y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(_window, &width, &height);
    return toStage(double(x) / width, double(y) / height);
}

// Events

/// While the player may not have seen everything the game looks for touches often. A longer pause then tells that it
/// was kept from that: the touches behind it may be as old as the pause.
double WindowStage::restToEvents() const {
    const double left = touch().allSeenAt() - time().now();
    return left > 0 ? std::min(left, OFTEN) : FOREVER;
}

void WindowStage::readEvents() {
    const double now = time().now(), before = std::exchange(_readAt, now);
    touch().noteReading(now - before > 2 * OFTEN ? before : now);
    // The library's last wait has left a mark in the queue. Reading ends at one, and would hear the touches of a pause
    // only the next time, as new ones.
    SDL_FlushEvent(SDL_POLLSENTINEL);
    for (SDL_Event event; SDL_PollEvent(&event);) {
        const SDL_TouchFingerEvent& finger = event.tfinger;
        switch (event.type) {
            case SDL_QUIT: app().quit(); break;
            case SDL_WINDOWEVENT: onWindowEvent(event); break;
            case SDL_FINGERDOWN: _fingers.down(finger.fingerId, toStage(finger.x, finger.y)); break;
            case SDL_FINGERMOTION: _fingers.move(finger.fingerId, toStage(finger.x, finger.y)); break;
            case SDL_FINGERUP: _fingers.up(finger.fingerId, toStage(finger.x, finger.y)); break;
            // The mouse is one more finger. The library can tell it as one, but its newer versions don't.
            case SDL_MOUSEBUTTONDOWN:
                // From then on an X server tells a finger's moves as the mouse's, and its end to nobody.
                if (isOn("x11")) _fingers.lose();
                if (event.button.button == SDL_BUTTON_LEFT)
                    _fingers.down(Fingers::MOUSE, pointerAt(event.button.x, event.button.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    _fingers.up(Fingers::MOUSE, pointerAt(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.state & SDL_BUTTON_LMASK)
                    _fingers.move(Fingers::MOUSE, pointerAt(event.motion.x, event.motion.y));
                else if (event.motion.state == 0)
                    touch().hover(pointerAt(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEWHEEL: {
                int x = 0, y = 0;
                SDL_GetMouseState(&x, &y);
                touch().wheel(pointerAt(x, y), event.wheel.preciseY);
                break;
            }
            default: break;
        }
    }
    if (touch().isHandShown() != _isHandShown) {
        _isHandShown = touch().isHandShown();
        static SDL_Cursor* const ARROW = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
        static SDL_Cursor* const HAND = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
        SDL_SetCursor(_isHandShown ? HAND : ARROW);
    }
    if (app().isKeptAwake() == static_cast<bool>(SDL_IsScreenSaverEnabled()))
        app().isKeptAwake() ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void WindowStage::onWindowEvent(const SDL_Event& event) {
    switch (event.window.event) {
        case SDL_WINDOWEVENT_MINIMIZED:
        case SDL_WINDOWEVENT_HIDDEN:
            _isHidden = true;
            app().setActive(false);
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_SHOWN:
            _isHidden = false;
            app().setActive(true);
            [[fallthrough]];
        case SDL_WINDOWEVENT_EXPOSED:
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            _renderer->forgetPicture();
            _isChanged = true;
            // While the stage rests no frame is due: the window would stay black until it goes on.
            if (!isRunning() && !_isHidden && _wasToldReady) drawNow();
            break;
        default: break;
    }
}

void WindowStage::comeToFront() {
    if (activateForPlayer(_window)) return;
    if (isOn("wayland")) return comeAnew();
    SDL_ShowWindow(_window);  // brings back most minimised windows, and keeps a maximised one as it is
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(_window);
    SDL_RaiseWindow(_window);
}

/// A Wayland desktop only marks a window that wants to the front. A new one comes there, also from another workspace.
void WindowStage::comeAnew() {
    const Uint32 look = SDL_GetWindowFlags(_window);
    if (look & SDL_WINDOW_INPUT_FOCUS) return;    // it is there
    SDL_EventState(SDL_WINDOWEVENT, SDL_IGNORE);  // the game needn't hear that it was away
    SDL_HideWindow(_window);
    SDL_EventState(SDL_WINDOWEVENT, SDL_ENABLE);
    SDL_ShowWindow(_window);
    SDL_SetWindowFullscreen(_window, look & SDL_WINDOW_FULLSCREEN_DESKTOP);
}

// Frames

double WindowStage::restToFrame() const {
    if (!_wasToldReady) return 0;
    if (!_isChanged || !isRunning() || _isHidden || !_showsFrames) return FOREVER;
    return _nextFrame - Clock::current().seconds();
}

void WindowStage::drawIfDue() {
    const bool isFirst = !_wasToldReady;
    tellReady();
    if (isFirst) _nextFrame = Clock::current().seconds() + HEAD_START;
    if (!_isChanged) _drawnAt = time().now();  // a frame would look like the last one
    if (restToFrame() <= 0) drawNow();
}

void WindowStage::drawNow() {
    const double began = time().now();
    if (!draw()) return;
    SDL_GL_SwapWindow(_window);
    touch().noteFrame(std::exchange(_drawnAt, began));
    ++_frames;
    // Some drivers notice a new size only when they swap: that frame went into a buffer of the old one.
    if (const Size size = windowSize(); size != std::exchange(_drawnSize, size)) {
        _renderer->forgetPicture();
        _isChanged = true;
    }
    // A little early: the swap waits for the display.
    _nextFrame = Clock::current().seconds() + _frameSeconds * 0.5;
}

/// What was drawn for the old size is not sharp; while the window is drawn larger that does not matter.
void WindowStage::onRested() {
    _scale = _drawnScale;
    send(SCALE_CHANGED);
}

bool WindowStage::draw() {
    Renderer::Screen now = screen();
    if (now.stage.a != std::exchange(_drawnScale, now.stage.a)) time().restart(REST, this, &WindowStage::onRested);
    now.age = bufferAge();
    _isChanged = false;
    const bool isDrawn = _renderer->draw(*all(), std::exchange(_uncovered, {}), now);
    _isChanged |= !_renderer->isSettled();
    return isDrawn;
}

Bitmap WindowStage::picture() {
    // Read before a swap, since the buffer's content may go with it.
    do {
        _renderer->forgetPicture();
        draw();
    } while (!_renderer->isSettled());
    _renderer->forgetPicture();
    _isChanged = true;
    const Size size = windowSize();
    return _renderer->read(static_cast<int>(size.width), static_cast<int>(size.height));
}

}  // namespace tilvora
