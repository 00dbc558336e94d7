#pragma once

#include "ui/root/DC.h"

namespace tilvora {

class Splash;

/// This game's interface: its screens, and the splash over them while something is under way.
class TilvoraUI final : public DC {
public:
    explicit TilvoraUI(Splash& splash) : _splash(splash) {}

    void handleFlashElements(Overlay overlay) override;

private:
    Splash& _splash;
};

}  // namespace tilvora
