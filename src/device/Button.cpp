#include "device/Button.h"

#include "device/Stage.h"
#include "device/Tween.h"

namespace tilvora {

namespace {
constexpr double BACK = 0.12;       // seconds; the finger is answered at once, the way back may be seen
constexpr double SLACK = 1.0 / 50;  // of the stage's height; a finger wanders while it presses
}  // namespace

void Button::setLook(Look look) {
    _look = look;
    if (look == Disabled) {
        _isHeld = false;
        showPressed(false);
    }
    showLook();
}

void Button::showLook() {
    Filter filter;
    if (_look == Disabled) filter.saturation(-1).brightness(-0.1);
    if (_look == Limited) filter.saturation(-0.5);
    if (_isPressed && _options.darkening > 0) filter.brightness(-_options.darkening);
    setFilter(filter);
}

bool Button::isOver(const Touch& touch) const {
    const NodePtr parent = this->parent();
    return _options.acts == ButtonOptions::OnReleaseAnywhere ||
           _reach.contains(parent ? touch.at(*parent) : touch.place);
}

void Button::onFinger(const Touch& touch) {
    if (touch.began() && _look != Disabled && !_life.expired()) {
        hold();
        if (_options.acts == ButtonOptions::AtOnce) _press();
    } else if (!_isHeld) {
        return;
    } else if (touch.moved()) {
        showPressed(isOver(touch));
    } else {
        _isHeld = false;
        showPressed(false);
        if (touch.ended() && _options.acts != ButtonOptions::AtOnce && isOver(touch) && !_life.expired()) _press();
    }
}

void Button::hold() {
    _isHeld = true;
    setLookScale(1);
    const double slack = SLACK * stage().height();
    const Rect box = boundsInParent();
    _reach = {box.x - slack, box.y - slack, box.width + 2 * slack, box.height + 2 * slack};
    showPressed(true);
}

void Button::showPressed(bool isPressed) {
    if (isPressed == _isPressed) return;
    _isPressed = isPressed;
    stopTweens(this, &Button::setPressedScale);
    if (isPressed) {
        setLookScale(_options.pressedScale);
    } else {
        tween(this, &Button::setPressedScale, _options.pressedScale, 1, BACK);
    }
    if (_options.darkening > 0) showLook();
}

}  // namespace tilvora
