/*
 * Turns touches into presses and shows them by size and filter. A touch that the button takes
 * fixes the area that counts, later moves only switch the pressed look, and lifting the finger
 * decides whether the callback runs. The state's look and the pressed look are kept apart and
 * combined whenever either changes.
 */
#include "device/Button.h"

#include "base/Device.h"
#include "device/Fingertip.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "device/Tween.h"

namespace tilvora {

namespace {
constexpr double BACK = 0.12;       // seconds; the finger is answered at once, the way back may be seen
constexpr double SLACK = 1.0 / 50;  // of the stage's height; a finger wanders while it presses
}  // namespace

Button::Button(Callback<> press, const ButtonOptions& options) : _press(std::move(press)), _options(options) {
    onTouch(this, &Button::onFinger);
    setHandCursor(true);
}

void Button::setLook(Look look) {
    _look = look;
    if (look == Disabled) letGo();
    showLook();
}

void Button::letGo() {
    // The rest of this touch is ignored; only a new one can press.
    _isHeld = false;
    showPressed(false);
}

const ButtonLook& Button::lookNow() const {
    static const ButtonLook PLAIN;
    return _look == Disabled ? _options.disabled : _look == Limited ? _options.limited : PLAIN;
}

void Button::setPressedScale(double scale) {
    _pressedScale = scale;
    // The tween moves only the pressed part. At 0.95 in a look of scale 0.8 the art stands at
    // 0.76.
    setLookScale(scale * lookNow().scale);
}

void Button::showLook() {
    setPressedScale(_pressedScale);
    Filter filter = lookNow().filter;
    if (_isPressed) filter.with(_options.pressed.filter);
    setLookFilter(filter);
}

bool Button::isOver(const Touch& touch) const {
    const NodePtr parent = this->parent();
    // With `costs` the reach counts even for OnReleaseAnywhere.
    return (_options.acts == ButtonOptions::OnReleaseAnywhere && !_options.costs) ||
           _reach.contains(parent ? touch.at(*parent) : touch.place);
}

bool Button::takes(Point place) const {
    if (_look == Disabled || touch().isEarly(place, _options.costs)) return false;
    return !_options.isFinal || !touch().isDoubleClick(place, *this);
}

void Button::onFinger(const Touch& touch) {
    if (touch.began() && takes(touch.place)) {
        hold(touch);
        if (_options.acts == ButtonOptions::AtOnce) act(touch);
    } else if (!_isHeld) {
        return;
    } else if (touch.moved()) {
        showPressed(isOver(touch));
    } else {
        // Cleared before act, so the callback finds the button released. A touch that neither
        // moved nor ended gets here too and only lets go.
        _isHeld = false;
        showPressed(false);
        if (touch.ended() && _options.acts != ButtonOptions::AtOnce && isOver(touch)) act(touch);
    }
}

void Button::act(const Touch& touch) {
    Touches::current().notePress(touch.time);
    _press();
}

void Button::hold(const Touch& touch) {
    _isHeld = true;
    // The way back may still be running; it is stopped and the size restored, or the bounds below
    // would be measured too small.
    stopTweens(this, &Button::setPressedScale);
    setPressedScale(1);
    const double slack = SLACK * stage().height();
    const NodePtr parent = this->parent();
    const Point at = parent ? touch.at(*parent) : touch.place;  // perhaps a little beside it
    const Rect box = boundsInParent().united({at.x, at.y, 1, 1});
    // On a stage 1000 high the slack is 20, so a box of 100 by 60 reaches 140 by 100.
    _reach = {box.x - slack, box.y - slack, box.width + 2 * slack, box.height + 2 * slack};
    if (!_options.costs) return showPressed(true);
    // Half the side of a square around the finger, in stage units. With a fingertip of 60 pixels,
    // scale 2 and slack 20 it is 50. The square is then brought into the parent's coordinates,
    // where the reach is kept.
    const double tip = device().pixelsFor(FINGERTIP) / stage().scale() + slack;
    const Affine inverse = parent ? parent->stageMatrix().inverted() : Affine{};
    const Rect near = inverse.apply(Rect{touch.place.x - tip, touch.place.y - tip, 2 * tip, 2 * tip});
    _reach = _reach.intersected(near);
    showPressed(true);
}

void Button::showPressed(bool isPressed) {
    // Moves report the same state again and again; without this each would restart the tween.
    if (isPressed == _isPressed) return;
    _isPressed = isPressed;
    stopTweens(this, &Button::setPressedScale);
    if (isPressed) {
        setPressedScale(_options.pressed.scale);
    } else {
        tween(this, &Button::setPressedScale, _options.pressed.scale, 1, BACK);
    }
    showLook();
}

}  // namespace tilvora
