/*
 * Lays a shrinking label over a button's drawn ground, with its place and room taken as shares of
 * the ground's box.
 */
#include "ui/pieces/WordButton.h"

#include "ui/pieces/Placing.h"

namespace tilvora {

WordButton::WordButton(const NodePtr& ground, Label::Words words, const Face& face, Callback<> press)
    : Button(std::move(press)) {
    add(ground);
    const Rect box = ground->boundsInParent();
    // On a ground 500 wide, 0.06 to 0.94 give a label 440 wide that begins 30 from the left edge.
    // Its room in height runs from 0.06 to 0.86 of the box.
    _label = Label::make({.width = (face.to - face.from) * box.width,
                          .height = 0.8 * box.height,
                          .font = face.font,
                          .size = face.size,
                          .colour = face.colour,
                          .align = face.align,
                          .shrinks = true},
                         std::move(words));
    if (face.colour == 0xFFFFFF) addShadow(*_label);
    // The lip below the face is no place for words.
    put(_label, *this, {.left = box.x + face.from * box.width, .middle = box.y + 0.46 * box.height});
}

}  // namespace tilvora
