#include "game/menus/DesignChooser.h"

#include <algorithm>
#include <cmath>

#include "device/FlatPicture.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Touch.h"
#include "device/Tween.h"
#include "game/screens/GeneralView.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr uint32_t INK = 0x01314A;
constexpr double LINE = 0.14;  // of the stage's height, for the words above and below
constexpr const char* LOOKS = "tiles_selector";
constexpr double BAND = 0.2622;  // of the picture's height, for one look of the tiles

}  // namespace

DesignChooser::DesignChooser(TableDesign& design, TableDesign::Target target) : _design(design), _target(target) {
    setName("designChooser");
}

void DesignChooser::onStage() {
    generalView().sendAnalytics("design_openColor_" + std::to_string(_target));
    const double width = stage().width(), height = stage().height(), line = LINE * height;
    add(std::make_shared<ColourBox>(Size{width, height}, Colour{0xFFFFFF, 0.95}));
    const bool isColour = _target != TableDesign::Tiles;
    write("title", isColour ? "UI_game_design_choose_color" : "UI_game_design_choose_tile", 120,
          {line, 0, width - 2 * line, line}, {});
    write("close", "X", 110, {width - line, 0, line, line}, {this, &DesignChooser::close});
    write("back_to_default", "UI_game_design_default", 70, {0.25 * width, height - line, 0.5 * width, line},
          {this, &DesignChooser::onDefault});
    if (isColour) return addPalette();
    _art.prepare();
}

void DesignChooser::write(const char* name, const char* key, double size, const Rect& box, Callback<> press) {
    const auto words = Label::make({.width = box.width,
                                    .height = box.height,
                                    .font = Font::FIGURES,
                                    .size = std::floor(size * stage().height() / 1440),
                                    .colour = INK,
                                    .align = Align::Centre,
                                    .shrinks = true},
                                   {key});
    const NodePtr area = press ? makeTouchArea({box.width, box.height}, std::move(press)) : std::make_shared<Node>();
    area->setName(name);
    area->setPosition({std::round(box.x), std::round(box.y)});
    area->add(words);
    add(area);
}

// --- A colour

void DesignChooser::addPalette() {
    const double height = (1 - 2 * LINE) * stage().height();
    const Symbol palette = symbol("Palette");
    const double scale = std::min(height / palette.height(), 0.92 * stage().width() / palette.width());
    const Size size{std::floor(scale * palette.width()), std::floor(scale * palette.height())};
    _colours = bitmapOf(palette);
    _palette = std::make_shared<Image>(Texture::of(rounded(_colours, 0.03 * _colours.height)), Point{}, size);
    _palette->setName("palette");
    _palette->onTouch(this, &DesignChooser::onPalette);
    add(_palette);
    centreIn(_palette, {0, 0, stage().width(), stage().height()});
}

void DesignChooser::onPalette(const Touch& touch) {
    const Point at = touch.at(*_palette);
    const Rect box = _palette->ownBounds();
    if (!touch.ended() || !box.contains(at)) return;
    generalView().sendAnalytics("design_changeColor_" + std::to_string(_target));
    const auto column = static_cast<int>(at.x / box.width * _colours.width),
               row = static_cast<int>(at.y / box.height * _colours.height);
    _design.setColour(_target, pixel(_colours, column, row).rgb);
    close();
}

// --- The tiles

void DesignChooser::drawTiles() {
    _art.add(LOOKS, LOOKS, scaleToHeight(LOOKS, (1 - 2 * LINE) * stage().height()));
}

void DesignChooser::onTiles(bool isReady) {
    if (!isReady) return close();
    const NodePtr looks = _art.make(LOOKS);
    put(looks, *this, {.centre = stage().width() / 2, .top = LINE * stage().height()});
    const Size band{looks->ownBounds().width, BAND * looks->ownBounds().height};
    for (int row = 0; row < 4; ++row) {
        const auto area = makeTouchArea(band, {this, &DesignChooser::onTheme, row});
        area->setName("look" + std::to_string(row));
        area->setY(row * band.height);
        looks->add(area);
    }
}

void DesignChooser::onTheme(int row) {
    constexpr const char* THEMES[] = {"", "negative1", "negative2", "black"};
    _design.setTileTheme(THEMES[row]);
    close();
}

// --- The end

void DesignChooser::onDefault() {
    generalView().sendAnalytics("design_backToDefault_" + std::to_string(_target));
    _design.reset(_target);
    close();
}

void DesignChooser::close() {
    destroy();
}

}  // namespace tilvora
