/*
 * Lays a row of four art buttons out from the right edge leftwards and reports a press on any of
 * them through one callback that gets the opener. drawArt() registers the art under the aliases
 * from which the constructor makes its pieces. The row is laid out once: the later calls change
 * texts, visibility, filters and opacity, but move nothing.
 */
#include "game/table/TopBar.h"

#include <algorithm>

#include "base/Device.h"
#include "device/Fingertip.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double GAP = 4;  // in the design

struct Kind {
    const char *name, *symbol, *alias;
};
// In the order of `Opener`, whose values are the indices into this table.
constexpr std::array<Kind, TopBar::OPENERS> KINDS{
    {{"menuOpener", "obj_Menu_Opener", "stop_raster_menu_opener_mc1"},
     {"roomInfo", "obj_Room_Data", "stop_raster_room_info_mc1"},
     {"designOpener", "obj_design_opener", "stop_raster_design_opener_mc1"},
     {"bonusCountdown", "obj_Button_BonusCountdown", "bonus_countdown_mc1"}}};

const Filter DIMMED = Filter().saturation(-0.5).contrast(-0.5).brightness(-0.1);

}  // namespace

void TopBar::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    const double height = 0.87 * sizes.top.height - 2 * GAP * sizes.design_appScale();
    // One scale for the whole row, taken from the menu opener, so that the symbols keep their
    // sizes relative to each other.
    for (const Kind& kind : KINDS) art.add(kind.symbol, kind.alias, scaleToHeight(KINDS[GameMenu].symbol, height));
}

TopBar::TopBar(ArtPiece& art, double right, Callback<Opener> press) : _press(std::move(press)) {
    setName("topBar");
    const double k = SizeManager::i().design_appScale();
    for (const Opener each : {GameMenu, Settings, TableDesign, Gifts}) {
        const auto button = std::make_shared<Button>(Callback<>(this, &TopBar::onPress, each),
                                                     ButtonOptions{.pressed = {.scale = 0.99, .filter = DIMMED}});
        button->setName(KINDS.at(each).name);
        button->add(art.make(KINDS.at(each).alias));
        put(button, *this, {.right = right, .top = 5 * GAP * k});
        // The next button ends at least a fingertip further left, however narrow this one is. At k
        // = 0.5 a button 60 wide asks for 62; if a fingertip is 70 pixels, the step is 70.
        right -= std::max(button->width() + GAP * k, 1.0 * device().pixelsFor(FINGERTIP));
        _openers.at(each) = button;
    }
    // The chest's art holds both states as children. It is the button's first child, which
    // showGift() relies on too, so nothing may be added before it.
    opener(Gifts)->children().front()->child("treasure_opened")->setVisible(false);

    const NodePtr badge = opener(Settings);
    const double width = badge->width(), height = badge->height();
    // `x` and `y` are shares of the badge's size, so the figures keep their place on it at any
    // scale.
    const auto write = [&](double x, double y) {
        const auto figures = TextField::make({.font = Font::FIGURES, .size = 43 * k});
        figures->setPosition({x * width, y * height});
        badge->add(figures);
        return figures;
    };
    const NodePtr chest = opener(Gifts);
    _gift = TextField::make({.width = 0.78 * chest->width(),
                             .height = 0.4 * chest->height(),
                             .font = Font::FIGURES,
                             .size = 42 * k,
                             .align = Align::Centre,
                             .shrinks = true});
    addShadow(*_gift);
    _gift->setPosition({0.11 * chest->width(), 0.53 * chest->height()});
    chest->add(_gift);
    _turnTime = write(0.47, 0.1);
    _jokers = write(0.48, 0.55);
    // The defaults fill the badge and keep the chest hidden until the facts of a room are shown.
    show({});
}

void TopBar::show(const Facts& facts) {
    _turnTime->setText(std::to_string(facts.turnTime));
    _jokers->setText(std::to_string(facts.jokers));
    opener(Gifts)->setVisible(facts.hasGifts);
}

void TopBar::showGift(const std::string& caption, bool isOpen, bool isAsked) {
    _gift->setText(caption);
    const NodePtr art = opener(Gifts)->children().front();
    art->child("treasure_opened")->setVisible(isOpen);
    art->child("treasure_closed")->setVisible(!isOpen);
    opener(Gifts)->setAlpha(isAsked ? 0.5 : 1);
}

void TopBar::showOpen(std::optional<Opener> opener) {
    // An empty optional equals no opener, so both lose the filter then. `this->` is needed because
    // the parameter hides the method.
    for (const Opener each : {GameMenu, TableDesign}) this->opener(each)->setFilter(each == opener ? DIMMED : Filter());
}

void TopBar::setShown(bool isShown) {
    // Touches are switched at once, not after the fade, so a bar that is fading out takes no more
    // presses.
    setTouchable(isShown);
    tween(this, 0.3).to({.alpha = isShown ? 1.0 : 0.0}).ease(Ease::Linear);
}

void TopBar::onPress(Opener opener) {
    playSound("Click2");
    _press(opener);
}

}  // namespace tilvora
