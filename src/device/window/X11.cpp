#include "device/window/X11.h"

#include <SDL.h>
#include <SDL_syswm.h>

#include <cstdlib>

#include "base/Log.h"

namespace tilvora {

#ifdef SDL_VIDEO_DRIVER_X11

namespace {

/// From the library that the window library loads where there is an X server; null without it.
template <class Function>
Function* function(const char* name) {
    static void* const LIBRARY = SDL_LoadObject("libX11.so.6");
    return reinterpret_cast<Function*>(SDL_LoadFunction(LIBRARY, name));
}

}  // namespace

void endWhenDisplayGoes() {
    const auto setHandler = function<decltype(XSetIOErrorHandler)>("XSetIOErrorHandler");
    if (!setHandler) return;
    setHandler([](Display*) -> int {
        writeLog("The connection to the display has ended.");
        std::_Exit(1);
    });
}

void activateForPlayer(SDL_Window* window) {
    constexpr long BY_THE_PLAYER = 2, NOW = 0;
    const auto atom = function<decltype(XInternAtom)>("XInternAtom");
    const auto send = function<decltype(XSendEvent)>("XSendEvent");
    const auto flush = function<decltype(XFlush)>("XFlush");
    SDL_SysWMinfo place;
    SDL_VERSION(&place.version);
    const bool isX11 = SDL_GetWindowWMInfo(window, &place) && place.subsystem == SDL_SYSWM_X11;
    if (!isX11 || !atom || !send || !flush) return;
    Display* const display = place.info.x11.display;
    XEvent wish{};
    wish.xclient.type = ClientMessage;
    wish.xclient.window = place.info.x11.window;
    wish.xclient.message_type = atom(display, "_NET_ACTIVE_WINDOW", False);
    wish.xclient.format = 32;
    wish.xclient.data.l[0] = BY_THE_PLAYER;
    wish.xclient.data.l[1] = NOW;
    send(display, DefaultRootWindow(display), False, SubstructureNotifyMask | SubstructureRedirectMask, &wish);
    flush(display);
}

#else

void endWhenDisplayGoes() {}
void activateForPlayer(SDL_Window*) {}

#endif

}  // namespace tilvora
