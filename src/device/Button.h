#pragma once

#include "base/Callback.h"
#include "device/Touch.h"

namespace tilvora {

/// What a state adds to a button's own size and filter, which stay as its owner set them.
struct ButtonLook {
    double scale = 1;  // about the art's origin
    Filter filter = {};
};

struct ButtonOptions {
    enum Acts {
        OnRelease,          // over the button: a finger that slides off takes it back
        OnReleaseAnywhere,  // the listener looks at where
        AtOnce,
    };
    Acts acts = OnRelease;
    /// It takes money, coins, a game or the account at once. No touch presses it before the player has surely seen it,
    /// and it acts only when the finger is lifted where it came down.
    bool costs = false;
    /// It takes nothing at once, but is not easily taken back: the second click of a double click that was meant for
    /// something above it does not press it.
    bool isFinal = false;
    ButtonLook pressed{.scale = 0.95};
    ButtonLook disabled{.filter = Filter().saturation(-1).brightness(-0.1)};
    ButtonLook limited{.filter = Filter().saturation(-0.5)};
};

/// A node that can be pressed; its art stands in it.
///
///     auto undo = std::make_shared<Button>(this, &Game::onUndo);           // void onUndo()
///     auto tile = std::make_shared<Button>(this, &Home::onTile, index);    // void onTile(int index)
///     undo->add(art.make("obj_Right_Button_Undo"));
class Button : public Node {
public:
    explicit Button(Callback<> press, const ButtonOptions& options = {});
    template <class Class, class Member, class... Values>
        requires std::is_member_function_pointer_v<Member>
    Button(Class* owner, Member onPress, Values... values) : Button(Callback<>(owner, onPress, std::move(values)...)) {}

    enum Look { Enabled, Disabled, Limited };  // limited: there is something to buy or to wait for
    /// A disabled button does not act; it swallows the touch unless it is made untouchable too.
    void setLook(Look look);
    Look look() const { return _look; }
    void setCosts(bool costs) { _options.costs = costs; }
    bool costs() const { return _options.costs; }
    void setFinal() { _options.isFinal = true; }
    /// It means something else now: the finger that holds it does not press that.
    void letGo();
    bool isPressed() const { return _isPressed; }
    /// Whether a touch that begins there now would press it.
    bool takes(Point place) const;

    void onFinger(const Touch& touch);

private:
    void hold(const Touch& touch);
    void act(const Touch& touch);
    void showPressed(bool isPressed);
    void setPressedScale(double scale);
    void showLook();
    const ButtonLook& lookNow() const;
    bool isOver(const Touch& touch) const;

    Callback<> _press;
    ButtonOptions _options;
    Look _look = Enabled;
    bool _isHeld = false;     // a touch that it takes part in
    bool _isPressed = false;  // and that is over it
    double _pressedScale = 1;
    Rect _reach;  // in the parent's coordinates; the pressed look is smaller than what counts
};

}  // namespace tilvora
