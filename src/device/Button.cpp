#include "device/Button.h"

#include "device/Tween.h"

namespace tilvora {

namespace {
constexpr double BACK = 0.12;  // seconds; the finger is answered at once, the way back may be seen
}

void Button::setLook(Look look) {
    _look = look;
    if (look != Enabled) showPressed(false);
    showLook();
}

void Button::showLook() {
    Filter filter;
    if (_look == Disabled) filter.saturation(-1).brightness(-0.1);
    if (_look == Limited) filter.saturation(-0.5);
    if (_isPressed && _options.darkening > 0) filter.brightness(-_options.darkening);
    setFilter(filter);
}

void Button::onFinger(const Touch& touch) {
    if (_look == Disabled || _life.expired()) return;
    const bool isOver = ownBounds().contains(touch.at(*this));
    if (touch.began()) {
        showPressed(true);
        if (_options.acts == ButtonOptions::AtOnce) _press();
    } else if (touch.moved()) {
        showPressed(isOver);
    } else {
        showPressed(false);
        if (touch.ended() && isOver && _options.acts == ButtonOptions::OnRelease) _press();
    }
}

void Button::showPressed(bool isPressed) {
    if (isPressed == _isPressed) return;
    _isPressed = isPressed;
    if (isPressed) {
        if (!tweens().areMoving(this)) {
            _freeScaleX = scaleX();
            _freeScaleY = scaleY();
        }
        stopTweens(this);
        setScaleX(_freeScaleX * _options.pressedScale);
        setScaleY(_freeScaleY * _options.pressedScale);
    } else {
        tween(this, BACK).to({.scaleX = _freeScaleX, .scaleY = _freeScaleY});
    }
    showLook();
}

}  // namespace tilvora
