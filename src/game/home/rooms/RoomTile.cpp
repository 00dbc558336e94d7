/*
 * Makes the tile of one room out of a symbol that all tiles share. The work has two stages:
 * drawArt stretches the symbol once for the screen, and the constructor then takes a copy, keeps
 * one picture of the many in it and lays name, moving scene, prices and lock over it. keepPicture
 * has to run first, because the name and the scene take their depth from the index of the picture
 * that stays. Sizes given in design units become real ones through the ratio of the art's height
 * to HEIGHT.
 */
#include "game/home/rooms/RoomTile.h"

#include <algorithm>

#include "device/Tween.h"
#include "game/home/HomeBar.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {
const std::string SCENE = "stop_raster_room_name_";
constexpr double FOOT = 104, TALL_FOOT = 204;  // of the picture; a tile without prices has a tall one
}  // namespace

void RoomTile::drawArt(ArtPiece& art, double scale, double width, double seen) {
    Symbol tile = art.add(SYMBOL, SYMBOL, scale), prices = tile.child("price_panel");
    HomeBar::stretch(tile.child("anchorMC"), width);
    // The frame's growth sets one amount for all the parts. With `seen` at 726 the ratio is 1.1,
    // so a body 600 wide gives 60, and each widened part gets 60 more whatever its own width is.
    const double more = (seen / WIDTH - 1) * tile.child("stop_raster_body").width();
    // By as much, not as many times: the frame stays as thick as it is, and the picture must reach it.
    const auto widen = [&](Symbol part) { HomeBar::stretch(part, part.width() + more); };
    widen(tile.child("stop_raster_body"));
    widen(tile.child("lock").child("stop_raster_cover"));
    widen(prices.child("stop_raster_ground"));
    Symbol gift = prices.child("bonusHolder");
    gift.setX(gift.place().x + more / 2);
    for (const std::string& name : tile.childNames()) {
        if (!name.starts_with(SCENE)) continue;
        for (const char* part : {"far", "near", "shade_mc", "frame_mc"}) widen(tile.child(name).child(part));
    }
}

// A skill equal to fromSkill opens the room: where it asks for 5, a player with 4 sees the lock
// and one with 5 does not. The lock is settled here once, so a new skill needs a new tile.
RoomTile::RoomTile(ArtPiece& art, const RoomType& itsRoom, int skill, Callback<> press)
    : Button(std::move(press), {.isFinal = true, .pressed = HomeBar::touched(0.8)}),
      room(itsRoom),
      _art(art.make(SYMBOL)),
      _isLocked(skill < static_cast<int>(room.fromSkill)) {
    _art->setName(room.name);
    add(_art);
    const NodePtr picture = keepPicture();
    writeName(*picture);
    // This is the index the name has just been given, so the name moves up by one and whatever
    // moves in the scene passes behind it.
    _art->add(_scene, picture->index() + 1);
    _scene->setClip(_art->child("lock")->child("stop_raster_cover")->boundsInParent());
    writePrices();
    writeLock();
    showGifts(false);
}

NodePtr RoomTile::keepPicture() {
    std::vector<NodePtr> pictures = _art->children();
    std::erase_if(pictures, [](const NodePtr& part) { return !part->name().starts_with(SCENE); });
    const auto named = [&](const std::string& name) { return std::ranges::find(pictures, SCENE + name, &Node::name); };
    const auto own = named(room.name);
    // The picture of "rooms" is taken without a check, so the symbol must hold one whenever a room
    // has none of its own.
    const NodePtr kept = own != pictures.end() ? *own : *named("rooms");
    for (const NodePtr& picture : pictures) {
        if (picture != kept) picture->destroy();
    }
    return kept;
}

/// In the shade at the picture's foot.
void RoomTile::writeName(const Node& picture) {
    const double k = _art->height() / HEIGHT;
    const auto name = Label::make({.width = 0.88 * _art->child("stop_raster_body")->width(),
                                   .height = 0.17 * _art->height(),
                                   .font = Font::FIGURES,
                                   .size = 70 * k,
                                   .align = Align::Centre,
                                   .shrinks = true},
                                  {"UI_" + room.name});
    addShadow(*name);
    // The name is centred on the tile's middle, and its lower edge stands on the foot: at half the
    // design height k is 0.5, and FOOT puts that edge at 52.
    name->setPosition({-name->width() / 2, (room.isPractice() ? TALL_FOOT : FOOT) * k - name->height()});
    _art->add(name, picture.index() + 1);
}

/// The signs stand as far from each other as from the panel's ends.
void RoomTile::writePrices() {
    const NodePtr panel = _art->child("price_panel");
    panel->setVisible(!room.isPractice());
    const struct {
        const char *sign, *holder;
        int amount;
    } prices[] = {{"cost", "inAmountLabelHolder", static_cast<int>(room.gamePrice)},
                  {"win", "outAmountLabelHolder", static_cast<int>(room.winCredits)},
                  {"jokers", "jokerAmountLabelHolder", RoomTypesManager::jokersOf(room)}};
    const Rect ground = panel->child("stop_raster_ground")->boundsInParent();
    std::vector<NodePtr> row;
    double width = 0;
    for (const auto& [sign, holder, amount] : prices) {
        const auto figure =
            Label::over(panel->child(holder), numberWords(amount), {.font = Font::FIGURES, .size = 62}, *_art, HEIGHT);
        figure->setWidth(0);  // a long sum stays as large as the others
        const auto price = std::make_shared<Node>();
        price->add(panel->child(sign));
        price->add(figure);
        panel->add(price);
        row.push_back(price);
        width += price->width();
    }
    const double fit = std::min(1.0, 0.9 * ground.width / width);
    // Three prices have four gaps. On a ground of 500, prices of 600 together get fit 0.75 and
    // take 450, which leaves 50 and so 12.5 for each gap.
    const double gap = (ground.width - fit * width) / static_cast<double>(row.size() + 1);
    double left = ground.x + gap;
    for (const NodePtr& price : row) {
        price->setScale(fit);
        // Scaling pulls a price towards its origin. This shift puts the ground's middle line back
        // where it was, as fit * y + (1 - fit) * y is y again.
        price->setY((1 - fit) * ground.centre().y);
        place(price, {.left = left});
        left += price->width() + gap;
    }
}

void RoomTile::writeLock() {
    const NodePtr lock = _art->child("lock");
    lock->setVisible(_isLocked);
    if (_isLocked)
        TextField::over(lock->child("fromSkillHolder"), std::to_string(room.fromSkill),
                        {.font = Font::BUTTONS, .size = 47, .colour = 0x3E322B, .align = Align::Centre}, *_art, HEIGHT);
}

void RoomTile::showGifts(bool hasGifts) {
    _art->child("price_panel")->child("bonusHolder")->setVisible(hasGifts && !_isLocked);
}

void RoomTile::addToPicture(const NodePtr& node, Point place) {
    const double k = _art->height() / HEIGHT;
    node->setPosition({place.x * k, place.y * k});
    _scene->add(node);
}

// Only the art inside is scaled, so the position given to the tile stays untouched. The scale is 0
// at once, and nothing shows during the delay.
void RoomTile::growIn(double delay) {
    setVisible(true);
    _art->setScale(0);
    tween(_art, 0.8).delay(delay).to({.scale = 1}).ease(Ease::ElasticOut);
}

}  // namespace tilvora
