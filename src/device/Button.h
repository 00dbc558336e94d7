#pragma once

#include <functional>

#include "device/Touch.h"

namespace tilvora {

struct ButtonOptions {
    enum Acts {
        OnRelease,          // over the button: who slides off has changed his mind
        OnReleaseAnywhere,  // whoever listens looks at where
        AtOnce,
    };
    Acts acts = OnRelease;
    double pressedScale = 0.95;  // about the art's origin
    double darkening = 0;        // of the pressed look, 0 to 1
};

/// A node that can be pressed; its art stands in it.
///
///     auto undo = std::make_shared<Button>(this, &Game::onUndo);   // void onUndo()
///     undo->add(art.make("obj_Right_Button_Undo"));
class Button : public Node {
public:
    template <class Class>
    Button(Class* owner, void (Class::*onPress)(), ButtonOptions options = {})
        : _options(options), _life(owner->life()), _press([=] { (owner->*onPress)(); }) {
        onTouch(this, &Button::onFinger);
        setHandCursor(true);
    }

    enum Look { Enabled, Disabled, Limited };  // limited: there is something to buy or to wait for
    /// A disabled button does not act; it swallows the touch unless it is made untouchable too.
    void setLook(Look look);
    Look look() const { return _look; }
    bool isPressed() const { return _isPressed; }

    void onFinger(const Touch& touch);

private:
    void hold();
    void showPressed(bool isPressed);
    void setPressedScale(double scale) { setLookScale(scale); }
    void showLook();
    bool isOver(const Touch& touch) const;

    ButtonOptions _options;
    std::weak_ptr<const void> _life;
    std::function<void()> _press;
    Look _look = Enabled;
    bool _isHeld = false;     // a touch that it takes part in
    bool _isPressed = false;  // and that is over it
    Rect _reach;              // in the parent's coordinates; the pressed look is smaller than what counts
};

}  // namespace tilvora
