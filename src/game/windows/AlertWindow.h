#pragma once

#include "ui/popups/Window.h"

namespace tilvora {

/// A header beside the sign, and below its line whatever explains it.
class AlertWindow : public Window {
public:
    using Window::Window;

protected:
    void drawArt(ArtPiece& art) override {
        Window::drawArt(art);
        art.symbol("obj_window_mc1").child("sss_raster_rec").child("petals").hide();  // the header lies over them
    }
    void build() override {
        Window::build();
        text()->setVisible(false);
    }
    /// Between the line and the window's lower edge.
    Rect body() const {
        const Rect line = art()->child("divider_line")->boundsInParent(),
                   ground = art()->child("sss_raster_rec")->boundsInParent();
        return {line.x, line.bottom(), line.width, ground.bottom() - 0.09 * ground.height - line.bottom()};
    }
};

}  // namespace tilvora
