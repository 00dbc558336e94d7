/*
 * Lets the player change one part of the table's design, which is fixed when the window is made.
 * The target decides what is built: four looks to tap for the tiles, a palette to pick from for
 * any other. A choice is reported to analytics, written straight into the shared design and
 * followed by closing, so there is no step to confirm. Closing by the button leaves the design as
 * it was.
 */
#include "game/menus/DesignChooser.h"

#include <algorithm>
#include <cmath>

#include "device/FlatPicture.h"
#include "device/Picture.h"
#include "device/Touch.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/WordButton.h"

namespace tilvora {

namespace {

// The window, in units of its design.
constexpr double HEIGHT = 1397;
// Centres, not corners. build() multiplies them by k, the real height of the art over HEIGHT, so
// they fit at any size of the window.
constexpr Point TITLE{900, 130}, CLOSE{1671, 130}, DEFAULT{900, 1245};
constexpr Rect CHOICE{84, 255, 1632, 890};

constexpr const char* LOOKS = "tiles_selector";
constexpr double BAND = 0.2622;  // of the picture's height, for one look of the tiles

}  // namespace

// Keeps a reference to the design and no copy, so the design must outlive the window.
DesignChooser::DesignChooser(TableDesign& design, TableDesign::Target target)
    : Popup("designChooser",
            {{"obj_Settings_Profile_Window", "window"},
             {"obj_Settings_Button_Logout", "button", 1.15},
             {LOOKS, LOOKS, 0.8}},
            {.height = 0.97, .darkness = 0.6}),
      _design(design),
      _target(target) {}

void DesignChooser::build() {
    // The target goes into the name as its number, so a new order of the enum's values would
    // change the names that are reported.
    generalView().sendAnalytics("design_openColor_" + std::to_string(_target));
    const double k = art()->height() / HEIGHT;
    const bool isColour = _target != TableDesign::Tiles;
    const auto title = Label::make({.width = 1300 * k,
                                    .height = 150 * k,
                                    .font = Font::FIGURES,
                                    .size = 120 * k,
                                    .align = Align::Centre,
                                    .shrinks = true},
                                   {isColour ? "UI_game_design_choose_color" : "UI_game_design_choose_tile"});
    put(title, *art(), {.centre = TITLE.x * k, .middle = TITLE.y * k});
    const auto close = makeTouchArea({150 * k, 150 * k}, {this, &DesignChooser::onClose});
    close->setName("close");
    put(close, *art(), {.centre = CLOSE.x * k, .middle = CLOSE.y * k});
    const auto reset =
        std::make_shared<WordButton>(make("button"), Label::Words{"UI_game_design_default"},
                                     WordButton::Face{.size = 52 * k}, Callback<>(this, &DesignChooser::onDefault));
    reset->setName("back_to_default");
    put(reset, *art(), {.centre = DEFAULT.x * k, .middle = DEFAULT.y * k});
    const Rect box{CHOICE.x * k, CHOICE.y * k, CHOICE.width * k, CHOICE.height * k};
    isColour ? addPalette(box) : addTiles(box);
}

// --- A colour

void DesignChooser::addPalette(const Rect& box) {
    const Symbol palette = symbol("Palette");
    // The smaller ratio lets the whole palette fit without distortion. In a box of 1632 by 890, a
    // palette of 800 by 400 gets min(2.225, 2.04) and is shown at 1632 by 816.
    const double scale = std::min(box.height / palette.height(), box.width / palette.width());
    const Size size{std::floor(scale * palette.width()), std::floor(scale * palette.height())};
    // Kept in its own size for reading colours. The picture on show is made from it with rounded
    // corners and stretched to the size above.
    _colours = bitmapOf(palette);
    _palette = std::make_shared<Image>(Texture::of(rounded(_colours, 0.03 * _colours.height)), Point{}, size);
    _palette->setName("palette");
    _palette->onTouch(this, &DesignChooser::onPalette);
    _palette->setHandCursor(true);
    art()->add(_palette);
    centreIn(_palette, box);
}

void DesignChooser::onPalette(const Touch& touch) {
    const Point at = touch.at(*_palette);
    const Rect box = _palette->ownBounds();
    // Only lifting the finger inside the palette picks a colour; sliding off before that picks
    // none.
    if (!touch.ended() || !box.contains(at)) return;
    generalView().sendAnalytics("design_changeColor_" + std::to_string(_target));
    // From the place on the shown picture to a pixel of the bitmap: at 400 of a shown width of
    // 1600, a bitmap 800 wide gives column 200.
    const auto column = static_cast<int>(at.x / box.width * _colours.width),
               row = static_cast<int>(at.y / box.height * _colours.height);
    _design.setColour(_target, pixel(_colours, column, row).rgb);
    close();
}

// --- The tiles

void DesignChooser::addTiles(const Rect& box) {
    const NodePtr looks = make(LOOKS);
    art()->add(looks);
    centreIn(looks, box);
    const Size band{looks->ownBounds().width, BAND * looks->ownBounds().height};
    for (int row = 0; row < 4; ++row) {
        // Each area carries its row to onTheme(). As a child of the picture it moves along with
        // it, and its y counts from the picture's top.
        const auto area = makeTouchArea(band, {this, &DesignChooser::onTheme, row});
        area->setName("look" + std::to_string(row));
        area->setY(row * band.height);
        looks->add(area);
    }
}

void DesignChooser::onTheme(int row) {
    // In the order of the looks from top to bottom. The row is used as index unchecked, so the
    // list must have an entry for each area made in addTiles().
    constexpr const char* THEMES[] = {"", "negative1", "negative2", "black"};
    generalView().sendAnalytics(std::string("design_changeTile_") + THEMES[row]);
    _design.setTileTheme(THEMES[row]);
    close();
}

// --- Neither

void DesignChooser::onClose() {
    generalView().sendAnalytics("design_close_" + std::to_string(_target));
    close();
}

void DesignChooser::onDefault() {
    generalView().sendAnalytics("design_backToDefault_" + std::to_string(_target));
    // Resets the chosen target alone.
    _design.reset(_target);
    close();
}

}  // namespace tilvora
