#include "ui/popups/ListWindow.h"

#include <cmath>

#include "framework/Lang.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double DESIGN_HEIGHT = 1397;

std::vector<ArtPiece::Row> withUsual(std::vector<ArtPiece::Row> pieces) {
    static const std::vector<ArtPiece::Row> USUAL = {
        {"obj_Settings_Profile_Window", "window"}, {"obj_Settings_Skill", "skill"},
        {"obj_Settings_Dropdown", "dropDown"},     {"obj_Settings_Box", "box"},
        {"obj_Settings_Guest", "guest"},           {"obj_Settings_Button_Connect", "connect", 0.53},
        {"obj_Settings_Button_Logout", "button"},  {"obj_Settings_CheckBox", "tick"}};
    pieces.insert(pieces.begin(), USUAL.begin(), USUAL.end());
    return pieces;
}

}  // namespace

ListWindow::ListWindow(const std::string& name, std::string title, std::vector<ArtPiece::Row> pieces,
                       const Shape& shape)
    : Popup(name, withUsual(std::move(pieces)),
            {.height = 0.97, .darkness = shape.darkness, .unseen = PopupLook::Leave}),
      _title(std::move(title)),
      _shape(shape) {}

void ListWindow::build() {
    const double k = _unit = art()->height() / DESIGN_HEIGHT;
    put(Label::make({.width = 1300 * k,
                     .height = 150 * k,
                     .font = Font::FIGURES,
                     .size = 120 * k,
                     .align = Align::Centre,
                     .shrinks = true},
                    {_title}),
        *art(), {.centre = 900 * k, .middle = 130 * k});
    const auto close = makeTouchArea({150 * k, 150 * k}, {this, &ListWindow::close});
    close->setName("close");
    put(close, *art(), {.centre = 1671 * k, .middle = 130 * k});

    _view = {std::floor(1704 * k), std::floor(1108 * k)};
    _list->setParams(static_cast<int>(_view.width), static_cast<int>(_view.height), static_cast<int>(_view.width));
    _list->setArt(*this);
    put(_list, *art(), {.left = 48 * k, .top = 219 * k});
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &ListWindow::refresh);
    refresh();
}

void ListWindow::refresh() {
    if (!isBuilt()) return;
    const std::vector<RowPtr> all = rows();
    for (const RowPtr& row : all)
        row->setRow(_view.width, std::floor(row->share() * std::floor(_shape.row * _view.height)));
    _list->generateList(all);
}

}  // namespace tilvora
