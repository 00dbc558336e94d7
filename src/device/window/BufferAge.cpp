/*
 * Finds the age of the buffer about to be drawn into. EGL is asked where it has a current display,
 * otherwise GLX, through functions looked up at run time; where neither can tell, the renderer's
 * name decides between 1 and 0. What the extensions and the renderer allow is found out once and
 * kept, so a context has to be current at the first call.
 */
#include "device/window/BufferAge.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
#include <SDL.h>

#include <string_view>

namespace tilvora {

namespace {

bool has(const char* extensions, std::string_view name) {
    return extensions && std::string_view(extensions).find(name) != std::string_view::npos;
}

/// An X server's own way to the graphics device, which has no headers here.
class Glx {
public:
    static const Glx& instance() {
        static const Glx glx;
        return glx;
    }
    void* display() const { return _display ? _display() : nullptr; }
    int age() const {
        static const bool canTell =
            _extensions && _drawable && _query && has(_extensions(display(), SCREEN), "GLX_EXT_buffer_age");
        // Stays 0 without the extension, which callers read as lost content.
        unsigned value = 0;
        if (canTell) _query(display(), _drawable(), AGE, &value);
        return static_cast<int>(value);
    }

private:
    static constexpr int AGE = 0x20F4, SCREEN = 0;

    template <class Function>
    static void find(Function& function, const char* name) {
        function = reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
    }
    Glx() {
        // Under another driver all four pointers stay null, so display() gives null and
        // bufferAge() falls back on the renderer's name.
        if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return;
        find(_display, "glXGetCurrentDisplay");
        find(_drawable, "glXGetCurrentDrawable");
        find(_extensions, "glXQueryExtensionsString");
        find(_query, "glXQueryDrawable");
    }

    void* (*_display)() = nullptr;
    unsigned long (*_drawable)() = nullptr;
    const char* (*_extensions)(void*, int) = nullptr;
    void (*_query)(void*, unsigned long, int, unsigned*) = nullptr;
};

/// Drawn by the processor, the window gets a copy of the one buffer there is.
bool isBufferKept() {
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return has(renderer, "llvmpipe") || has(renderer, "softpipe");
}

}  // namespace

int bufferAge() {
    static const bool isKept = isBufferKept();
    const EGLDisplay display = eglGetCurrentDisplay();
    if (display == EGL_NO_DISPLAY) {
        // A kept buffer skips this question: its age is 1 whatever GLX would say.
        if (Glx::instance().display() && !isKept) return Glx::instance().age();
        return isKept ? 1 : 0;
    }
    const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
    static const bool canTell = has(eglQueryString(display, EGL_EXTENSIONS), "EGL_EXT_buffer_age");
    EGLint value = 0;
    // A failed query counts as 0, so that everything is drawn again rather than on top of unknown
    // content.
    if (canTell) return eglQuerySurface(display, surface, EGL_BUFFER_AGE_EXT, &value) ? value : 0;
    return isKept ? 1 : 0;
}

}  // namespace tilvora
