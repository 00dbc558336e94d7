#include "ui/popups/Popup.h"

#include "device/Stage.h"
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
    openPopups().add(*this);
    _piece.prepare();
}

void Popup::drawArt(ArtPiece& art) {
    const std::string& window = _table.front().symbol;
    const double scale = _look.width > 0 ? scaleToWidth(window, _look.width * stage().width())
                                         : scaleToHeight(window, _look.height * stage().height());
    art.add(_table, scale);
}

void Popup::onArt(bool isReady) {
    if (isReady) _art = make(_table.front().alias);
    if (!_art) return close();
    centreOnStage();
    add(_art);
    centreIn(_art, {});
    build();
    if (_isClosed) return;
    openPopups().placeDarkness();
    appear(_art);
}

void Popup::close() {
    if (_isClosed) return;
    end();
    endOwnership();  // nothing that it began calls it any more
    openPopups().takeAway(*this);
}

void Popup::onDestroyed() {
    if (!_isClosed) end();
    _piece.release();
}

void Popup::end() {
    _isClosed = true;
    onClosed();
    _whenClosed();
    openPopups().remove(*this);
}

}  // namespace tilvora
