/*
 * Talks to the X server directly for two things SDL is not used for here: ending the process when
 * the connection breaks, and bringing a window to the front across workspaces. The Xlib functions
 * are looked up by name at run time; if one is missing, the first does nothing and the second
 * returns false, so that its caller takes another way.
 */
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
        // Xlib does not expect this handler to return. Leaving this way runs no destructors or
        // exit handlers, which might use the lost display again.
        std::_Exit(1);
    });
}

bool activateForPlayer(SDL_Window* window) {
    constexpr long BY_THE_PLAYER = 2;
    const auto show = function<decltype(XMapRaised)>("XMapRaised");
    const auto atom = function<decltype(XInternAtom)>("XInternAtom");
    const auto read = function<decltype(XGetWindowProperty)>("XGetWindowProperty");
    const auto free = function<decltype(XFree)>("XFree");
    const auto send = function<decltype(XSendEvent)>("XSendEvent");
    const auto flush = function<decltype(XFlush)>("XFlush");
    SDL_SysWMinfo place;
    // SDL fills the structure only for a version it finds set here.
    SDL_VERSION(&place.version);
    const bool isX11 = SDL_GetWindowWMInfo(window, &place) && place.subsystem == SDL_SYSWM_X11;
    if (!isX11 || !show || !atom || !read || !free || !send || !flush) return false;
    Display* const display = place.info.x11.display;
    const Window own = place.info.x11.window, desktop = DefaultRootWindow(display);
    const auto ask = [&](Window about, const char* wish, long first) {
        XEvent event{};
        event.xclient.type = ClientMessage;
        event.xclient.window = about;
        event.xclient.message_type = atom(display, wish, False);
        event.xclient.format = 32;
        event.xclient.data.l[0] = first;
        // Window managers listen at the root window with these masks, so the wish goes there even
        // when it is about another window.
        send(display, desktop, False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    };
    show(display, own);  // plain window managers know only this
    // Most others only mark a window of another workspace when it wants to be active: the player is taken there first.
    Atom type = 0;
    int bits = 0;
    unsigned long count = 0, left = 0;
    unsigned char* found = nullptr;
    read(display, own, atom(display, "_NET_WM_DESKTOP", False), 0, 1, False, AnyPropertyType, &type, &bits, &count,
         &left, &found);
    // Xlib hands out 32-bit items as longs, also where a long has 64 bits. The cast to int turns
    // 0xFFFFFFFF into -1, the same as a property that is absent.
    const int workspace = count == 1 && bits == 32 ? static_cast<int>(*reinterpret_cast<long*>(found)) : -1;
    if (found) free(found);
    if (workspace >= 0) ask(desktop, "_NET_CURRENT_DESKTOP", workspace);  // -1: it stands on all
    ask(own, "_NET_ACTIVE_WINDOW", BY_THE_PLAYER);
    // Requests wait in Xlib's own buffer; this sends them now.
    flush(display);
    return true;
}

#else

void endWhenDisplayGoes() {}
bool activateForPlayer(SDL_Window*) {
    return false;
}

#endif

}  // namespace tilvora
