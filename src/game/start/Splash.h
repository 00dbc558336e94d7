#pragma once

#include <string>

#include "device/Node.h"
#include "device/TextField.h"
#include "logic/general/UiRoot.h"

namespace tilvora {

/// What one sees before there is anything else to see, and later whenever the game is busy.
class Splash : public Node {
public:
    void show(Overlay overlay);
    /// The start ends here, with these words: nothing takes them away.
    void end(const std::string& text);

protected:
    void onStage() override;

private:
    void addGround();
    void build();
    void onResized();

    Overlay _shown = Overlay::Splash;
    std::string _lastWords;  // when the start ends here
    NodePtr _background, _logo, _busy;
    std::shared_ptr<TextField> _text;
};

}  // namespace tilvora
