#include "game/start/Splash.h"

#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/Image.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "device/Tween.h"

namespace tilvora {

namespace {

constexpr double GROUND = 90;  // units high

/// A symbol of that height, its middle at that part of the stage's height.
NodePtr centred(const char* name, double height, double middle) {
    Symbol art = symbol(name);
    art.scale(height / art.height());
    const NodePtr node = std::make_shared<Node>();
    const NodePtr image = imageOf(art);
    const Rect box = image->boundsInParent();
    image->setPosition({image->x() - box.centre().x, image->y() - box.centre().y});
    node->add(image);
    node->setPosition({stage().width() / 2, stage().height() * middle});
    return node;
}

}  // namespace

void Splash::onStage() {
    // The ground comes first, and small: it is soft, and nobody shall look at an empty window.
    Symbol ground = symbol("bg_mc_object");
    ground.scaleToHeight(GROUND);
    _background = imageOf(ground);
    const double edge = 2 * stage().height() / GROUND;  // its soft border stays outside
    _background->setPosition({-edge, -edge});
    _background->setWidth(stage().width() + 2 * edge);
    _background->setHeight(stage().height() + 2 * edge);
    add(_background);
    time().after(0, this, &Splash::build);
}

void Splash::build() {
    const double width = stage().width(), height = stage().height();
    add(_logo = centred("worldImg2", height, 0.5));
    add(_busy = centred("icon1_mc_object", 0.37 * height, 0.5));
    _text = TextField::make({.width = width,
                             .height = 0.15 * height,
                             .font = Font::BUTTONS,
                             .size = 0.07 * height,
                             .align = Align::Centre,
                             .shrinks = true},
                            "Please Wait");
    _text->setPosition({0, 0.83 * height});
    add(_text);
    show(_shown);
}

void Splash::show(Overlay overlay) {
    if (_isEnd) return;
    _shown = overlay;
    if (!_text) return;
    const bool hasLogo = overlay == Overlay::Splash || overlay == Overlay::NoInternet;
    _background->setVisible(overlay != Overlay::Hidden);
    _logo->setVisible(hasLogo);
    _text->setVisible(hasLogo);
    _text->setText(overlay == Overlay::NoInternet ? "No Internet" : "Please Wait");
    _busy->setVisible(overlay == Overlay::Busy);
    stopTweens(_busy.get());
    if (overlay == Overlay::Busy) tween(_busy.get(), 1.2).to({.rotation = _busy->rotation() + 360}).forEver();
    setTouchable(overlay != Overlay::Hidden);
}

void Splash::end(const std::string& text) {
    show(Overlay::Splash);
    _text->setText(text);
    _isEnd = true;
}

}  // namespace tilvora
