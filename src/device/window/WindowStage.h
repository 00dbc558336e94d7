#pragma once

#include <memory>
#include <string>

#include "device/Fingers.h"
#include "device/Stage.h"
#include "device/render/Renderer.h"

struct SDL_Window;
union SDL_Event;

namespace tilvora {

struct WindowOptions {
    std::string title = "Tilvora";
    int width = 0, height = 0;  // 0: most of the screen
    bool isFullScreen = false;
    bool isWholeScreen = false;  // of another device, which it plays
    bool showsFrames = true;     // else it draws only when it is asked for its picture
    /// Begins what the world outside goes on with while the graphics open, which takes a while.
    void (*before)() = nullptr;
    /// A worker does it meanwhile. The stage has its size already.
    void (*meanwhile)() = nullptr;
};

/// The stage in a window, drawn by the graphics device. Without a display it draws all the same and can be read.
/// Throws std::runtime_error, with a text for the user, when there are no graphics.
class WindowStage final : public Stage, public Owner {
public:
    explicit WindowStage(const WindowOptions& options = {});
    ~WindowStage() override;

    void drawNow() override;
    Bitmap picture() override;
    Size windowSize() const override;
    Size fullScreenSize() const override;

    void setIcon(const Bitmap& icon);

    /// A new graphics context: the old one is lost, as phones do it. All textures come again.
    void rebuildGraphics();

    int framesDrawn() const { return _frames; }
    int drawCalls() const { return _renderer->drawCalls(); }

private:
    WindowStage(const WindowOptions& options, Size window);

    /// Its turns at the window's events and at drawing.
    struct Input final : LoopPart {
        WindowStage* stage;
        void turn() override { stage->readEvents(); }
        double rest() const override { return stage->restToEvents(); }
    };
    struct Drawing final : LoopPart {
        WindowStage* stage;
        void turn() override { stage->drawIfDue(); }
        double rest() const override { return stage->restToFrame(); }
    };

    void makeContext();
    void readEvents();
    double restToEvents() const;
    void onWindowEvent(const SDL_Event& event);
    void comeToFront();
    void comeAnew();
    void drawIfDue();
    double restToFrame() const;
    bool draw();
    void onRested();
    Renderer::Screen screen() const;
    Point toStage(double windowX, double windowY) const;  // from shares of the window
    Point pointerAt(int x, int y) const;

    SDL_Window* _window = nullptr;
    void* _context = nullptr;
    std::unique_ptr<Renderer> _renderer;
    Size _drawnSize;  // of the window at the last frame
    double _drawnScale = 1;
    Input _input;
    Drawing _drawing;
    bool _isHidden = false, _isHandShown = false, _isWholeScreen, _showsFrames;
    Fingers _fingers;
    double _readAt = 0, _drawnAt = 0;  // when the last reading of events and the last frame began
    double _nextFrame = 0, _frameSeconds = 1.0 / 60;
    int _frames = 0;
};

}  // namespace tilvora
