/*
 * Leads a popup through its one life. onStage() registers it and has the art prepared, onArt()
 * builds and shows it, and close() ends it and lets the art leave. A popup destroyed with its
 * holder goes through the same end(), without the motion.
 */
#include "ui/popups/Popup.h"

#include <algorithm>

#include "device/Stage.h"
#include "device/Touches.h"
#include "ui/pieces/Motion.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

Popup::Popup(const std::string& name, std::vector<ArtPiece::Row> table, const PopupLook& look)
    : _table(std::move(table)), _look(look), _piece(name, this, &Popup::onDraw, &Popup::onArt) {
    setName(name);
    if (look.unseen == PopupLook::Leave) _piece.whenUnseen({this, &Popup::close});
}

void Popup::onStage() {
    if (touch().isTelling()) setAwaited();
    openPopups().add(*this);
    _piece.prepare();
}

void Popup::drawArt(ArtPiece& art) {
    const std::string& window = _table.front().symbol;
    double scale = _look.width > 0 ? scaleToWidth(window, _look.width * stage().width())
                                   : scaleToHeight(window, _look.height * stage().height());
    // A window that would be 1200 wide on a stage of 1000 is scaled down to 980.
    if (!_look.hasGlow) scale = std::min(scale, scaleToWidth(window, 0.98 * stage().width()));
    art.add(_table, scale);
}

void Popup::onArt(bool isReady) {
    // Set before build(), which can therefore count on art() and isBuilt().
    if (isReady) _art = make(_table.front().alias);
    if (!_art) {
        onNoArt();
        return close();
    }
    centreOnStage();
    add(_art);
    centreIn(_art, {});
    build();
    // build() may have closed the popup itself.
    if (_isClosed) return;
    openPopups().placeDarkness();
    if (!_isAwaited) touch().changed(*this);
    if (openPopups().takePlace(*this)) return;
    appear(_art);
    _art->setAlpha(0);
    tween(_art, 0.1).to({.alpha = 1});
}

bool Popup::isFramedAs(const Popup& other) const {
    return isBuilt() && x() == other.x() && y() == other.y() && _look.width == other._look.width &&
           _look.height == other._look.height && _table.front().symbol == other._table.front().symbol;
}

void Popup::close() {
    if (_isClosed) return;
    end();
    // Comes before takeAway(), whose leaving tween calls OpenPopups and not this popup.
    endOwnership();  // nothing that it began calls it any more
    openPopups().takeAway(*this);
}

void Popup::onDestroyed() {
    if (!_isClosed) end();
    _piece.release();
}

void Popup::end() {
    if (_art) touch().changed(*this);
    // Set before the callbacks, so a close() made from one of them returns at once.
    _isClosed = true;
    onClosed();
    _whenClosed();
    openPopups().remove(*this);
}

}  // namespace tilvora
