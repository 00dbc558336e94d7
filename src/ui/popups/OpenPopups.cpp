/*
 * Keeps weak pointers to the popups on stage and moves one darkening layer among them. open() adds
 * a popup to its holder; the popup then enters itself through add() from its onStage(), and leaves
 * through remove() when it ends. placeDarkness() works out the layer anew from all that are built.
 * A closed popup is off the list at once, but its node stays until takeAway() and onLeft() have
 * finished with it.
 */
#include "ui/popups/OpenPopups.h"

#include <algorithm>
#include <ranges>

#include "device/Stage.h"
#include "ui/pieces/Motion.h"

namespace tilvora {

namespace {
constexpr double FADE = 0.15;  // seconds, as long as a popup takes to leave
}  // namespace

bool OpenPopups::open(const PopupPtr& popup, NodePtr holder) {
    if (!holder) holder = stage().root();
    if (isOpen(popup->name(), holder)) return false;
    holder->add(popup);
    return true;
}

OpenPopups::PopupPtr OpenPopups::find(std::string_view name, const NodePtr& holder) const {
    for (const PopupPtr& popup : in(holder)) {
        if (popup->name() == name) return popup;
    }
    return nullptr;
}

void OpenPopups::close(std::string_view name, const NodePtr& holder) {
    if (const PopupPtr popup = find(name, holder)) popup->close();
}

void OpenPopups::closeAll(std::string_view exceptName, const NodePtr& holder) {
    // in() gives a list of its own, so the popups that close() strikes from _popups don't disturb
    // the loop. The last opened goes first.
    for (const PopupPtr& popup : in(holder) | std::views::reverse) {
        if (popup->name() != exceptName) popup->close();
    }
}

std::vector<OpenPopups::PopupPtr> OpenPopups::in(const NodePtr& holder) const {
    std::vector<PopupPtr> found;
    for (const std::weak_ptr<Popup>& each : _popups) {
        const PopupPtr popup = each.lock();
        if (popup && (!holder || popup->parent() == holder)) found.push_back(popup);
    }
    return found;
}

void OpenPopups::add(Popup& popup) {
    _popups.push_back(std::static_pointer_cast<Popup>(popup.shared_from_this()));
    send(OPENED);
}

void OpenPopups::remove(const Popup& popup) {
    // Struck out before the darkness is placed, so that the layer can't choose the popup that is
    // leaving. Entries whose popup is gone go with it.
    std::erase_if(_popups, [&](const auto& each) { return each.expired() || each.lock().get() == &popup; });
    placeDarkness();
    send(CLOSED);
}

void OpenPopups::placeDarkness() {
    PopupPtr above;  // stands before the layer
    double darkness = 0;
    bool isModal = false;
    std::vector<PopupPtr> popups = in(nullptr);
    // From the lowest to the topmost in the tree, so the last one that fits wins below.
    std::ranges::sort(popups, {}, &Node::placeInTree);
    for (const PopupPtr& popup : popups) {
        const PopupLook& look = popup->look();
        if (!popup->isBuilt() || (look.darkness <= 0 && !look.isModal())) continue;
        above = popup;
        // One modal popup anywhere makes the layer stop touches, while the darkness is that of the
        // topmost that has any. A modal one without darkness over one of 0.9 thus gets the layer
        // behind it, still at 0.9.
        isModal |= look.isModal();
        if (look.darkness > 0) darkness = look.darkness;
    }
    if (!above) {
        // The layer stays in the leaving popup while it fades; onLeft() detaches it.
        if (_darkness) tween(_darkness, FADE).to({.alpha = 0});
        return;
    }
    if (!_darkness || _darkness->isDestroyed()) {
        _darkness = std::make_shared<ColourBox>(Size(), Colour{0});
        _darkness->setName("darkness");
        _darkness->setAlpha(0);
    }
    _darkness->setSize({stage().width(), stage().height()});
    if (_darkness->parent() != above) above->add(_darkness, 0);
    // The popup's origin is not the stage's, so the stage's corner is turned into the popup's
    // coordinates.
    _darkness->setPosition(above->fromStage({}));
    _darkness->setTouchable(isModal);
    tween(_darkness, FADE).to({.alpha = darkness});
}

void OpenPopups::takeAway(Popup& popup) {
    const NodePtr art = popup.art();
    // With nothing to be seen leaving, the node goes at once.
    if (!art || !popup.isOnStage() || !stage().isRunning()) return onLeft(popup.weak_from_this());
    popup.setTouchable(false);  // nor its darkness: what lies below can be pressed at once
    leave(art).then(this, &OpenPopups::onLeft, popup.weak_from_this());
}

void OpenPopups::onLeft(const std::weak_ptr<Node>& popup) {
    const NodePtr left = popup.lock();
    if (!left) return;
    // Taken out first, or it would be destroyed along with the popup. If it has already moved
    // behind another popup it is left alone.
    if (_darkness && _darkness->parent() == left) _darkness->detach();
    left->destroy();
}

bool OpenPopups::takePlace(const Popup& popup) {
    if (popup.look().isModal()) return false;  // a question shall be seen to come
    for (const NodePtr& node : popup.parent()->children()) {
        const auto before = std::dynamic_pointer_cast<Popup>(node);
        // Looks for a sibling that is closed but still leaving, in the same place, size and
        // symbol. It is destroyed at once, and the new popup skips its opening motion.
        if (!before || !before->isClosed() || !before->isVisible() || !before->isFramedAs(popup)) continue;
        onLeft(before);
        return true;
    }
    return false;
}

}  // namespace tilvora
