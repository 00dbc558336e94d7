/*
 * Keeps the chosen colours and tile theme in the store and applies them to the ground, the rack
 * with the player's seat, and the tiles. The constructor brings back what was stored; later
 * choices are written first and shown afterwards. A photo goes before the ground's colour, so
 * choosing or resetting that colour also forgets the photo.
 */
#include "game/menus/TableDesign.h"

#include <optional>

#include "framework/GeneralCachManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/seats/Seats.h"
#include "game/table/RackManager.h"
#include "game/windows/GeneralView.h"

namespace tilvora {

namespace {

constexpr const char *GROUND = "gameDesign_bg_color", *RACK = "gameDesign_rack_color",
                     *TILES = "gameDesign_tileThemeStr";
constexpr uint32_t BLACK = 0x010101;  // 0 is kept for "none was chosen"

GeneralCachManager& store() {
    return GeneralCachManager::instance();
}

int storedColour(const char* key) {
    return static_cast<int>(store().getValueByKey(key).number().value_or(0));
}

}  // namespace

TableDesign::TableDesign() {
    photo.listen(TablePhoto::CHANGED, this, &TableDesign::onPhoto);
    // Called by hand once, so that the ground is shown without waiting for a change of the photo.
    onPhoto();
    showRack(storedColour(RACK));
    TilesContainer::i().stock.changeTilesTheme(store().getStringValueByKey(TILES).value_or(""));
}

/// Beside a photo the ground goes on in the colour of its edge.
void TableDesign::onPhoto() {
    const std::optional<uint32_t> edge = photo.edge();
    showGround(edge ? *edge : static_cast<uint32_t>(storedColour(GROUND)));
}

void TableDesign::setColour(Target target, uint32_t rgb) {
    const int colour = static_cast<int>(rgb == 0 ? BLACK : rgb);
    // Stored before the photo is forgotten: if that sends CHANGED, onPhoto reads the ground's
    // colour from the store and must find the new one.
    store().setValue(colour, target == Ground ? GROUND : RACK);
    if (target == Ground) photo.forget();
    target == Ground ? showGround(static_cast<uint32_t>(colour)) : showRack(colour);
}

void TableDesign::setTileTheme(const std::string& theme) {
    store().setValue(theme, TILES);
    TilesContainer::i().stock.changeTilesTheme(theme);
}

void TableDesign::reset(Target target) {
    if (target == Tiles) return setTileTheme("");
    // The rack has a mark of its own for "none was chosen"; the ground uses 0.
    const int none = target == Ground ? 0 : RackManager::AS_DRAWN;
    store().setValue(none, target == Ground ? GROUND : RACK);
    if (target == Ground) photo.forget();
    target == Ground ? showGround(0) : showRack(none);
}

void TableDesign::resetAll() {
    generalView().sendAnalytics("design_resetAll");
    for (const Target target : {Ground, Rack, Tiles}) reset(target);
}

void TableDesign::showGround(uint32_t rgb) {
    GameManager::i().changeBackground(rgb);
}

void TableDesign::showRack(int colour) {
    // Nothing stored reads as 0, so zero and anything below it mean no choice, for the rack and
    // the seat alike.
    const bool isChosen = colour > 0;
    RackManager::i().changeTheme(isChosen ? colour : RackManager::AS_DRAWN);
    Seats::i().changePlayerTheme(isChosen ? std::optional<uint32_t>(colour) : std::nullopt);
}

}  // namespace tilvora
