/*
 * Builds the inside of a list row that has words on the left and may have a control on the right.
 * Things are placed from both ends inwards: the avatar moves the left edge and the control the
 * right edge, and the words get the width that remains. So the words must come last.
 */
#include "ui/list/GenericRow.h"

#include <cmath>

#include "base/TextTools.h"
#include "device/Button.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "ui/pieces/Avatar.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double INDENT = 61, MARGIN = 32, GAP = 12, BESIDE_AVATAR = 22;  // in the design
constexpr double AVATAR = 0.75;                                           // of the row's height

std::string emphasised(std::string words) {
    if (!contains(words, "*   ")) return words;
    // The closing star goes first, known by the three spaces after it; the other way round, both
    // stars would become opening tags.
    return replaceAll(replaceAll(words, "*   ", "</FONT>   "), "*", "<FONT COLOR='#FFA300'>");
}

NodePtr makeAvatar(const std::string& address, double side, RowArt& art) {
    const NodePtr silhouette = art.piece("guest");
    // The art may give null here; the avatar is then made without a silhouette.
    if (silhouette) silhouette->setWidth(side);
    if (silhouette) silhouette->setHeight(side);
    const auto avatar =
        std::make_shared<Avatar>(RemotePicture::Look{.size = {side, side}, .corner = 24.0 / 140 * side}, silhouette);
    avatar->setName("picture");
    avatar->show(address);
    return avatar;
}

}  // namespace

void buildRow(ListRow& row, RowArt& art, const RowWords& words, const NodePtr& control) {
    const double u = art.unit(), height = row.rowHeight(), middle = height / 2;
    double left = INDENT * u, right = row.rowWidth() - MARGIN * u;
    const auto band = std::make_shared<ColourBox>(Size{row.rowWidth(), height}, Colour{0x193340});
    if (words.press) {
        const ButtonOptions lit{.pressed = {.scale = 1, .filter = Filter().brightness(0.1)}};
        const auto button = std::make_shared<Button>(words.press, lit);
        button->setName(words.name);
        button->add(band);
        row.add(button);
    } else {
        row.add(band);
    }
    // Measured before avatar and control move the edges in, so the line runs below them too.
    if (words.hasLine)
        put(std::make_shared<ColourBox>(Size{right - left, std::round(3 * u)}, Colour{0x2D5B72}), row,
            {.left = left, .bottom = height});
    if (words.avatar) {
        const NodePtr avatar = makeAvatar(*words.avatar, std::floor(AVATAR * height), art);
        put(avatar, row, {.left = left, .middle = middle});
        left = avatar->boundsInParent().right() + BESIDE_AVATAR * u;
    }
    if (control) {
        if (control->name().empty()) control->setName(words.name);
        put(control, row, {.right = right, .middle = middle});
        // In a row 1000 wide with a unit of 1, a control 100 wide reaches from 868 to 968, and the
        // words must stop at 856.
        right = control->boundsInParent().x - GAP * u;
    }
    // The namespace is needed, since the variable hides the function of the same name from here
    // on. When the answer is Lang::EMPTY, the key itself is shown, without emphasis.
    const std::string text = tilvora::text(words.words.key);
    put(Label::make({.width = right - left,
                     .height = 0.9 * height,
                     .font = Font::FIGURES,
                     .size = (words.avatar ? 68 : 72) * u,
                     .colour = words.colour,
                     .shrinks = true,
                     .readsMarkup = true},
                    {text == Lang::EMPTY ? words.words.key : emphasised(text), words.words.values}),
        row, {.left = left, .middle = middle});
}

}  // namespace tilvora
