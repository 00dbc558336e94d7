#pragma once

#include "base/Callback.h"
#include "device/Node.h"

namespace tilvora {

/// The short list under a menu button. It closes after each choice.
class DropMenu : public Node {
public:
    enum class Of { Home, Game };
    /// `whenClosed`: the button that opened it gets its usual look back.
    DropMenu(Of screen, Callback<> whenClosed);

    // Known before the art is there, so that its owner can place it.
    double menu_width() const;
    double menu_height() const;

    void showDropMenu(bool isShown = true);
};

}  // namespace tilvora
