#pragma once

#include "device/Painter.h"
#include "device/render/Batch.h"
#include "device/render/ColourFilters.h"
#include "device/render/Densities.h"
#include "device/render/Outline.h"
#include "device/render/Pages.h"

namespace tilvora {

/// Turns what a node paints into quads of the batch, in pixels of the target.
class QuadPainter final : public Painter {
public:
    /// What holds for a node and all in it.
    struct State {
        Affine matrix;  // own coordinates to pixels
        double alpha = 1;
        Filter::ColourMatrix colours = Filter::IDENTITY;
        const Outline* clip = nullptr;  // null is everywhere
    };

    QuadPainter(Batch* batch, Pages* pages, ColourFilters* filters) : _batch(batch), _pages(pages), _filters(filters) {}

    State state;
    Rect redrawn;                    // where the batch draws at all, in pixels
    const Node* node = nullptr;      // which paints now
    Densities* densities = nullptr;  // null: each picture is drawn for its very size

    using Painter::box;
    using Painter::image;
    void image(const Texture& texture, const Rect& box, const Rect& part, const Colour& tint) override;
    void box(const Rect& box, const Corners& corners) override;
    void spark(const Texture& texture, const Affine& place, const Rect& box, const Colour& tint,
               bool isAdding) override;
    double density() const override;

private:
    uint32_t packed(const Colour& colour, bool isAdding = false) const;
    /// `solid` is the opaque part of `box`.
    void quad(const gl::Sheet& sheet, const Affine& matrix, const Rect& box, const Rect& onSheet, const Rect& solid,
              const std::array<uint32_t, 4>& colours);
    /// What a turned clip leaves of a triangle.
    void shape(GLuint sheet, std::vector<Batch::Corner> corners);

    Batch* _batch;
    Pages* _pages;
    ColourFilters* _filters;
    bool _isSharp = false;
};

}  // namespace tilvora
