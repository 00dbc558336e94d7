/*
 * Draws and measures SVG with librsvg. Both ways in add the missing first element and open the
 * document from memory. `rasterise` lets Cairo paint straight into a bitmap with a margin, then
 * cuts away the empty border and reorders the colours; `measure` paints nothing and only asks for
 * boxes.
 */
#include "device/art/Rasteriser.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>
#include <stdexcept>

namespace tilvora {

namespace {

struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};
using Handle = std::unique_ptr<RsvgHandle, Unref>;

[[noreturn]] void fail(GError* error) {
    // The text is copied before the error that owns it is freed.
    const std::string text = error ? error->message : "unknown";
    g_clear_error(&error);
    throw std::runtime_error("An SVG cannot be drawn: " + text);
}

Handle open(const std::string& document) {
    GError* error = nullptr;
    // The stream refers to the document's bytes without copying them, so the string must outlive
    // it; the handle reads all of it before this function returns.
    const std::unique_ptr<GInputStream, Unref> bytes(
        g_memory_input_stream_new_from_data(document.data(), static_cast<gssize>(document.size()), nullptr));
    // Without a base file every reference to another file or an address is refused.
    RsvgHandle* handle =
        rsvg_handle_new_from_stream_sync(bytes.get(), nullptr, RSVG_HANDLE_FLAGS_NONE, nullptr, &error);
    if (!handle) fail(error);
    return Handle(handle);
}

std::string withRoot(const std::string& svg, const Rect& box) {
    char root[256];
    // Size and viewBox agree, so one unit is one pixel, and the box's corner lands on pixel 0, 0.
    std::snprintf(root, sizeof root,
                  "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"%g\" height=\"%g\" viewBox=\"%g %g %g %g\">",
                  box.width, box.height, box.x, box.y, box.width, box.height);
    return root + svg + "</svg>";
}

/// Cairo keeps blue first, textures red.
uint32_t swapped(uint32_t pixel) {
    // Alpha and green stay: 0xFF112233 becomes 0xFF332211. The colours remain multiplied by alpha,
    // as Cairo leaves them.
    return (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
}

}  // namespace

Raster rasterise(const std::string& svg, const Rect& box) {
    constexpr double MARGIN = 2;  // soft edges
    constexpr int LARGEST = 8192;
    // Rounded outwards to whole pixels: from 10.3 to 20.5, `left` is 8, the right edge 23 and the
    // width 15.
    const double left = std::floor(box.x - MARGIN), top = std::floor(box.y - MARGIN);
    const int width = static_cast<int>(std::ceil(box.right() + MARGIN) - left);
    const int height = static_cast<int>(std::ceil(box.bottom() + MARGIN) - top);
    if (box.isEmpty() || width > LARGEST || height > LARGEST) return {};

    const Handle handle = open(withRoot(svg, {left, top, double(width), double(height)}));
    Bitmap whole(width, height);
    // The surface borrows the bitmap's memory, so `whole` must outlive it, and it must be flushed
    // before the pixels are read below.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(whole.pixels.data()), CAIRO_FORMAT_ARGB32, width, height, width * 4);
    cairo_t* pen = cairo_create(surface);
    const RsvgRectangle view{0, 0, double(width), double(height)};
    GError* error = nullptr;
    const bool isDrawn = rsvg_handle_render_document(handle.get(), pen, &view, &error);
    cairo_destroy(pen);
    cairo_surface_flush(surface);
    cairo_surface_destroy(surface);
    if (!isDrawn) fail(error);

    // Starts inside out, so that x1 <= x0 still holds if no pixel was painted.
    int x0 = width, x1 = 0, y0 = height, y1 = 0;
    for (int y = 0; y < height; ++y) {
        const uint32_t* row = &whole.pixels[static_cast<size_t>(y) * static_cast<size_t>(width)];
        const uint32_t* first = std::find_if(row, row + width, [](uint32_t pixel) { return pixel != 0; });
        if (first == row + width) continue;
        // Needs no lower limit: the row has at least the pixel at `first`.
        int last = width;
        while (row[last - 1] == 0) --last;
        x0 = std::min(x0, static_cast<int>(first - row));
        x1 = std::max(x1, last);
        y0 = std::min(y0, y);
        y1 = y + 1;
    }
    if (x1 <= x0) return {};
    // Relative to the origin of the caller's units, not to the box: with `left` 8 and a first
    // painted column of 2, x is 10.
    Raster raster{Bitmap(x1 - x0, y1 - y0), static_cast<int>(left) + x0, static_cast<int>(top) + y0};
    for (int y = y0; y < y1; ++y)
        std::transform(&whole.at(x0, y), &whole.at(x0, y) + (x1 - x0), &raster.bitmap.at(0, y - y0), swapped);
    return raster;
}

std::vector<Rect> measure(const std::string& svg, const std::vector<std::string>& ids) {
    const Handle handle = open(withRoot(svg, {0, 0, 1000, 1000}));
    const RsvgRectangle view{0, 0, 1000, 1000};  // as large as the document: measured without a scale
    std::vector<Rect> boxes;
    for (const std::string& id : ids) {
        RsvgRectangle ink{}, logical{};
        // An element that cannot be measured still gets an entry, a zero box, so that boxes and
        // ids keep the same index.
        if (!rsvg_handle_get_geometry_for_layer(handle.get(), ("#" + id).c_str(), &view, &ink, &logical, nullptr))
            ink = logical = {};
        const auto toRect = [](const RsvgRectangle& r) { return Rect{r.x, r.y, r.width, r.height}; };
        boxes.push_back(toRect(ink).united(toRect(logical)));
    }
    return boxes;
}

}  // namespace tilvora
