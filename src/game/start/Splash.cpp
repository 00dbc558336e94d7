#include "game/start/Splash.h"

#include <algorithm>
#include <cmath>

#include "base/Background.h"
#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Symbols.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "game/layers/GameManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"

namespace tilvora {

namespace {

constexpr double FADE = 0.15;        // seconds
constexpr double LONG_FADE = 0.25;   // from the start's picture
constexpr double QUICK = 0.2;        // what comes sooner needs no busy sign
constexpr double SOFT_HEIGHT = 160;  // pixels; the first frame waits for them
constexpr uint32_t WALL = 0x1B49A8;  // of the courtyard

struct Courtyard {
    Symbol art;
    Rect part;  // without what would stand outside at its sides
};

/// As high as the stage, or smaller by `scale`.
Courtyard courtyard(double scale = 1) {
    Symbol art = symbol("worldImg2");
    art.scaleToHeight(scale * stage().height());
    const double width = std::min(art.width(), scale * stage().width());
    return {art, {std::floor((art.width() - width) / 2), 0, width, art.height()}};
}

/// The sharp picture takes a while to draw. This one is in the first frame.
Bitmap softCourtyard() {
    const auto [art, part] = courtyard(std::min(1.0, SOFT_HEIGHT / stage().height()));
    return bitmapOf(art, part);
}

double signTop() {
    return std::round(0.315 * stage().height());
}

Bitmap drawnAhead;

}  // namespace

void Splash::drawAhead() {
    drawnAhead = softCourtyard();
}

void Splash::onStage() {
    addGround();
    onTouch(this, &Splash::onFinger);
    time().after(0, this, &Splash::build);
    stage().listen(STAGE_RESIZED, this, &Splash::onResized);
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &Splash::write);
}

void Splash::onResized() {
    clear();
    _calm = _picture = nullptr;
    addGround();
    if (std::exchange(_text, nullptr)) build();
}

void Splash::addGround() {
    add(_courtyard = std::make_shared<Node>());
    _courtyard->add(_soft = std::make_shared<Node>());
    // Enlarged, the outermost points fade, and the widest screens see more than the picture.
    _soft->add(std::make_shared<ColourBox>(Size{stage().width(), stage().height()}, Colour{WALL}));
    const Bitmap drawn = drawnAhead.isEmpty() ? softCourtyard() : std::exchange(drawnAhead, {});
    const auto picture = std::make_shared<Image>(Texture::of(drawn));
    const double scale = stage().height() / drawn.height;
    picture->setScale(scale);
    picture->setPosition({std::round((stage().width() - scale * drawn.width) / 2), 0});
    _soft->add(picture);
}

/// The sign, behind the courtyard. The light of its flower walks round, and then the tile hops.
void Splash::addCalm() {
    add(_calm = std::make_shared<Node>(), 0);
    _calm->setVisible(false);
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
    _busy->setPosition({std::round((stage().width() - tile.width()) / 2), signTop()});
    _calm->add(_busy);
}

void Splash::walk() {
    constexpr int PETALS = 8;
    _light->setRotation(_light->rotation() + 360.0 / PETALS);
    if (std::lround(_light->rotation()) % 360 == 0) hop();
    tweens().wait(_light.get()).delay(0.1).then(this, &Splash::walk);  // it rests while nobody looks
}

void Splash::hop() {
    constexpr double UP = 0.13;  // seconds
    tween(_busy, UP).to({.y = signTop() - 0.035 * stage().height()}).ease(Ease::QuadOut);
    tween(_busy, UP).delay(UP).to({.y = signTop()}).ease(Ease::QuadIn);
}

/// The start goes on beside it.
void Splash::drawCourtyard() {
    _courtyard->add(_picture = std::make_shared<Image>(), _text->index());
    inBackground([drawing = courtyard()] { return bitmapOf(drawing.art, drawing.part); }, this, &Splash::onCourtyard);
}

void Splash::onCourtyard(Bitmap& bitmap) {
    if (!_picture) return;
    const Size size{double(bitmap.width), double(bitmap.height)};
    _picture->setPosition({std::round((stage().width() - size.width) / 2), 0});
    _picture->setTexture(Texture::of(std::move(bitmap)), {0, 0, size.width, size.height});
    _soft->setVisible(size.width < stage().width());  // its wall is seen beside the sharp one
}

void Splash::build() {
    const double width = stage().width(), height = stage().height();
    _text = TextField::make({.width = width,
                             .height = 0.15 * height,
                             .font = Font::BUTTONS,
                             .size = 80.0 / 1440 * height,  // as the login's note, which may follow
                             .align = Align::Centre,
                             .shrinks = true},
                            "");
    _text->setPosition({0, 0.76 * height});
    _courtyard->add(_text);
    _text->setAlpha(0);  // the first frame needn't wait for its font
    tween(_text, FADE).delay(0.05).to({.alpha = 1});
    _shown == Overlay::Hidden ? putAway() : show(_shown);
}

void Splash::show(Overlay overlay) {
    const bool isCourtyard = _shown != Overlay::Hidden && _shown != Overlay::Busy;
    if (overlay == Overlay::Busy && isCourtyard) overlay = Overlay::Splash;  // it stays until there is a screen
    if (_text && overlay == Overlay::Hidden && _shown == overlay) return;    // it is fading
    _shown = _problem.empty() ? overlay : Overlay::Splash;
    if (!_text) return;
    if (_light) stopTweens(_light);
    setTouchable(_shown != Overlay::Hidden);
    stopTweens(this);
    if (_shown == Overlay::Hidden) {
        if (!isCourtyard) touch().changed(*this);  // the picture of a start covers no other buttons
        tween(this, isCourtyard ? LONG_FADE : FADE).to({.alpha = 0}).then(this, &Splash::putAway);
        return;
    }
    setVisible(true);
    if (_shown == Overlay::Busy) return showBusy();
    setAlpha(1);
    if (!_picture) drawCourtyard();
    stopTweens(_courtyard);
    _courtyard->setAlpha(1);
    if (_calm) _calm->setVisible(false);  // it would dim what the courtyard fades into
    write();
}

/// "Please Wait" comes with the language's texts, half a second after the start.
void Splash::write() {
    if (!_text) return;
    const std::string words = text(!_problem.empty()               ? _problem
                                   : _shown == Overlay::NoInternet ? "UI_NoInternet"
                                   : _shown == Overlay::NoServer   ? "UI_ServerProblem"
                                                                   : "UI_PleaseWait");
    _text->setText(words == Lang::EMPTY ? _problem : _problem.empty() ? words : words + "\n" + text("UI_Reloaded"));
}

/// The ground of home, which the courtyard fades into, and the sign when it takes longer.
void Splash::showBusy() {
    if (!_calm) addCalm();
    // Softly over the screen that is left; without one there is only black behind it.
    if (WindowsManager::i().currentScreen) {
        tween(this, FADE).to({.alpha = 1});
    } else {
        setAlpha(1);
    }
    tween(_courtyard, FADE).to({.alpha = 0});
    if (!_calm->isVisible()) {
        if (const NodePtr before = _calm->findChild("background")) before->destroy();  // the player may have changed it
        _calm->add(GameManager::i().makeBackground(), 0);
        _calm->setVisible(true);
        _busy->setAlpha(0);
        tween(_busy, FADE).delay(QUICK).to({.alpha = 1});
    }
    walk();
}

void Splash::onFinger(const Touch& touch) {
    const bool isStuck = !_problem.empty() || _shown == Overlay::NoInternet || _shown == Overlay::NoServer;
    if (isStuck && touch.ended()) generalView().send(GeneralViewEvent::TYPE_CHECK_CONNECTION);
}

void Splash::putAway() {
    setVisible(false);
    _courtyard->setAlpha(0);
    if (_calm) _calm->setVisible(false);
    if (_picture) std::exchange(_picture, nullptr)->destroy();
    _soft->setVisible(true);
}

void Splash::showProblem(const std::string& key) {
    _problem = key;
    show(Overlay::Splash);
}

}  // namespace tilvora
