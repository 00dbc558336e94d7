#pragma once

#include "device/Filter.h"
#include "device/Texture.h"
#include "device/render/Gl.h"

namespace tilvora {

class Batch;
class Pages;
class Slot;

/// Textures as colour filters show them. The graphics device makes each once; it is drawn like any other from then on.
class ColourFilters {
public:
    ColourFilters(Batch* batch, Pages* pages) : _batch(batch), _pages(pages) {}
    ~ColourFilters();
    ColourFilters(const ColourFilters&) = delete;
    ColourFilters& operator=(const ColourFilters&) = delete;

    const Texture& shown(const Texture& texture, const Filter::ColourMatrix& colours);
    void endFrame();

private:
    Texture make(const Slot& from, int width, int height, const Filter::ColourMatrix& colours);

    Batch* _batch;
    Pages* _pages;
    gl::Program _program;
    GLint _shares = -1;   // where the program takes the matrix, without its constants
    gl::Target _drawing;  // stays as long as each frame needs it: a new one takes time
    bool _isDrawingUsed = false;
};

}  // namespace tilvora
