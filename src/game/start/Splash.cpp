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
    addGround();
    time().after(0, this, &Splash::build);
    stage().listen(STAGE_RESIZED, this, &Splash::onResized);
}

void Splash::onResized() {
    clear();
    addGround();
    if (std::exchange(_text, nullptr)) build();
}

void Splash::addGround() {
    // The ground comes first, and small: it is soft, and the window is not empty meanwhile.
    Symbol ground = symbol("bg_mc_object");
    ground.scaleToHeight(GROUND);
    _background = imageOf(ground);
    const double edge = 2 * stage().height() / GROUND;  // its soft border stays outside
    _background->setPosition({-edge, -edge});
    _background->setWidth(stage().width() + 2 * edge);
    _background->setHeight(stage().height() + 2 * edge);
    add(_background);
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
    _shown = _problem.empty() ? overlay : Overlay::Splash;
    if (!_text) return;
    const bool hasLogo = _shown == Overlay::Splash || _shown == Overlay::NoInternet;
    _background->setVisible(_shown != Overlay::Hidden);
    _logo->setVisible(hasLogo);
    _text->setVisible(hasLogo);
    _text->setText(!_problem.empty() ? _problem : _shown == Overlay::NoInternet ? "No Internet" : "Please Wait");
    _busy->setVisible(_shown == Overlay::Busy);
    stopTweens(_busy.get());
    if (_shown == Overlay::Busy) tween(_busy.get(), 1.2).to({.rotation = _busy->rotation() + 360}).forEver();
    setTouchable(_shown != Overlay::Hidden);
}

void Splash::showProblem(const std::string& text) {
    _problem = text;
    show(Overlay::Splash);
}

}  // namespace tilvora
