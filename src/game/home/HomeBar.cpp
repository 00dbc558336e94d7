/*
 * Makes the art of a bar and gives derived bars the means to fill it by the names of its parts:
 * buttons, counts and texts. The part "anchorMC" is hidden but stays the measure, for the bar's
 * height and, with the design height, for the sizes of texts.
 */
#include "game/home/HomeBar.h"

#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

HomeBar::Badge::Badge(const NodePtr& button) : _circle(button->child("amount_mc")) {
    const Rect box = _circle->boundsInParent();
    // The figures keep 0.14 of the circle's width free on each side: 0.14 + 0.72 + 0.14 = 1.
    _amount = TextField::make({.width = 0.72 * box.width,
                               .height = box.height,
                               .font = Font::FIGURES,
                               .size = 0.66 * box.height,
                               .align = Align::Centre,
                               .shrinks = true});
    _amount->setPosition({box.x + 0.14 * box.width, box.y});
    // Added to the button and not to the circle, so that the circle's filter leaves the figures
    // alone.
    button->add(_amount);
    _circle->setVisible(false);
}

void HomeBar::Badge::show(int amount) {
    _circle->setVisible(true);
    _circle->setFilter(amount == 0 ? Filter().hue(-0.77) : Filter());  // nothing calls the player
    _amount->setText(std::to_string(amount));
}

ButtonLook HomeBar::touched(double scale) {
    return {.scale = scale, .filter = Filter().saturation(-0.5).contrast(-0.5).brightness(-0.1)};
}

void HomeBar::stretch(Symbol part, double width) {
    part.setWidth(width);
    // Needs the new width first. A part placed at 0 whose middle is at 400 goes to -400, which
    // brings its middle to 0.
    part.setX(part.place().x - part.box().centre().x);
}

HomeBar::HomeBar(ArtPiece& art, const char* symbol, double designHeight)
    : _art(art.make(symbol)), _designHeight(designHeight) {
    add(_art);
    part("anchorMC")->setVisible(false);
}

std::shared_ptr<Button> HomeBar::addButton(const char* name, Wish wish) {
    return makeButton(part(name), {this, &HomeBar::onPress, wish}, {.pressed = touched()});
}

// `wish` points to a method of GeneralView, so one handler serves all buttons made by addButton.
void HomeBar::onPress(Wish wish) {
    playSound("Click2");
    (generalView().*wish)();
}

std::shared_ptr<TextField> HomeBar::writeFigures(const NodePtr& holder, const TextStyle& style) const {
    return TextField::over(holder, "", style, *part("anchorMC"), _designHeight);
}

std::shared_ptr<Label> HomeBar::write(const NodePtr& holder, const char* key, const TextStyle& style) const {
    return Label::over(holder, {key}, style, *part("anchorMC"), _designHeight);
}

}  // namespace tilvora
