#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/Current.h"
#include "base/Owner.h"
#include "device/Filter.h"
#include "device/Texture.h"
#include "device/render/Gl.h"
#include "device/render/Shelves.h"

namespace tilvora {

/// A sheet shared by many textures. Its corner is white, for what has colours but no picture.
struct Page {
    static constexpr int WHITE = 4;  // pixels

    Page(int width, int height) : sheet(gl::makeSheet(width, height)), shelves(width, height) {}

    gl::Sheet sheet;
    Shelves shelves;
    std::vector<std::pair<Shelves::Place, int>> left;  // by textures that went: each with its width
    bool isLost = false;                               // with its context; the textures must come again
};

/// Where a texture stands on its page; gives the place back.
class Slot {
public:
    Slot(std::shared_ptr<Page> itsPage, Shelves::Place place, int width)
        : page(std::move(itsPage)), x(place.x), y(place.y), _width(width) {}
    ~Slot() { page->left.push_back({{x, y}, _width}); }
    Slot(const Slot&) = delete;
    Slot& operator=(const Slot&) = delete;

    std::shared_ptr<Page> page;
    int x, y;
    Rect solid;  // a part that lets nothing shine through, in the texture's pixels; none in small textures

private:
    int _width;
};

/// What a Texture stands for.
struct Texture::Region {
    int width = 0, height = 0;
    Bitmap kept;                    // or
    std::function<Bitmap()> paint;  // brings the pixels again; neither for what only the graphics device knows
    mutable std::unique_ptr<Slot> slot;
    /// The same picture through colour filters, made once for each.
    mutable std::vector<std::pair<Filter::ColourMatrix, Texture>> filtered;

    Bitmap pixels() const { return paint ? paint() : kept; }
};

/// All pages of one graphics context.
class Pages : public Owner, public Current<Pages> {
public:
    static constexpr int SIZE = 1024;  // a page that is new keeps its first picture waiting until it is clear
    static constexpr int FIRST = 512;

    Pages() = default;
    ~Pages();

    /// The texture's place; its pixels are uploaded when they are not there yet. Null when there are none to be had.
    const Slot* slotOf(const Texture& texture);
    void put(const Texture& texture, const Bitmap& pixels);
    /// The first pixels of what the graphics device has drawn itself, brought onto a page, where they are drawn
    /// together with everything else. They are lost with the context.
    Texture keep(const gl::Target& drawn, int width, int height);

    /// Any page, for what needs only its white corner.
    const Page& any();
    /// While a frame is made, what it shows may go but nothing new takes its place.
    void setDrawing(bool isDrawing);
    /// The context is gone, and all sheets with it.
    void forget();
    size_t count() const { return _pages.size(); }

private:
    void tidyUp();
    void takeBackPlaces();
    void freeEmpty(int spare);
    void freeSpare();
    std::unique_ptr<Slot> find(int width, int height);
    std::shared_ptr<Page> add(int width, int height);

    std::vector<std::shared_ptr<Page>> _pages;
    bool _isDrawing = false;
};

}  // namespace tilvora
