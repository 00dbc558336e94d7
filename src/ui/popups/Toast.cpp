/*
 * Shows short lines of words that slide in at the left edge, stand below one another and go by
 * themselves. Toast::show either renews a line with the same words or adds a new node, which draws
 * its strip, writes its label, takes a free height and then calls come. That arms the way out
 * through leaveIn, at whose end the node destroys itself. Until the art is ready _top is empty,
 * and the methods that place or move lines check it. When popups open or close, the line may
 * change its parent and its height.
 */
#include "ui/popups/Toast.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Time.h"
#include "device/Tween.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

/// A window in the dark does, also before it is drawn. A message over the table does not.
bool coversAll(const NodePtr& node) {
    if (const auto popup = std::dynamic_pointer_cast<Popup>(node)) return !popup->isClosed() && popup->look().isModal();
    const Rect box = node->boundsInParent();
    return node->isVisible() && box.x <= 0 && box.right() >= SizeManager::i().stageWidth &&
           box.height >= SizeManager::i().stageHeight;
}

/// The holder, or what it stands in when windows are open there: the results over a table, the store over all.
NodePtr withWindows(NodePtr holder) {
    // The walk goes on up to the root, so the outermost ancestor with an open window wins. With
    // none open, the given holder comes back.
    for (NodePtr node = holder; node; node = node->parent()) {
        if (openPopups().isAnyOpen(node)) holder = node;
    }
    return holder;
}

}  // namespace

std::vector<std::shared_ptr<Toast>> Toast::over(NodePtr place) {
    std::vector<std::shared_ptr<Toast>> found;
    // A toast may have been added to an ancestor of its place, so the place's own children are not
    // enough.
    for (; place; place = place->parent()) {
        for (const NodePtr& one : place->children()) {
            if (auto toast = std::dynamic_pointer_cast<Toast>(one)) found.push_back(std::move(toast));
        }
    }
    return found;
}

bool Toast::show(const std::string& name, const Label::Words& words, const NodePtr& place, Twice twice,
                 double seconds) {
    if (ScreenState::isBG()) return false;
    const auto shown = over(place);
    const auto same = std::ranges::find(shown, words, &Toast::_words);
    // The line that is renewed keeps its own _seconds. If it is not drawn yet, come does nothing
    // now, and onArt calls it later.
    if (twice == Twice::No && same != shown.end()) {
        (*same)->come();
        return false;
    }
    withWindows(place)->add(std::make_shared<Toast>(name, words, seconds));
    return true;
}

void Toast::endEarly(const Label::Words& words, const NodePtr& place) {
    for (const auto& toast : over(place)) {
        // With 5 seconds and a start at 100, a call at 101 leaves 100 + 2.5 - 101 = 1.5 seconds.
        // At 104 the sum is -1.5, so it goes at once.
        if (toast->_words == words) toast->leaveIn(std::max(0.0, toast->_cameAt + toast->_seconds / 2 - time().now()));
    }
}

Toast::Toast(const std::string& name, Label::Words words, double seconds)
    : _words(std::move(words)), _seconds(seconds), _cameAt(time().now()) {
    setName(name);
    setTouchable(false);
    _art.whenUnseen({this, &Toast::leave});
    openPopups().listen(OpenPopups::OPENED, this, &Toast::onPopups);
    openPopups().listen(OpenPopups::CLOSED, this, &Toast::onPopups);
}

void Toast::drawArt() {
    const SizeManager& sizes = SizeManager::i();
    const double scale = 0.1 * sizes.stageHeight / 144;
    _art.add("obj_Tooltip", "toast", scale).child("inner_mc").setWidth(0.95 * sizes.stageWidth / scale);
}

void Toast::onArt(bool isReady) {
    if (!isReady) return destroy();
    const SizeManager& sizes = SizeManager::i();
    const double k = sizes.design_appScale();
    const NodePtr strip = _art.make("toast");
    const double width = strip->width(), height = strip->height();
    add(strip);
    const double margin = 50 * k, most = 0.9 * width - 2 * margin;
    TextStyle style{.font = Font::REGULAR, .size = 48 * k, .colour = 0xFFDCB5};
    auto label = Label::make(style, _words);
    // The free label is measured first. Only words that are too wide get a fixed box, in which
    // they shrink.
    if (label->width() > most) {
        style.width = most;
        style.height = height;
        style.align = Align::Right;
        style.shrinks = true;
        label = Label::make(style, _words);
    }
    label->setPosition({std::round(width - margin - label->width()), std::round((height - label->height()) / 2)});
    add(label);
    // With a strip of 1216, a label of 400 and k = 0.5, 440 show: come moves x to -776, and the
    // words, at 791 in the strip, begin 15 from the edge.
    _shown = std::min(width, label->width() + 80 * k);
    _highest = highestPlace();
    _top = freePlace(_highest, height);
    setPosition({-width, *_top});
    come();
}

void Toast::come() {
    if (!_top) return;
    stopTweens(this);  // it may be on its way out
    _cameAt = time().now();
    // The height is given again because stopTweens may have cut off a move that followWindows
    // began.
    tween(this, 0.5).to({.x = _shown - width(), .y = *_top}).ease(Ease::SineOut);
    leaveIn(_seconds);
}

/// The title of a window, or of a hint in the dark, is to be read, too, and the figures in the seats and in the upper
/// bar of home.
double Toast::highestPlace() const {
    constexpr double BELOW_SEATS = 0.125, BELOW_HOME_BAR = 0.17;  // of the stage's height
    const bool isHome = ScreenState::atHome();
    const bool isTaken = isHome ? openPopups().isAnyOpen() : std::ranges::any_of(parent()->children(), coversAll);
    return isTaken ? 0 : std::round((isHome ? BELOW_HOME_BAR : BELOW_SEATS) * SizeManager::i().stageHeight_G);
}

double Toast::freePlace(double y, double height) const {
    const auto isTaken = [&](const std::shared_ptr<Toast>& toast) {
        // Tops are compared, not present positions, which may still be moving. With a height of
        // 100 and lines at 125 and 225, the search from 125 ends at 325.
        return toast.get() != this && toast->_top && std::abs(*toast->_top - y) < height - 1;
    };
    while (std::ranges::any_of(over(parent()), isTaken)) y += height;
    return y;
}

void Toast::onPopups() {
    time().restart(0, this, &Toast::followWindows);
}

void Toast::followWindows() {
    const NodePtr holder = withWindows(parent());
    if (!holder) return;
    if (openPopups().isAnyOpen(holder)) holder->add(shared_from_this());
    if (!_top) return;
    // If the highest place goes from 180 to 0, a line at 280 moves to 100.
    const double before = std::exchange(_highest, highestPlace());
    if (_highest == before) return;
    *_top += _highest - before;  // all lines move alike, so they stay apart
    tween(this, 0.2).to({.y = *_top});
}

void Toast::leaveIn(double seconds) {
    tween(this, 0.3).delay(seconds).to({.x = -width()}).ease(Ease::SineIn).then(this, &Toast::leave);
}

void Toast::leave() {
    destroy();
}

}  // namespace tilvora
