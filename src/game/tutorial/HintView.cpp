/*
 * Lays a hint over the game: an arrow that beats beside a target, an explanation with a mascot and
 * a button on darkened ground, or both. Without a key there is just the arrow, and without a
 * target just the explanation. The explanation is added first, so the arrow lies above the
 * darkness. Once cover() has run, isHit() decides which touches the hint keeps from the game
 * below.
 */
#include "game/tutorial/HintView.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "device/Button.h"
#include "device/Fingertip.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/table/RackManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Darkness.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/WordButton.h"

namespace tilvora {

namespace {

constexpr double ARROW = 210;  // its length in the design when it is largest, and a gap
constexpr double DARK = 0.9;
constexpr double REACTION = 0.4;  // seconds; a finger that comes sooner was on its way already

/// What is seen of a button. The art of those beside the table has room for a shadow around it.
Lit litOf(const Node& button) {
    const bool isOnRack = button.name().starts_with("stop_raster_btn_sort");
    const double k = SizeManager::i().design_appScale(), room = isOnRack ? 0 : k;
    // At k = 0.5, art of 100 by 100 at (0, 0) beside the table gives a box at (3, 2) of 94 by 93,
    // with a radius of 25. On the rack the bounds are taken whole.
    const Rect art = button.stageBounds();
    return {{art.x + 6 * room, art.y + 4 * room, art.width - 12 * room, art.height - 14 * room},
            (isOnRack ? 34 : 50) * k};
}

/// The dictionary marks the words that are larger and golden. Beside such wide ones, the last word could stand alone.
std::string wordsOf(const std::string& key, double size) {
    std::string words = text(key);
    // This has to come before the markup goes in: the tag has a space of its own, which would be
    // the last one found if the golden word ends the text.
    if (const size_t last = words.rfind(' '); last != std::string::npos) words.replace(last, 1, "\u00A0");
    const std::string look = "<FONT SIZE='" + std::to_string(static_cast<int>(1.5 * size)) + "' COLOR='#FEC502'>";
    return replaceAll(replaceAll(words, "<fontSize1>", look), "<fontSize2>", "</FONT>");
}

std::shared_ptr<Button> gotItButton(Callback<> understood) {
    const double size = 100 * SizeManager::i().design_appScale();
    const auto button = std::make_shared<WordButton>(
        RackManager::i().art.make("stop_raster_assist_button1"), Label::Words{"UI_GotIt"},
        WordButton::Face{.size = size, .font = Font::FIGURES, .from = 0.1, .to = 0.9}, std::move(understood));
    return button;
}

/// Only words: beside an arrow the eye belongs to what that points at.
std::shared_ptr<Button> gotItWords(Callback<> understood) {
    const double k = SizeManager::i().design_appScale();
    const auto words = Label::make(
        {.font = Font::FIGURES_LIGHT, .size = 80 * k, .colour = 0xCCCCCC, .readsMarkup = true}, {"<U>UI_GotIt</U>"});
    // Higher than the letters, which are 80 in the design, so that a finger finds the words
    // easily.
    const Size room{words->width(), 144 * k};
    const auto button = makeTouchArea(room, std::move(understood));
    put(words, *button, {.left = 0, .middle = room.height / 2});
    return button;
}

// Climbs from what was hit, which may be a picture inside a button, to the nearest node with a
// hand cursor. If there is none, or it is no button, nothing is costly.
bool isCostly(NodePtr node) {
    while (node && !node->hasHandCursor()) node = node->parent();
    const auto* button = dynamic_cast<const Button*>(node.get());
    return button && button->costs();
}

}  // namespace

HintView::HintView(const NodePtr& target, const std::string& key, Callback<> understood) {
    setName("hint");
    if (!key.empty()) explain(target, key, std::move(understood));
    if (target) point(target->stageBounds());
}

void HintView::point(const Rect& target) {
    _arrow = std::make_shared<Node>();  // about its point
    _arrow->setTouchable(false);
    // The arrow's right end lies at the origin of its node. Scaling in pulse() therefore leaves
    // the point where it is and lets the other end move.
    put(RackManager::i().makeHintPiece("stop_raster_assist_arrow1"), *_arrow, {.right = 0, .middle = 0});
    // The point reaches a tenth of the arrow's width into the target: for a target at 400 and an
    // arrow 200 wide it is at 420.
    _arrow->setPosition({target.x + 0.1 * _arrow->width(), target.centre().y});
    add(_arrow);
    _arrow->setAlpha(0);
    tween(_arrow, 1).to({.alpha = 1});
    pulse();
}

/// There and back, in so few steps that a hint can stand for long without warming the device.
void HintView::pulse() {
    constexpr double BEAT = 1.4, STEP = 0.05;  // seconds
    // Runs from 0 to 2, and the second half is mirrored. After 28 steps it is 1 and the arrow is
    // at its largest, 1.35; after 42 it is 1.5, which counts as 0.5 on the way back.
    const double part = std::fmod(_steps++ * STEP / BEAT, 2);
    _arrow->setScale(1 + 0.35 * eased(Ease::CubicInOut, part > 1 ? 2 - part : part));
    tweens().wait(this).delay(STEP).then(this, &HintView::pulse);
}

void HintView::cover() {
    _isCovering = true;
}

bool HintView::isHit(Point own) const {
    if (!_isCovering) return false;
    // Looks at what the touch would meet if the hint were not there. The hint lets it through to
    // something handy, unless that is a button that costs.
    const NodePtr below = stage().hitWithout(*this, stageMatrix().apply(own));
    return !isHandy(below) || isCostly(below);
}

void HintView::darkenAround(const NodePtr& target) {
    const Lit lit = target ? litOf(*target) : Lit{};
    const NodePtr darkness = darknessAround(lit, {0, DARK});
    darkness->setTouchable(false);
    add(darkness);
    // Kept for explain(), which ends its words before the lit box. Without a target it stays empty
    // and is not used there.
    _lit = lit.box;
    tweens().wait(this).delay(REACTION).then(this, &HintView::cover);
}

void HintView::explain(const NodePtr& target, const std::string& key, Callback<> understood) {
    darkenAround(target);
    const SizeManager& sizes = SizeManager::i();
    const double k = sizes.design_appScale();
    const Rect& table = sizes.table;
    const NodePtr mascot = RackManager::i().art.make("stop_raster_assist_girl1");
    mascot->setTouchable(false);
    put(mascot, *this, {.left = table.x + 30 * k, .middle = table.centre().y});

    const auto button = target ? gotItWords(std::move(understood)) : gotItButton(std::move(understood));
    button->setName("btnGotIt");
    const double left = mascot->boundsInParent().right() + 60 * k;
    // Leaves room for the arrow between the words and the lit button. At k = 0.5 and a box at 600,
    // the words end at 495 or at the table's edge, whichever comes first.
    const double right = target ? std::min(table.right(), _lit.x - ARROW * k) : table.right();
    const double size = (sizes.device_W_H_rate() <= 1.4 ? 110 : 130) * k;
    const auto words = TextField::make({.width = right - left,
                                        .height = table.height - button->height() - 60 * k,
                                        .font = fontFor(Font::FIGURES),
                                        .size = size,
                                        .shrinks = true,
                                        .readsMarkup = true},
                                       wordsOf(key, size));
    words->setPosition({left, table.y});
    add(words);
    put(button, *this, {.left = left, .bottom = table.bottom() - 20 * k});
}

}  // namespace tilvora
