/*
 * Draws and assembles the lower bar of home. drawArt comes first, since the constructor makes its
 * nodes from the symbols that it puts into the art. The constructor lays the ground, hands the
 * timer and the collect button to DailyBonus, which shows and hides them from then on, and adds
 * four buttons with counts. The stacking matters: the touch area across the bar has to lie below
 * the buttons, or it would take their touches.
 */
#include "game/home/HomeBottomBar.h"

#include <cmath>

#include "base/Loose.h"
#include "device/Shapes.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {
constexpr const char *SYMBOL = "obj_Bottom_Menu", *FRIEZE = "Ornament_Pattern_A", *FRIEZE_TILE = "stop_raster_frieze";
constexpr double HEIGHT = 250;  // in the design, without what stands out at the top
}  // namespace

void HomeBottomBar::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    // The height is made whole before it is divided: 130 gives a scale of 130 / 250 = 0.52.
    const double scale = roundToHundredths(std::round(sizes.BOTTOM_MENU_SCALE() * sizes.stageHeight) / HEIGHT);
    Symbol bar = art.add(SYMBOL, SYMBOL, scale);
    // The lines lie inside the scaled bar, so their width is divided by its scale to fill the
    // stage.
    for (const char* line : {"anchorMC", "stop_raster_bar"}) stretch(bar.child(line), sizes.stageWidth / scale);
    art.add(FRIEZE, FRIEZE_TILE).scaleToHeight(std::floor(0.921 * scale * HEIGHT));  // whole, so that they join
}

HomeBottomBar::HomeBottomBar(ArtPiece& art, DailyBonus& bonus) : HomeBar(art, SYMBOL, HEIGHT) {
    addGround(art);
    addBonus(bonus);
    const bool hasFriends = generalView().canReachFriends();
    if (!hasFriends) keepInboxOnly();
    constexpr struct {
        const char* name;
        Wish wish;
        bool isForFriends;
    } BUTTONS[] = {{"sss_raster_button_1", &GeneralView::sendBoostersClick, true},
                   {"sss_raster_button_2", &GeneralView::sendLotteryClick, true},
                   {"sss_raster_button_3", &GeneralView::onGiftsClick, false},
                   {"sss_raster_button_4", &GeneralView::onInboxClick, false}};
    for (const auto& [name, wish, isForFriends] : BUTTONS) {
        const auto button = addButton(name, wish);
        button->setVisible(hasFriends || !isForFriends);
        // Lifts the button above the touch area that addBonus has put over the whole bar.
        allParts()->raise(button);
        // Hidden buttons get a badge too, so that the index of a badge stays that of its button.
        _badges.emplace_back(button->child(name));
    }
}

/// Where nothing can be sent to friends, one of the inbox's two buttons stands on each side.
void HomeBottomBar::keepInboxOnly() {
    const NodePtr gifts = part("sss_raster_button_3"), missions = part("sss_raster_button_4");
    // The middle of the bar is at 0: buttons at 300 and 500 go to -400 and 400.
    const double middle = (gifts->x() + missions->x()) / 2;
    gifts->setX(-middle);
    missions->setX(middle);
}

/// A frieze across the whole screen, and the edge on which it stands.
void HomeBottomBar::addGround(ArtPiece& art) {
    // From here on the bar's own line serves as a measure only; a box of the same size with a
    // gradient takes its place.
    const Rect box = part("stop_raster_bar")->boundsInParent();
    part("stop_raster_bar")->setVisible(false);
    const Colour above{0x4C7F99}, below{0x192A33};
    const auto edge =
        std::make_shared<ColourBox>(Size{box.width, box.height}, Painter::Corners{above, above, below, below});
    edge->setPosition({box.x, box.y});
    // Goes beneath the art. The frieze is put at 0 after it and so lies lowest.
    add(edge, 0);

    _frieze = std::make_shared<Node>();
    _frieze->setAlpha(0.1);
    for (double x = std::floor(box.x); x < box.right();) {
        const NodePtr tile = art.make(FRIEZE_TILE);
        tile->setPosition({x, std::round(box.y - tile->height())});
        _frieze->add(tile);
        // Whole steps let the tiles join without gaps, and at least 1 keeps the loop from running
        // forever on a tile without width.
        x += std::max(1.0, std::round(tile->width()));
    }
    add(_frieze, 0);
}

void HomeBottomBar::sparkle() {
    const auto sparks = ScreenEffects::instance().prepare(ScreenEffects::Effect::Lower);
    if (!sparks) return;
    // Behind all the rest of the bar, so the sparks show only where nothing covers them.
    add(sparks, 0);
    sparks->setPosition({});
    sparks->start(0.15);
}

void HomeBottomBar::addBonus(DailyBonus& bonus) {
    const NodePtr timer = part("daily_timer_holder"), collect = part("btnCollect"), anchor = part("anchorMC");
    const TextStyle figures{.font = Font::FIGURES, .size = 60, .align = Align::Centre};
    write(timer->child("txtTimerHeader"), "UI_home_bonusIn", figures);
    const auto time = writeFigures(timer->child("txtTimer"),
                                   {.font = Font::FIGURES, .size = 64, .colour = 0xFFE873, .align = Align::Centre});
    addShadow(*write(collect->child("txtCollect"), "UI_home_collect",
                     {.font = Font::BUTTONS, .size = 72, .align = Align::Centre}));

    // All of the bar collects, but for its other buttons.
    const Rect box = anchor->boundsInParent();
    const auto area = makeTouchArea({box.width, box.height}, {&bonus, &DailyBonus::collect});
    area->setPosition({box.x, box.y});
    allParts()->add(area);
    const auto button = makeButton(collect, {&bonus, &DailyBonus::collect}, {.pressed = touched()});
    // Above the area, so that a touch on the button shows its pressed look. Both call the same
    // collect, which does nothing unless the bonus is due.
    allParts()->raise(button);
    // The bonus may have been counting before there was a bar. showOn applies its present state to
    // these parts at once, so all of them have to be made by now.
    bonus.showOn({.timer = timer,
                  .slot = part("stop_raster_daily_collect_holder"),
                  .time = time,
                  .button = button,
                  .area = area});
}

}  // namespace tilvora
