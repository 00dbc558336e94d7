/*
 * Shows one emblem, picked by room category, from a symbol that holds several, and keeps it
 * centred on the table even when the table changes its size.
 */
#include "game/table/RoomIcon.h"

#include <cmath>

#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {
constexpr const char* ICONS = "room_bg_icons_mc1";
}

void RoomIcon::drawArt(ArtPiece& art) {
    art.add("room_bg_icons", ICONS, scaleToHeight("room_bg_icons", SizeManager::i().table.height));
}

RoomIcon::RoomIcon(ArtPiece& art) : _art(art) {
    setName("room_icon");
    setTouchable(false);
    setAlpha(0.18);
    setPosition(middle());
}

void RoomIcon::update() {
    clear();
    const unsigned category = AssetsManager::instance().room.roomCatID;
    const NodePtr icons = _art.make(ICONS);
    // Category 3 keeps "room_3"; a private room keeps "room_pwf" whatever its category is.
    icons->detachAllBut(models().game.isPrivateRoom() ? "room_pwf" : "room_" + std::to_string(category));
    add(icons);
    // Centred only now, so that the emblems just detached do not count in its bounds.
    centreIn(icons, {});
}

Point RoomIcon::middle() const {
    const Point centre = SizeManager::i().table.centre();
    return {std::round(centre.x), std::round(centre.y)};
}

void RoomIcon::follow(double seconds) {
    tween(this, seconds).to({.x = middle().x, .y = middle().y}).ease(Ease::Linear);
}

}  // namespace tilvora
