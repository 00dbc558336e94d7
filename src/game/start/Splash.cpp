#include "game/start/Splash.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/Image.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "device/Tween.h"
#include "game/screens/ScreenGrounds.h"

namespace tilvora {

namespace {

constexpr double GROUND = 90;  // units high

/// The courtyard as high as the stage, without what would stand outside at its sides.
NodePtr courtyard() {
    Symbol art = symbol("worldImg2");
    art.scaleToHeight(stage().height());
    const double width = std::min(art.width(), stage().width());
    const NodePtr picture = imageOf(art, {std::floor((art.width() - width) / 2), 0, width, art.height()});
    picture->setPosition({std::round((stage().width() - width) / 2), 0});
    return picture;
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
    add(_calm = ScreenGrounds().blue());
    _calm->setVisible(false);
}

/// The tile stays still, only the light of its flower walks round.
void Splash::addIcon() {
    Symbol tile = symbol("icon1_mc_object");
    const double scale = 0.37 * stage().height() / tile.height();
    Symbol flower = tile.child("progress_mc");
    const Point middle = flower.place();
    _light = std::make_shared<Node>();
    _light->setPosition({middle.x * scale, middle.y * scale});
    _light->add(imageOf(flower.child("frame_1").scale(scale)));
    flower.hide();
    _busy = std::make_shared<Node>();
    _busy->add(imageOf(tile.scale(scale)));
    _busy->add(_light);
    _busy->setPosition({std::round((stage().width() - tile.width()) / 2), std::round(0.315 * stage().height())});
    add(_busy);
}

void Splash::walk() {
    constexpr int PETALS = 8;
    _light->setRotation(_light->rotation() + 360.0 / PETALS);
    time().restart(0.1, this, &Splash::walk);
}

void Splash::build() {
    const double width = stage().width(), height = stage().height();
    add(_logo = courtyard());
    addIcon();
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
    time().cancel(this, &Splash::walk);
    setTouchable(_shown != Overlay::Hidden);
    stopTweens(this);
    if (_shown == Overlay::Hidden) {
        tween(this, 0.15).to({.alpha = 0}).then(this, &Splash::putAway);
        return;
    }
    const bool isBusy = _shown == Overlay::Busy;
    setAlpha(1);
    setVisible(true);
    _background->setVisible(!isBusy);
    _calm->setVisible(isBusy);
    _busy->setVisible(isBusy);
    _logo->setVisible(!isBusy);
    _text->setVisible(!isBusy);
    _text->setText(!_problem.empty() ? _problem : _shown == Overlay::NoInternet ? "No Internet" : "Please Wait");
    if (isBusy) walk();
}

void Splash::putAway() {
    setVisible(false);
}

void Splash::showProblem(const std::string& text) {
    _problem = text;
    show(Overlay::Splash);
}

}  // namespace tilvora
