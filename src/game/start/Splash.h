#pragma once

#include <string>

#include "device/Image.h"
#include "device/TextField.h"
#include "logic/interface/UiRoot.h"

namespace tilvora {

/// What one sees before there is anything else to see, and later whenever the game is busy.
class Splash : public Node {
public:
    /// Begins before there are graphics: the first picture is drawn while they open. Any thread may do it.
    static void drawAhead();

    void show(Overlay overlay);
    /// The start can't go on. The words of this key stay, whatever else is to be shown, until "" takes them back.
    void showProblem(const std::string& key);

protected:
    void onStage() override;

private:
    void addGround();
    void build();
    void drawCourtyard();
    void onCourtyard(Bitmap& bitmap);
    void addCalm();
    void onResized();
    void showBusy();
    void walk();
    void hop();
    /// Whoever waits for a way out of a problem taps, and the start tries again at once.
    void onFinger(const Touch& touch);
    void putAway();
    void write();

    Overlay _shown = Overlay::Splash;
    std::string _problem;
    NodePtr _calm, _courtyard, _soft, _busy, _light;
    std::shared_ptr<Image> _picture;  // of the courtyard, while it can be seen
    std::shared_ptr<TextField> _text;
};

}  // namespace tilvora
