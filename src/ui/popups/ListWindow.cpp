/*
 * Builds the frame of a popup around a list: title, touch areas that close it, and the list
 * itself, all placed in units of the drawn window's design. The subclass delivers rows() from its
 * present state, and refresh() gives them their sizes and hands them to the list. This happens
 * once at the end of build(), again at each refresh() and when the dictionary changes.
 */
#include "ui/popups/ListWindow.h"

#include <cmath>

#include "device/Stage.h"
#include "framework/Lang.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

std::vector<ArtPiece::Row> withUsual(const std::string& window, std::vector<ArtPiece::Row> pieces) {
    static const std::vector<ArtPiece::Row> USUAL = {{"obj_Settings_Skill", "skill"},
                                                     {"obj_Settings_Dropdown", "dropDown"},
                                                     {"obj_Settings_Box", "box"},
                                                     {"obj_Settings_Guest", "guest"},
                                                     {"obj_Settings_Button_Logout", "button"},
                                                     {"obj_Settings_Button_Connect", "connect", 0.53},
                                                     {"obj_Settings_CheckBox", "tick"}};
    pieces.insert(pieces.begin(), USUAL.begin(), USUAL.end());
    // Put in last so that it stands first: Popup takes the first entry of the table for the window
    // and measures its scale by it.
    pieces.insert(pieces.begin(), {window, "window"});
    return pieces;
}

}  // namespace

ListWindow::ListWindow(const std::string& name, std::string title, std::vector<ArtPiece::Row> pieces,
                       const Shape& shape)
    : Popup(name, withUsual(shape.frame.symbol, std::move(pieces)),
            {.height = shape.height,
             .darkness = shape.darkness,
             .unseen = PopupLook::Leave,
             .hasGlow = shape.frame.isStretched}),
      _title{std::move(title)},
      _shape(shape) {}

void ListWindow::build() {
    const Frame& frame = _shape.frame;
    // The scale from design to stage: a window of 1397 units drawn 698.5 high has a unit of 0.5,
    // and its title at 900, 130 goes to 450, 65. Rows read it through unit(), so it is set before
    // they are made.
    const double k = _unit = art()->height() / frame.height;
    _titleLabel = Label::make({.width = 1300 * k,
                               .height = 150 * k,
                               .font = Font::FIGURES,
                               .size = 120 * k,
                               .align = Align::Centre,
                               .shrinks = true,
                               .readsMarkup = true},
                              _title);
    put(_titleLabel, *art(), {.centre = frame.title.x * k, .middle = frame.title.y * k});
    const auto close = makeTouchArea({150 * k, 150 * k}, {this, &ListWindow::close});
    close->setName("close");
    put(close, *art(), {.centre = frame.close.x * k, .middle = frame.close.y * k});
    // As large as the stage and centred on the popup, which onArt has put in the middle of the
    // stage. At index 0 it lies below the art that was added before.
    const auto beside = makeTouchArea({stage().width(), stage().height()}, {this, &ListWindow::close});
    beside->setName("beside");
    place(beside, {.centre = 0, .middle = 0});
    add(beside, 0);

    _view = {std::floor(frame.list.width * k), std::floor(frame.list.height * k)};
    _list->setParams(static_cast<int>(_view.width), static_cast<int>(_view.height), static_cast<int>(_view.width));
    _list->setArt(*this);
    put(_list, *art(), {.left = frame.list.x * k, .top = frame.list.y * k});
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &ListWindow::onLanguage);
    refresh();
}

/// Rows that show the same have other words now.
void ListWindow::onLanguage() {
    // Without this the list would keep the rows whose data are equal, old words included.
    _list->clear();
    refresh();
}

void ListWindow::setTitle(Label::Words title) {
    _title = std::move(title);
    // Before build() there is no label yet; it is then made with the title kept here.
    if (_titleLabel) _titleLabel->setWords(_title);
}

void ListWindow::refresh() {
    // Until the art is there the view has no size, and build() calls this itself.
    if (!isBuilt()) return;
    const std::vector<RowPtr> all = rows();
    // With a view 1000 high and a row of 0.16, a share of 1 gives 160 and a share of 0.5 gives 80.
    for (const RowPtr& row : all) row->setRow(_view.width, std::floor(row->share() * usualRow()));
    _list->generateList(all);
}

double ListWindow::usualRow() const {
    return std::floor(_shape.row * _view.height);
}

}  // namespace tilvora
