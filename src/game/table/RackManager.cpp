/*
 * Sizes the rack's symbols for the screen in drawArt, turns them into nodes in onArt, and keeps
 * those nodes in step with turn, theme and table size. The rack's events run the timer and switch
 * the sort buttons, while BigTable::CHANGED moves the timer. Handlers can be called while there
 * are no nodes, so they test their pointers first; onArt then applies the stored colour and the
 * current button state itself. follow has to come before onArt, which uses _rack without a test.
 */
#include "game/table/RackManager.h"

#include <algorithm>
#include <cmath>

#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr const char *RACK = "obj_rack_mc1", *ORNAMENT = "stop_raster_ornament", *PANEL = "stop_raster_pannel",
                     *FLOWER = "stop_raster_flower";
constexpr const char *BY_NUMBER = "stop_raster_btn_sort_777", *BY_COLOUR = "stop_raster_btn_sort_123";

}  // namespace

RackManager::RackManager() : Single("RackManager") {}

void RackManager::follow(Rack& rack) {
    _rack = &rack;
    rack.listen(Rack::TURN, this, &RackManager::onTurn);
    rack.listen(TURN_BUTTONS, this, &RackManager::onButtons);
}

void RackManager::drawArt() {
    const SizeManager& sizes = SizeManager::i();
    // The rack's children are measured in the art's own units, so screen lengths are divided by
    // the scale: an area 1200 wide at scale 0.5 makes width 2400.
    const double scale = scaleToHeight("obj_Rack_4", sizes.rack.area.height);
    const double width = sizes.rack.area.width / scale;
    const double band = sizes.black_offset / scale;  // beside the game, on a long screen: the rack goes on there
    const Symbol rack = art.add("obj_Rack_4", RACK, scale);
    // The panel sticks out by one band on both sides: width 2000 and band 50 make it run from -50
    // to 2050.
    rack.child(PANEL).setX(-band).setWidth(width + 2 * band);
    // On a narrow screen the tiles take a part of the sort buttons' room.
    const bool isNarrow = sizes.isRackMakeRoom;
    Symbol sorts = rack.child("sort_panel");
    sorts.setX(width - (isNarrow ? 0.63 : 1) * sorts.width());
    Symbol logo = rack.child("stop_raster_logo");
    logo.setX(sorts.place().x / 2);
    // Moves left only by what is missing from a gap of 40: with the logo's right edge at 980 and
    // the sort panel at 1000, by 20.
    logo.setX(logo.place().x - std::max(0.0, logo.box().right() + 40 - sorts.place().x));  // on a square screen
    for (const char* name : {BY_NUMBER, BY_COLOUR}) {
        Symbol ground = sorts.child(name).child("button_enable"), icon = sorts.child(name).child("icon_enable");
        ground.setWidth((isNarrow ? 1 : 1.725) * ground.height());
        if (isNarrow) icon.scale(0.7);
        icon.setX(ground.width() / 2);
    }
    Symbol ground = sorts.child(PANEL), flower = sorts.child(FLOWER);
    // What a long screen adds to their block wears a flower.
    const double end = sorts.child(BY_NUMBER).box().right(), free = ground.width() + band - end;
    ground.setWidth(ground.width() + band);
    // With 240 free and a flower 300 wide, 240 exceeds 150, and the flower shrinks to 0.7 * 240 /
    // 300 = 0.56. It is never enlarged.
    if (free > 0.5 * flower.width()) {
        flower.scale(std::min(1.0, 0.7 * free / flower.width())).setX(end + free / 2);
    } else {
        flower.hide();
    }
    art.add("Ornament_Pattern_B", ORNAMENT, scaleToHeight("Ornament_Pattern_B", sizes.stageHeight / 2));
    art.add("girl1", "stop_raster_assist_girl1", scaleToHeight("girl1", 0.35 * sizes.stageHeight));
    art.add("obj_Right_Button_Auto_Meld", "stop_raster_assist_button1", sizes.design_appScale());
}

void RackManager::onArt(bool isReady) {
    if (!isReady) return;
    GameManager& game = GameManager::i();
    const Rect& area = SizeManager::i().rack.area;
    _rackArt = art.make(RACK, {PANEL, "stop_raster_logo", "sort_panel"});
    _rackArt->setPosition({area.x, area.bottom()});
    makeSortButton(BY_NUMBER, &Rack::sortRackByNumber);
    makeSortButton(BY_COLOUR, &Rack::sortRackByColor);

    const double scale = area.height / 442;                                // its art's height
    const double sortPanel = area.x + _rackArt->child("sort_panel")->x();  // the timer's end lies behind it
    _timer = std::make_shared<TurnTimer>(Size{std::round(sortPanel + 70 * scale), std::round(42 * scale)},
                                         Callback<>(this, &RackManager::tellNearEnd));
    placeTimer();
    game.rackHolder->add(_timer);
    game.rackHolder->add(_rackArt);
    _ornament = makeOrnament();
    game.backHolder->add(_ornament);
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &RackManager::placeTimer);
    changeTheme(_colour);
    // A copy, since onButtons takes a reference that is not const. Button events that came before
    // the art had no effect, so the state is fetched here.
    TurnButtons now = _rack->buttons();
    onButtons(now);
}

void RackManager::makeSortButton(const char* part, void (Rack::*sort)()) {
    const NodePtr drawn = _rackArt->child("sort_panel")->child(part);
    // Taken before makeButton and centreIn, which shift the drawn part to the button's own origin.
    const Point middle = drawn->boundsInParent().centre();
    const auto button = makeButton(drawn, {_rack, sort});
    button->setPosition(middle);  // it is pressed about its middle
    centreIn(drawn, {});
}

void RackManager::release() {
    for (const NodePtr& node : {_rackArt, _ornament, NodePtr(_timer)}) {
        if (node) node->destroy();
    }
    // The pointers must become null, because the listeners set in follow remain and test them.
    _rackArt.reset();
    _ornament.reset();
    _timer.reset();
    art.release();
}

NodePtr RackManager::makeHintPiece(const std::string& name) {
    // Makes a rack that holds nothing but the named part, then takes the part out; the rest of
    // that copy is dropped on return.
    const NodePtr rack = art.make(RACK, {name}), piece = rack->child(name);
    piece->detach();
    return piece;
}

NodePtr RackManager::makeOrnament() {
    const SizeManager& sizes = SizeManager::i();
    auto ornament = std::make_shared<Node>();
    ornament->setName("ornament_holder");
    ornament->setTouchable(false);
    ornament->setClip(Rect{0, 0, sizes.stageWidth, sizes.stageHeight});
    // Columns of two patterns, each half the stage high. A width of 300.7 is floored to 300, so
    // neighbours overlap slightly instead of leaving a gap, and the clip cuts the last column.
    for (double x = 0; x < sizes.stageWidth;) {
        double width = 0;
        for (const double y : {0.0, 0.5}) {
            const NodePtr pattern = art.make(ORNAMENT);
            pattern->setPosition({x, std::round(y * sizes.stageHeight)});
            pattern->setAlpha(0.08);
            ornament->add(pattern);
            width = std::floor(pattern->width());
        }
        // Without a width x would stand still and the loop would not end.
        if (width <= 0) break;
        x += width;
    }
    return ornament;
}

void RackManager::changeTheme(int colour) {
    // Kept even when there is no art yet, for onArt to apply.
    _colour = colour;
    if (!_rackArt) return;
    const bool isTinted = colour >= 0;
    const auto tint = static_cast<uint32_t>(colour);
    // AS_DRAWN is negative but not GREY, so it gets an empty filter, which replaces an earlier
    // tint.
    const Filter grey = colour == GREY ? Filter().saturation(-1) : Filter();
    _rackArt->child(PANEL)->setFilter(isTinted ? Filter().tint(tint, 0.9).brightness(0.05).saturation(0.1) : grey);
    _rackArt->child("sort_panel")->child(PANEL)->setFilter(isTinted ? Filter().tint(tint, 0.7) : grey);
}

void RackManager::onTurn(Rack::Turn& turn) {
    if (_timer) _timer->run(turn.turnTime, turn.timeLeft);
}

void RackManager::onButtons(TurnButtons& buttons) {
    if (!_rackArt) return;
    for (const char* name : {BY_NUMBER, BY_COLOUR})
        _rackArt->child("sort_panel")->child(name)->setTouchable(buttons.sorts);
}

void RackManager::placeTimer() {
    if (!_timer) return;
    const SizeManager& sizes = SizeManager::i();
    _timer->setPosition({0, std::round(sizes.rack.y - _timer->height())});
}

}  // namespace tilvora
