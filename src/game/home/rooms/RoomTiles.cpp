#include "game/home/rooms/RoomTiles.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Touches.h"
#include "framework/RoomTypesRenewal.h"
#include "framework/SizeManager.h"
#include "game/home/SideTab.h"
#include "game/home/rooms/RoomDoor.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

void RoomTiles::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    const double height = (sizes.device_W_H_rate() <= 1.4 ? 0.27639 : 0.29167) * sizes.stageHeight;
    const double scale = scaleToHeight(RoomTile::SYMBOL, height);
    // Tiles use the width of long screens, and leave room for the tabs at the edge.
    const double row = sizes.stageWidth_G - 2 * (SideTab::tabWidth() + 0.015 * sizes.stageHeight);
    const double widest = widthOfTile(row, sizes.device_W_H_rate()) / scale;
    const double width = std::clamp(widest, 0.9 * RoomTile::WIDTH, 1.27 * RoomTile::WIDTH);
    // Where their places touch, the tiles leave as much between them as there is between the two rows.
    const double gap = sizes.device_W_H_rate() <= 1.5 ? 42 : 0;
    RoomTile::drawArt(art, scale, width, width - gap);
    TileScenes::drawArt(art);
}

RoomTiles::RoomTiles(ArtPiece& art, const Rect& band, int skill) : _art(art), _band(band) {
    build(skill);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, this, &RoomTiles::onSkill);
    RoomTypesRenewal::instance().listen(RoomTypesRenewal::RENEWED, this, &RoomTiles::onRooms);
    RoomTypesManager::instance().afterRoomBonusInitiatedFunc =
        Callback<>(this, &RoomTiles::updateBonusCountdownAfterinitiated);
}

void RoomTiles::build(int skill) {
    _skill = skill;
    const RoomTypesManager::Rooms& catalogue = RoomTypesManager::instance().roomTypeArrIndex;
    const std::vector<RoomType> rooms = roomsOfHome(catalogue, skill);
    if (const std::vector<std::string> late = roomsWithoutPlace(catalogue); !late.empty())
        writeLog("Home has no place for these rooms, as six others come before them: " + join(late, " "));
    for (size_t i = 0; i < rooms.size(); ++i) {
        const auto tile = std::make_shared<RoomTile>(_art, rooms[i], skill, Callback<>(this, &RoomTiles::onTile, i));
        tile->setName("menu_item_" + std::to_string(i));
        tile->setVisible(_growsSince.has_value());
        add(tile);
        _tiles.push_back(tile);
    }
    place();
    updateBonusCountdownAfterinitiated();
    time().restart(0.3, this, &RoomTiles::decorate);
}

void RoomTiles::place() {
    const Size size{_tiles.front()->width(), _tiles.front()->height()};
    const std::vector<Rect> places = placesOfTiles(_tiles.size(), size, _band, SizeManager::i().device_W_H_rate());
    for (size_t i = 0; i < _tiles.size(); ++i)
        _tiles[i]->setPosition({std::round(places[i].centre().x), std::round(places[i].centre().y)});
}

/// After a game the new skill comes when home is shown already, or still grows in.
void RoomTiles::onSkill(GeneralModelEvent::SkillUpdate& update) {
    if (update.skill != _skill) rebuild(update.skill);
}

/// A finger that taps or comes has seen the old ones.
void RoomTiles::onRooms() {
    if (touch().isBusy()) return time().restart(0.3, this, &RoomTiles::onRooms);
    rebuild(_skill);
    touch().changed(*this);
}

void RoomTiles::rebuild(int skill) {
    _scenes.reset();
    _tiles.clear();
    clear();
    build(skill);
    if (_growsSince) growAfter(time().now() - *_growsSince);
}

/// No gifts before the list of this player has come.
void RoomTiles::updateBonusCountdownAfterinitiated() {
    const RoomTypesManager& types = RoomTypesManager::instance();
    for (const auto& tile : _tiles) {
        const RoomType* room = types.getRoomTypeObj(static_cast<unsigned>(tile->room.category()));
        tile->showGifts(types.roomBonusInitiated && room && room->isBonusCountdown);
    }
}

void RoomTiles::decorate() {
    _scenes.emplace(_art, _tiles);
}

void RoomTiles::growIn() {
    constexpr double GROWN = 1.3;  // seconds after the first begins to grow
    if (_growsSince && time().now() < *_growsSince + GROWN) return;
    _growsSince = time().now();
    growAfter(0);
}

void RoomTiles::growAfter(double seconds) {
    constexpr double STEP = 0.11;  // seconds from one tile to the next
    for (size_t i = 0; i < _tiles.size(); ++i) {
        const double delay = STEP * static_cast<double>(i) - seconds;
        if (delay >= 0) _tiles[i]->growIn(delay);
    }
}

void RoomTiles::onTile(size_t index) {
    const RoomType& room = _tiles[index]->room;
    goIntoRoom(wayInto(room.category()), {.skill = _skill, .fromSkill = static_cast<int>(room.fromSkill)});
}

}  // namespace tilvora
