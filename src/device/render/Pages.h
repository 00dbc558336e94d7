#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/Current.h"
#include "base/Owner.h"
#include "device/Filter.h"
#include "device/Geometry.h"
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
    std::vector<std::pair<Shelves::Place, int>> left;  // places of textures that are gone, with their widths
    bool isLost = false;                               // with the graphics context; its textures must be uploaded again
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
    Rect solid;  // an opaque part, in the texture's pixels; none in small textures

private:
    int _width;
};

/// What a Texture stands for.
struct Texture::Region {
    int width = 0, height = 0;
    Bitmap kept;                    // the pixels,
    std::function<Bitmap()> paint;  // or how to make them again; neither when only the graphics device has them
    mutable std::unique_ptr<Slot> slot;
    /// The same picture through colour filters, made once for each.
    mutable std::vector<std::pair<Filter::ColourMatrix, Texture>> filtered;

    Bitmap pixels() const { return paint ? paint() : kept; }
};

/// All pages of one graphics context.
class Pages : public Owner, public Current<Pages> {
public:
    static constexpr int SIZE = 1024;  // pixels; clearing a larger new page would keep its first picture waiting
    static constexpr int FIRST = 512;

    Pages() = default;
    ~Pages();

    /// The texture's place; its pixels are uploaded when they are not there yet. Null when it has none.
    const Slot* slotOf(const Texture& texture);
    void put(const Texture& texture, const Bitmap& pixels);
    /// Copies what the graphics device has drawn itself, from its top left corner, onto a page, where it is drawn
    /// together with everything else. It is lost with the context.
    Texture keep(const gl::Target& drawn, int width, int height);

    /// Any page, for what needs only its white corner.
    const Page& any();
    /// While a frame is drawn, textures in it may end, but nothing new takes their places.
    void setDrawing(bool isDrawing);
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
