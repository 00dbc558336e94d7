#pragma once

#include <memory>

#include "device/Button.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

class GeneralView;

/// What the two bars of home share: buttons that click, counts on their corners, texts in their boxes.
class HomeBar : public Node {
public:
    /// Everything on home that is touched is dimmed, and smaller.
    static ButtonLook touched(double scale = 0.95);
    /// Stretches a part that runs across the whole bar.
    static void stretch(Symbol part, double width);
    double barHeight() const { return part("anchorMC")->height(); }

protected:
    /// The count in the red circle of a button, its "amount_mc".
    class Badge {
    public:
        explicit Badge(const NodePtr& button);
        void show(int amount);

    private:
        NodePtr _circle;
        std::shared_ptr<TextField> _amount;
    };
    using Wish = void (GeneralView::*)();

    /// `designHeight` is that of the symbol's anchor.
    HomeBar(ArtPiece& art, const char* symbol, double designHeight);

    const NodePtr& allParts() const { return _art; }
    NodePtr part(const char* name) const { return _art->child(name); }
    std::shared_ptr<Button> addButton(const char* name, Wish wish);
    /// Sizes are those of the design.
    std::shared_ptr<TextField> writeFigures(const NodePtr& holder, const TextStyle& style) const;
    std::shared_ptr<Label> write(const NodePtr& holder, const char* key, const TextStyle& style) const;

private:
    void onPress(Wish wish);

    NodePtr _art;
    double _designHeight;
};

}  // namespace tilvora
