#pragma once

#include <optional>
#include <vector>

#include "device/Gestures.h"
#include "logic/interface/WindowEvents.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// How the game is played, on slides that are turned by swipes or by the arrows below them. It stands before everything
/// else, and home offers nothing until it has closed.
class Tutorial final : public Popup {
public:
    static void open(const WindowInfo&) { openAfter(0); }
    /// Home is seen for that many seconds more, but takes no touch.
    static void openAfter(double seconds);

    explicit Tutorial(double pause);

protected:
    void onStage() override;
    void drawArt(ArtPiece& art) override;
    void build() override;
    void onNoArt() override;
    void onClosed() override;

private:
    void addOrnament();
    void addSlides();
    void addControls();

    void turn(int by);
    void bounce(int by);
    void onTap(const Touch& touch);
    void onArrow(int by);
    void leave();

    const double _seenFrom;  // by the clock
    NodePtr _ground;
    std::vector<NodePtr> _slides;
    int _current = 0;
    double _restsAt = 0;  // when the slides stand still
    Point _pressed;       // by the finger that is down
    std::optional<Gesture> _forward, _back;
};

}  // namespace tilvora
