#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "device/Node.h"
#include "device/render/QuadPainter.h"
#include "device/render/SpareTargets.h"

namespace tilvora {

/// Draws the display tree, and of it no more than what has changed since the last frame.
class Renderer {
public:
    Renderer();
    ~Renderer();

    struct Screen {
        int width = 0, height = 0;  // pixels of the window
        Affine stage;               // stage coordinates to pixels
        Rect picture;               // where the stage lies in the window; around it are bars
        int age = 0;                // frames since this buffer was drawn; 0: its content is lost

        bool isLike(const Screen& other) const {
            return width == other.width && height == other.height && stage == other.stage && picture == other.picture;
        }
    };
    /// Draws what has changed in the tree, and what was uncovered. False when there was nothing to draw.
    bool draw(const Node& all, const Rect& uncovered, const Screen& screen);

    /// False while something enlarged is still blurred; one more frame sharpens it.
    bool isSettled() const { return _again.boxes.empty(); }
    /// Everything is drawn anew next time.
    void forgetPicture() { _isWhole = true; }
    int drawCalls() const { return _batch->draws; }
    /// The picture in the window's buffer.
    Bitmap read(int width, int height);

private:
    /// A container that was drawn off screen, with its shadow, glow or blur.
    struct Kept {
        std::weak_ptr<const void> life;
        Texture texture;
        Rect box;  // in the node's own coordinates
        Filter filter;
        std::optional<Rect> clip;
        Filter::ColourMatrix colours;
        double density;
    };

    struct Change {
        std::vector<Rect> boxes;  // in stage coordinates
        void add(const Rect& box);
    };

    /// `seen` is the part of the stage that the clips around the node leave; what is covered is drawn with its parent.
    void collect(const Node& node, const Affine& toStage, const Rect& seen, bool isCovered, Change& change);
    void drawNode(const Node& node, const QuadPainter::State& outside);
    const Kept& keep(const Node& node, const Filter::ColourMatrix& colours, double density);
    void makeFilterPrograms();
    Texture withHalo(const Node& node, const Filter::ColourMatrix& colours, const Rect& box, double density);

    Pages _pages;
    std::unique_ptr<Batch> _batch;
    ColourFilters _filters;
    QuadPainter _painter;
    gl::Program _blur, _tint;
    SpareTargets _spareTargets;
    std::unordered_map<const Node*, Kept> _kept;
    Densities _densities;
    Change _again;              // what was not sharp in the last frame
    std::vector<Change> _last;  // the newest first, for buffers that are older
    Screen _screen;             // of the last frame
    bool _isWhole = true;
};

}  // namespace tilvora
